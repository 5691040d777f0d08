#!/usr/bin/env python3
"""draw_ring.py <folder>

Draws the pictures of the ring that turns on Fennik's first page: a small world of grass, birds and trees, and one of wire, houses
and machines. All are line art of 465 x 465 units: black for the lines, red for what hides the pictures behind. Up is away from the
middle. The same pictures come out each time.
"""

import math
import random
import sys

MIDDLE = (232.7, 233.2)
DIAL = (119, 162.9)   # the inner and outer edge of the band around the middle
GROUND = 160          # where things stand, just behind the band


class Picture:
    def __init__(self, name, seed=1):
        self.name = name
        self.random = random.Random(seed)
        self.shapes = []

    def lines(self, pens, width):
        """Ends and corners are plain: round ones would take three times as long to draw."""
        self.shapes.append(f'<path d="{join(pens)}" fill="none" stroke="#000" stroke-width="{width:g}" stroke-linejoin="bevel"/>')

    def areas(self, pens):
        self.shapes.append(f'<path d="{join(pens)}" fill="#000"/>')

    def write(self, folder):
        with open(f'{folder}/{self.name}.svg', 'w', encoding='ascii') as file:
            file.write('<svg xmlns="http://www.w3.org/2000/svg" width="465" height="465" viewBox="0 0 465 465">' + ''.join(self.shapes) + '</svg>\n')


def join(pens):
    return ''.join(map(str, pens))


def number(value):
    text = f'{value:.1f}'
    return text[:-2] if text.endswith('.0') else text


class Pen:
    """Draws around the middle: x runs along the ground in units, y upwards, from a place that is told by its angle in degrees."""

    def __init__(self, angle=0.0, height=GROUND, size=1.0, lean=0.0):
        self.angle, self.height, self.size = math.radians(angle), height, size
        self.cos, self.sin = math.cos(math.radians(lean)), math.sin(math.radians(lean))
        self.text = []

    def point(self, x, y):
        x, y = self.size * (x * self.cos + y * self.sin), self.size * (y * self.cos - x * self.sin) + self.height
        return (MIDDLE[0] + y * math.sin(self.angle) + x * math.cos(self.angle), MIDDLE[1] - y * math.cos(self.angle) + x * math.sin(self.angle))

    def step(self, command, *points):
        numbers = [number(value) for point in points for value in self.point(*point)]
        self.text.append(command + ' '.join(numbers))
        return self

    def move(self, x, y):
        return self.step('M', (x, y))

    def line(self, *points):
        for point in points:
            self.step('L', point)
        return self

    def curve(self, cx, cy, x, y):
        return self.step('Q', (cx, cy), (x, y))

    def close(self):
        self.text.append('Z')
        return self

    def circle(self, x, y, radius):
        k = radius * 1.17
        self.move(x, y + radius)
        for cx, cy, ex, ey in ((1, 1, 1, 0), (1, -1, 0, -1), (-1, -1, -1, 0), (-1, 1, 0, 1)):
            a, b = self.text[-1], (x + radius * ex, y + radius * ey)
            self.curve(x + cx * k * 0.72, y + cy * k * 0.72, *b)
        return self

    def __str__(self):
        return ''.join(self.text)


def spread(picture, count, jitter=0.5):
    """Angles all around, not quite even."""
    for i in range(count):
        yield 360 / count * (i + picture.random.uniform(-jitter, jitter))


def grass(name, seed, heads):
    picture = Picture(name, seed)
    r = picture.random
    thin, stems = [], []

    for angle in spread(picture, 300):
        tuft = 0.75 + 0.25 * math.sin(math.radians(angle * 17 + seed * 50))
        height, lean = tuft * r.uniform(12, 28), r.gauss(0, 3.5)
        thin.append(Pen(angle).move(-0.7, -1).curve(lean * 0.2 - 0.6, height * 0.6, lean, height).curve(lean * 0.2 + 0.6, height * 0.6, 0.7, -1).close())

    for angle in spread(picture, heads, 0.3):
        height, lean, size = r.uniform(21, 26), r.uniform(-3, 3), r.uniform(3.5, 5)
        pen = Pen(angle).move(0, -1).curve(0, height * 0.6, lean, height)
        for ray in range(11):
            turn = 2 * math.pi * ray / 11
            pen.move(lean, height).line((lean + size * math.sin(turn), height + size * math.cos(turn)))
        stems.append(pen)

    picture.areas(thin)
    if stems:
        picture.lines(stems, 0.6)
    return picture


def gull(pen, size):
    return pen.move(-size, 0.1 * size).curve(-0.5 * size, 0.75 * size, 0, 0).curve(0.5 * size, 0.75 * size, size, 0.1 * size)


