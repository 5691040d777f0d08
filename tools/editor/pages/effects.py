"""Effects: four slots in series, each with a face for what it holds, and the way of the layer through them."""

import controls
from controls import area, arrow, box, display, knob, label, line, menu, meter, power, shown, switch, value_label
from definition import Element, Names


class Slot:
    """An effect's own parameters are numbered in the slot, in the order in which its table names them."""

    def __init__(self, number):
        self.name = f'Sound FX{number}'

    def parameter(self, index):
        return f'{self.name} {index:02}'

    def knobs(self, y, size, *entries):
        """Spread over the slot's width: pairs of an index and a name, with a centre where the knob has one."""
        width = 310 / len(entries)
        font = 'large' if size > 110 else 'title' if size > 90 else 'value'
        return [knob(width * i + (width - size) / 2, y, size, self.parameter(index), title, font, **dict(zip(('centre',), centre)))
                for i, (index, title, *centre) in enumerate(entries)]


def distortion(s):
    return [menu((60, 40, 190, 24), s.parameter(0)), s.knobs(100, 150, (1, 'Drive')), s.knobs(300, 76, (2, 'Tone'), (3, 'Emphasis'), (4, 'Gain'), (5, 'Mix'))]


def chorus(s):
    return [s.knobs(70, 130, (0, 'Mix'), (5, 'Mod depth')), s.knobs(226, 86, (4, 'Mod speed'), (2, 'Delay'), (3, 'Feedback', 0.5)),
            area((0, 340, 160, 80), knob(10, 4, 66, s.parameter(6), 'Mod spread'), knob(84, 4, 66, s.parameter(7), 'Ramp depth')),
            menu((166, 350, 136, 26), s.parameter(1)), switch((166, 384, 136, 26), s.parameter(8), 'Auto depth')]


def phaser(s):
    return [s.knobs(70, 130, (0, 'Mix'), (2, 'Frequency')), s.knobs(226, 86, (5, 'Mod speed'), (6, 'Mod depth'), (4, 'Feedback', 0.5)),
            area((0, 340, 160, 80), knob(10, 4, 66, s.parameter(3), 'Spacing'), knob(84, 4, 66, s.parameter(7), 'Mod spread')), menu((166, 366, 136, 26), s.parameter(1))]


def compressor(s):
    curve = display('compressor', (8, 40, 294, 176), thresholdIndex=s.parameter(1), ratioIndex=s.parameter(3), gainIndex=s.parameter(0),
                    makeUpGainIndex=s.parameter(2), softKneeIndex=s.parameter(6))
    return [curve, s.knobs(226, 86, (1, 'Threshold'), (3, 'Ratio'), (6, 'Soft knee')), s.knobs(342, 66, (4, 'Attack'), (5, 'Release'), (0, 'Gain', 0.5), (2, 'Make up', 0.5))]


def filter_face(s):
    curve = display('fennikfilter', (8, 40, 294, 160), xIndex00=s.parameter(1), sIndex00=s.parameter(2), typeIndex00=s.parameter(0))
    return [curve, menu((60, 212, 190, 24), s.parameter(0)), s.knobs(250, 130, (1, 'Cutoff'), (2, 'Resonance'))]


def delay(s):
    return [knob(14, 60, 130, s.parameter(0), 'Mix', 'large'),
            area((160, 50, 150, 140), knob(6, 10, 130, s.parameter(1), 'Time', 'large'), shown(s.parameter(2), 0)),
            area((160, 50, 150, 140), knob(6, 10, 130, s.parameter(3), 'Clock', 'large'), shown(s.parameter(2), 1)),
            switch((172, 196, 124, 24), s.parameter(2), 'Sync to tempo'),
            s.knobs(246, 60, (4, 'Feedback', 0.5), (5, 'Spread', 0.5), (12, 'Pan', 0.5), (6, 'Speed'), (7, 'Depth')),
            s.knobs(342, 66, (8, 'Low cut'), (9, 'High cut'), (10, 'Low damp'), (11, 'High damp'))]


def reverb(s, loud, small):
    """The settings that the devices have: type, width and modulation are without effect."""
    return [s.knobs(48, 86, *loud), s.knobs(170, 66, *small), s.knobs(256, 66, (15, 'Pan', 0.5)),
            s.knobs(342, 66, (11, 'Low cut'), (12, 'High cut'), (13, 'Low damp'), (14, 'High damp'))]


def tank(s):
    return reverb(s, [(0, 'Mix'), (5, 'Decay'), (4, 'Size')], [(3, 'Predelay'), (7, 'Density'), (8, 'Diffusion'), (6, 'Slope', 0.5)])


def nonlinear(s):
    """Without a loop, it has no decay."""
    return reverb(s, [(0, 'Mix'), (4, 'Size')], [(3, 'Predelay'), (7, 'Density'), (6, 'Slope', 0.5)])


FACES = {'Distortion': distortion, 'Chorus': chorus, 'Phaser': phaser, 'Compressor': compressor, 'Filter': filter_face, 'Delay': delay,
         'Reverb Natural': tank, 'Reverb Plate': tank, 'Reverb Non-Linear': nonlinear}


def ends(numbers):
    """Kinds with the same face are neighbours."""
    return (numbers[0], numbers[-1]) if len(numbers) > 1 else numbers


def slot(n):
    s = Slot(n)
    kinds = Names.choices[f'{s.name} Type']
    faces = [area((0, 0, 310, 470), face(s), shown(f'{s.name} Type', *ends([i for i, kind in enumerate(kinds) if FACES[kind] == face])))
             for face in dict.fromkeys(FACES[kind] for kind in kinds)]
    return box((8 + 318 * (n - 1), 8, 310, 470), '', power(8, 6, f'{s.name} Active'), label((30, 4, 20, 22), str(n), 'name', 'bright'), faces,
               menu((60, 5, 242, 26), f'{s.name} Type', font='name'))


def way():
    def station(x, y, width, parameter, **more):
        return Element('frame', (x, y, width, 28), value_label((2, 0, width - 4, 28), parameter, justification='centred'), backgroundColour='button', **more)

    return box((8, 486, 1264, 106), '', knob(20, 12, 86, 'Sound Effect Mix', 'Effect mix'),
               station(130, 39, 112, 'Sound Name'), line((242, 52, 26, 2)), line((266, 24, 2, 58)), line((266, 24, 662, 2)), line((266, 80, 662, 2)), line((926, 24, 2, 58)),
               Element('frame', (550, 11, 94, 28), label((0, 0, 94, 28), 'Dry'), backgroundColour='button'),
               area((296, 40, 604, 24), label((0, 0, 604, 24), 'Turn up the effect mix to hear the effects.', colour='quiet'), shown('Sound Effect Mix', 0)),
               [[station(296 + 156 * i, 67, 128, f'Sound FX{i + 1} Type'), arrow(432 + 156 * i, 81) if i < 3 else None] for i in range(4)],
               line((928, 52, 140, 2)), arrow(1068, 53),
               Element('frame', (1080, 39, 116, 28), label((4, 0, 52, 28), 'Volume'), value_label((54, 0, 38, 28), 'Sound Volume', justification='right'),
                       label((90, 0, 24, 28), 'dB', colour='bright'), backgroundColour='button'),
               [meter((1206 + 14 * i, 12, 10, 82), f'Sound VU {side}') for i, side in enumerate(('Left', 'Right'))])


def page():
    return controls.page(5, [slot(n) for n in range(1, 5)], [arrow(318 * n + 1, 26, 6) for n in range(1, 4)], way())
