"""Play: needs no knowledge of the instrument."""

import controls
from controls import box, knob


def macro(number, x, y, size, font):
    name = f'Instrument Sound Macro {number:03}'
    ring = size * 3 / 4
    return [knob(x, y, size, name, '', font, showValueText=False, showPopup=False),
            controls.label((x, y, size, ring), str(number), font),
            controls.Element('label', (x - 10, y + ring, size + 20, size - ring), index=f'{name} Name', font='name', textColour='bright', allowClicks=False)]


def page():
    rows = [box((428, 8 + 210 * row, 556, 202), ('Tone', 'Space')[row],
                [macro(1 + 4 * row + i, 2 + 134 * i, 32, 150, 'large') for i in range(4)]) for row in range(2)]
    sections = [box((8 + 212 * n, 428, 204, 196), f'Section {n + 3}',
                    [macro(9 + 4 * n + i, 10 + 96 * (i % 2), 30 + 83 * (i // 2), 78, 'name') for i in range(4)]) for n in range(6)]
    return controls.page(0, rows, sections, height=632)