def birds(name, seed, count, heights, sizes):
    picture = Picture(name, seed)
    r = picture.random
    pens = [gull(Pen(angle, r.uniform(*heights), lean=r.uniform(-15, 15)), r.uniform(*sizes)) for angle in spread(picture, count)]
    picture.lines(pens, 1.1)
    return picture


def flock(name, seed):
    """Wedges of birds, one behind the other"""
    picture = Picture(name, seed)
    pens = []
    for angle in spread(picture, 5, 0.2):
        for i in range(-3, 4):
            pens.append(gull(Pen(angle + 3.1 * i, 222 - 4.5 * abs(i)), 2.6))
    picture.lines(pens, 0.9)
    return picture


def flowers(name, seed):
    picture = Picture(name, seed)
    r = picture.random
    stems, petals = [], []
    for angle in spread(picture, 19, 0.35):
        height, lean, size = r.uniform(30, 50), r.uniform(-6, 6), r.uniform(3.6, 5.4)
        stems.append(Pen(angle).move(0, -1).curve(0, height * 0.5, lean, height))
        stems.append(Pen(angle).move(0, height * 0.3).curve(6, height * 0.35, 7, height * 0.5).curve(2, height * 0.45, 0, height * 0.3))
        pen = Pen(angle)
        for petal in range(6):
            turn = math.pi / 3 * petal
            tip = (lean + size * math.sin(turn), height + size * math.cos(turn))
            for side in (-0.5, 0.5):
                pen.move(lean, height).curve(lean + size * 0.9 * math.sin(turn + side), height + size * 0.9 * math.cos(turn + side), *tip)
        petals.append(pen)
    picture.lines(stems, 0.7)
    picture.lines(petals, 0.8)
    return picture


def leaves(name, seed):
    picture = Picture(name, seed)
    r = picture.random
    pens = []
    for angle in spread(picture, 23, 0.35):
        height, lean = r.uniform(26, 46), r.uniform(-10, 10)
        pen = Pen(angle).move(0, -1).curve(0, height * 0.5, lean, height)
        for i in range(2, 7):
            way = i / 6
            x, y, side = lean * way * way, height * (way - 0.04), 1 if i % 2 else -1
            size = 8.5 * (1.25 - way)
            tip = (x + side * size, y + size * 0.7)
            pen.move(x, y).curve(x + side * size * 0.2, y + size * 0.8, *tip).curve(x + side * size * 0.8, y - size * 0.05, x, y)
        pens.append(pen)
    picture.lines(pens, 0.7)
    return picture


def branch(pen, r, x, y, direction, length, depth, twigs):
    end = (x + length * math.sin(direction), y + length * math.cos(direction))
    (pen if depth > 2 else twigs).move(x, y).line(end)
    if depth:
        for side in (-1, 1):
            branch(pen, r, *end, direction + side * r.uniform(0.25, 0.6), length * r.uniform(0.62, 0.82), depth - 1, twigs)


def trees(name, seed):
    picture = Picture(name, seed)
    r = picture.random
    trunks, twigs = [], []
    for angle in spread(picture, 11, 0.3):
        size = r.uniform(0.75, 1.15)
        trunk, thin = Pen(angle, size=size), Pen(angle, size=size)
        branch(trunk, r, 0, -1, r.uniform(-0.08, 0.08), 18, 4, thin)
        trunks.append(trunk)
        twigs.append(thin)
    picture.lines(trunks, 1.3)
    picture.lines(twigs, 0.7)
    return picture


def wire(name, seed, height, twists):
    picture = Picture(name, seed)
    strands = []
    for side in (-1, 1):
        points = [Pen(360 / (8 * twists) * i, height).point(0, side * 1.3 * math.sin(math.pi / 4 * i)) for i in range(8 * twists)]
        strands.append('M' + 'L'.join(f'{number(x)} {number(y)}' for x, y in points) + 'Z')
    barbs = []
    for i in range(twists):
        pen = Pen(360 / twists * i, height)
        for lean in (-0.9, 0.5, 1.4):
            x, y = 4.6 * math.sin(lean), 4.6 * math.cos(lean)
            pen.move(-x, -y).line((x, y))
        barbs.append(pen)
    picture.lines(strands, 0.7)
    picture.lines(barbs, 0.9)
    return picture


