"""Arp & Seq: the arpeggiator, and the recorded movement of the first two macros."""

import controls
from controls import bar, box, command, knob, label, line, menu, switch, value_label
from definition import Element


def arpeggiator():
    def arp(name):
        return f'Sound Arp {name}'

    return box((8, 8, 772, 584), 'Arpeggiator',
               [[controls.arp_switch((16, 34 + 68 * i, 132, 36), name), switch((16, 72 + 68 * i, 132, 24), arp(name), 'In this layer')]
                for i, name in enumerate(('Active', 'Latch'))], switch((16, 172, 132, 26), arp('Freeze'), 'Freeze'),
               knob(166, 36, 150, arp('Clock'), 'Clock', 'large'), knob(330, 44, 120, arp('Length'), 'Length', 'large', can_be_moved=False),
               knob(470, 44, 120, arp('Swing'), 'Swing', 'large', can_be_moved=False),
               knob(610, 70, 74, arp('Octave Range'), 'Octaves'), knob(686, 70, 74, arp('Maximum Notes'), 'Notes'),
               line((16, 206, 740, 1), 'panel'),
               label((16, 224, 120, 22), 'Direction', justification='left'), menu((16, 250, 170, 30), arp('Direction')),
               label((202, 224, 120, 22), 'Chord order', justification='left'), menu((202, 250, 170, 30), arp('Sort Order')),
               label((388, 224, 120, 22), 'Note range', justification='left'), menu((388, 250, 170, 30), arp('Note Mode')),
               bar((566, 250, 92, 30), arp('Lowest Note'), can_be_moved=False), bar((662, 250, 92, 30), arp('Highest Note'), can_be_moved=False),
               label((16, 304, 120, 22), 'Velocity', justification='left'), switch((16, 330, 80, 30), arp('Velocity Mode'), 'Fixed'), bar((104, 330, 82, 30), arp('Fix Velocity'), can_be_moved=False),
               line((16, 384, 740, 1), 'panel'), label((16, 398, 200, 24), 'Chance', 'name', 'bright', 'left'),
               [[label((16 + 248 * i, 428, 232, 22), title, justification='left'), bar((16 + 248 * i, 452, 232, 28), arp(name))] for i, (name, title) in enumerate((
                   ('Rand Position', 'Position'), ('Rand Length', 'Length'), ('Rand Vel', 'Velocity')))],
               line((16, 502, 740, 1), 'panel'), label((16, 520, 80, 34), 'Pattern', 'name', 'bright', 'left'),
               Element('frame', (100, 520, 284, 34), value_label((8, 0, 270, 34), arp('Pattern'), 'name'), backgroundColour='panel'),
               command((392, 520, 90, 34), arp('Pattern List'), 'Load'), command((490, 520, 90, 34), arp('Pattern Clear'), 'Clear'),
               label((592, 520, 60, 34), 'Steps'), bar((656, 520, 100, 34), arp('Step Count'), can_be_moved=False))


def movement():
    def seq(name):
        return f'Instrument Mod Seq {name}'

    path = controls.display('xypath', (16, 36, 452, 352), activeIndex=seq('Active'), recordIndex='Global Mod Seq Record', cycleActiveIndex=seq('Loop'),
                            cycleEndIndex=seq('Length'), positionIndex=seq('Pos'), xIndex='Instrument Sound Macro 001', yIndex='Instrument Sound Macro 002')
    return box((788, 8, 484, 584), 'Movement', path, switch((16, 400, 146, 48), seq('Active'), 'Play', font='title'),
               switch((170, 400, 146, 48), 'Global Mod Seq Record', 'Record', font='title', textOffColour='red', buttonOnColour='alert'),
               switch((324, 400, 144, 48), seq('Loop'), 'Loop', font='title'),
               label((16, 462, 70, 28), 'Beats', justification='left'), bar((90, 462, 110, 28), seq('Length'), can_be_moved=False, numSteps=9998),
               label((216, 462, 80, 28), 'Starts with', justification='left'), menu((300, 462, 168, 28), seq('Trigger')),
               label((16, 500, 90, 28), 'Now at beat', justification='left'), value_label((106, 500, 90, 28), seq('Pos')),
               switch((216, 500, 120, 28), 'Global Mod Seq Engage', 'Engage'), command((344, 500, 124, 28), 'Global Mod Seq Clear', 'Clear'),
               label((16, 540, 452, 34), 'With Play and Record on, move macros 1 and 2 on the Play page. From then on they move by themselves.', colour='quiet'))


def page():
    return controls.page(6, arpeggiator(), movement())