def houses(name, seed):
    picture = Picture(name, seed)
    r = picture.random
    walls, windows = [], []
    angle = 0.0
    while angle < 355:
        width = r.uniform(7, 15)
        turn = math.degrees(width / GROUND)
        centre, height = angle + turn / 2, r.choice((18, 24, 30, 38, 46, 56)) * r.uniform(0.9, 1.1)
        half = width / 2 - 0.7
        pen = Pen(centre).move(-half, -1).line((-half, height))
        roof = r.randrange(4)
        if roof == 0:
            pen.line((0, height + 5))
        elif roof == 1:
            pen.line((0, height), (0, height + 8), (0, height))
        elif roof == 2:
            pen.line((-half / 2, height), (-half / 2, height + 3), (half / 2, height + 3), (half / 2, height))
        walls.append(pen.line((half, height), (half, -1)))
        pen = Pen(centre)
        y = 5.0
        while y < height - 3:
            for x in ([-half / 2, half / 2] if width < 11 else [-half * 0.6, 0, half * 0.6]):
                if r.random() < 0.75:
                    pen.move(x, y).line((x, y + 1.8))
            y += 5
        windows.append(pen)
        angle += turn
    picture.lines(walls, 0.9)
    picture.lines(windows, 1.1)
    return picture


def people(name, seed):
    picture = Picture(name, seed)
    r = picture.random
    pens = []
    for angle in spread(picture, 46, 0.35):
        step, reach, size = r.uniform(1.5, 4.5), r.uniform(-3, 7), r.uniform(0.85, 1.15)
        pen = Pen(angle, size=size).circle(0, 28, 2.7).move(0, 25).line((0, 13))
        pen.move(-step, 0).line((-step * 0.4, 7), (0, 13), (step * 0.6, 7), (step, 0))
        pen.move(-4.5, 16 + r.uniform(-2, 2)).line((-3, 20), (0, 23.5), (3.5, 19), (5.5, 18 + reach))
        pens.append(pen)
    picture.lines(pens, 1.1)
    return picture


PLANE = ((0, 9), (1.2, 6), (1.2, 2.5), (9, -2), (9, -3.8), (1.2, -1.6), (0.8, -6), (3.4, -8), (3.4, -9), (0, -8.2))
JET = ((0, 9), (1.4, 3), (7, -5), (7, -6.5), (1.6, -5), (1.6, -7), (0, -7))
ROCKET = ((0, 10), (2, 6), (2.4, -3), (5, -7), (2, -6), (1, -8), (0, -7))


def machines(name, seed, count, outline, heights, size, heading):
    """Seen from above, each on its way around"""
    picture = Picture(name, seed)
    r = picture.random
    pens = []
    for angle in spread(picture, count, 0.25):
        pen = Pen(angle, r.uniform(*heights), size * r.uniform(0.85, 1.1), heading)
        pen.move(*outline[0]).line(*outline[1:], *((-x, y) for x, y in reversed(outline[1:-1]))).close()
        pens.append(pen)
    picture.lines(pens, 0.9)
    return picture


def disc():
    picture = Picture('RingDisc')
    x, y, radius = *MIDDLE, 140.5
    picture.shapes.append(f'<circle cx="{x}" cy="{y}" r="{radius}" fill="#f00"/>')
    return picture


def dial():
    picture = Picture('RingDial')
    inner, outer = DIAL
    x, y = MIDDLE
    middle, width = (inner + outer) / 2, outer - inner
    picture.shapes.append(f'<circle cx="{x}" cy="{y}" r="{number(middle)}" fill="none" stroke="#f00" stroke-width="{number(width)}"/>')
    picture.shapes.append(f'<circle cx="{x}" cy="{y}" r="{inner + 0.5}" fill="none" stroke="#000" stroke-width="1"/>')
    picture.shapes.append(f'<circle cx="{x}" cy="{y}" r="{outer - 0.7}" fill="none" stroke="#000" stroke-width="1.4"/>')
    for every, skip, length, line in ((2, 10, 14, 0.9), (10, 30, 24, 1.0), (30, 360, 36, 1.8)):
        pens = [Pen(angle, outer - 4).move(0, 0).line((0, -length)) for angle in range(0, 360, every) if angle % skip or skip == 360]
        picture.lines(pens, line)
    return picture


def bonsai(picture):
    """It bends in the wind. Red edges keep it clear of what lies behind."""
    r = random.Random(21)
    strokes, tips = {}, []

    def grow(x, y, direction, length, width, depth):
        bend = direction + r.uniform(0.05, 0.3)
        middle = (x + length * 0.5 * math.sin(direction), y - length * 0.5 * math.cos(direction))
        end = (middle[0] + length * 0.5 * math.sin(bend), middle[1] - length * 0.5 * math.cos(bend))
        path = f'M{number(x)} {number(y)}Q{number(middle[0])} {number(middle[1])} {number(end[0])} {number(end[1])}'
        strokes.setdefault(round(width, 1), []).append(path)
        if depth == 0:
            tips.append(end)
            return
        for side in (-1, 1):
            grow(*end, bend - 0.12 + side * r.uniform(0.3, 0.62), length * r.uniform(0.7, 0.82), width * 0.64, depth - 1)

    grow(226, 294, -0.12, 40, 5.4, 5)
    crown = []
    for x, y in tips:
        for _ in range(3):
            crown.append((x + r.uniform(-5, 5), y + r.uniform(-4, 3), r.uniform(2.2, 4)))

    for edge, colour in ((5, '#f00'), (0, '#000')):
        picture.shapes.append(f'<rect x="{194 - edge / 2}" y="{292 - edge / 2}" width="{70 + edge}" height="{12 + edge}" rx="3" fill="{colour}"/>')
        for width, paths in strokes.items():
            if not edge or width > 1.5:
                picture.shapes.append(f'<path d="{join(paths)}" fill="none" stroke="{colour}" stroke-width="{number(width + edge)}"/>')
        picture.shapes.append(f'<path d="{join(blob(x, y, radius + edge / 2) for x, y, radius in crown)}" fill="{colour}"/>')
    return picture


def blob(x, y, radius, corners=7):
    points = [(x + radius * math.sin(2 * math.pi * i / corners + x), y + radius * math.cos(2 * math.pi * i / corners + x)) for i in range(corners)]
    return 'M' + 'L'.join(f'{number(px)} {number(py)}' for px, py in points) + 'Z'


def bonsai_bird():
    picture = Picture('RingBonsaiBird')
    picture.areas(['M292 152q-7 -9 -19 -10q9 5 11 12q-9 1 -15 7q11 -1 17 1q5 6 14 5q6 -1 9 -6l6 -2l-6 -2q-1 -5 -6 -6q-5 0 -11 1z'])
    picture.lines(['M293 167l-2 6m5 -6l0 6'], 1)
    return picture


def circuit(name, seed, side):
    """Half of a board: tracks that run to and fro between pads, and a chip at the seam"""
    picture = Picture(name, seed)
    r = picture.random
    x0, y0 = MIDDLE
    tracks, pads = '', ''
    reach = 110

    def inside(x, y):
        return math.hypot(x - x0, y - y0) < reach and (y - y0) * side > 3

    used = set()
    for column in range(-17, 18):
        x, y = x0 + column * 6, y0 + side * 4
        if not inside(x, y) or abs(column) < 4:
            continue
        path, dx = f'M{number(x)} {number(y)}', 0
        for _ in range(r.randrange(2, 7)):
            kind = r.choice((0, 0, 1, -1))
            length = r.choice((6, 12, 18))
            nx, ny = x + kind * length * (0 if kind == 0 else 1), y + side * length
            cell = (round(nx / 6), round(ny / 6))
            if not inside(nx, ny) or cell in used:
                break
            used.add(cell)
            path += f'L{number(nx)} {number(ny)}'
            x, y = nx, ny
        tracks += path
        pads += blob(x, y, 2.1, 8)

    top = y0 + side * 4
    pins = ''.join(f'M{number(x0 + i * 4)} {number(top + side * 26)}v{number(side * 9)}' for i in range(-3, 4))
    low, high = sorted((top, top + side * 26))
    picture.shapes.append(f'<rect x="{number(x0 - 17)}" y="{number(low)}" width="34" height="{number(high - low)}" fill="none" stroke="#000" stroke-width="1.4"/>')
    picture.lines([tracks, pins], 1.0)
    picture.areas([pads])
    return picture


def overlay():
    picture = Picture('RingOverlay')
    for part in (grass('', 3, 22), birds('', 5, 34, (205, 226), (3, 4.6)), dial(), bonsai(Picture(''))):
        picture.shapes += part.shapes
    return picture


def main():
    pictures = [
        grass('RingGrass1', 3, 0), grass('RingGrass2', 4, 22), birds('RingBirds1', 5, 34, (205, 226), (3, 4.6)),
        birds('RingBirds2', 6, 12, (206, 220), (6, 8)), flock('RingFlock', 7), flowers('RingFlowers', 8), leaves('RingLeaves', 9),
        trees('RingTrees', 10), wire('RingWire1', 11, 181, 48), wire('RingWire2', 12, 173, 36), houses('RingHouses', 13),
        people('RingPeople', 14), machines('RingPlanes1', 15, 13, PLANE, (206, 218), 1.0, 90), machines('RingPlanes2', 16, 9, JET, (204, 222), 1.0, -90),
        machines('RingRockets', 17, 11, ROCKET, (204, 220), 1.0, 0), disc(), bonsai(Picture('RingBonsai')), bonsai_bird(),
        circuit('RingCircuit1', 18, -1), circuit('RingCircuit2', 19, 1), dial(), overlay(),
    ]

    for picture in pictures:
        picture.write(sys.argv[1])


if __name__ == '__main__':
    main()
