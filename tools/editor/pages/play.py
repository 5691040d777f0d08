"""Play: needs no knowledge of the instrument."""

import controls
from controls import area, box, knob, label, shown, switch, value_label
from definition import Element


def macro(number, x, y, size, font, name_font='value'):
    """Its number stands in the ring, its own name below."""
    parameter = f'Instrument Sound Macro {number:03}'
    ring = size * 3 / 4
    return [knob(x, y, size, parameter, '', showValueText=False, showPopup=False),
            label((x, y, size, ring), str(number), font),
            value_label((x - 8, y + ring, size + 16, 20), f'{parameter} Name', name_font, justification='centred')]


def section(number, bounds, *children):
    return box(bounds, '', children, value_label((8, 4, bounds[2] - 16, 22), f'Instrument Sound Macro Section {number:03} Name', 'name'))


def live():
    # These belong to the layers that the host's slots follow.
    slots = {'LFO 1 blend': 33, 'LFO 2 blend': 34, 'LFO 1 level': 39, 'LFO 2 level': 40}

    def host_slot(x, y, name):
        return knob(x, y, 86, f'Automation {slots[name]}', name)

    layers = [Element('component', (12 + 132 * (i % 2), 316 + 44 * (i // 2), 124, 38),
                      Element('textbutton', (0, 0, 124, 38), index='Sound Mute', part=i, buttonOffColour='accent', buttonOnColour='button'),
                      value_label((4, 0, 116, 38), 'Sound Name', colour='black', justification='centred', part=i),
                      shown('Instrument Sound Count', i + 1, 4093), visible=False) for i in range(4)]

    def hint(name):
        return label((50, 1, 222, 22), f'{name}: switch it on for a layer in Arp & Seq', colour='quiet', justification='right')

    # One at a time, the more important first
    hints = [area((0, 0, 280, 24), hint('Arp'), shown('Instrument Any Arp Active', 0)),
             area((0, 0, 280, 24), area((0, 0, 280, 24), hint('Latch'), shown('Instrument Any Arp Latched', 0)), shown('Instrument Any Arp Active', 1))]

    return box((992, 8, 280, 412), 'Live', hints,
               controls.arp_switch((12, 30, 124, 48), 'Active'), controls.arp_switch((144, 30, 124, 48), 'Latch'),
               knob(10, 92, 86, 'Instrument Sound FX Level', 'Effects'), host_slot(96, 92, 'LFO 1 level'), host_slot(182, 92, 'LFO 1 blend'),
               knob(10, 194, 86, 'Instrument Tempo', 'Tempo'), host_slot(96, 194, 'LFO 2 level'), host_slot(182, 194, 'LFO 2 blend'),
               label((12, 292, 80, 20), 'Layers', justification='left'), layers)


def page():
    large = [section(1 + row, (428, 8 + 210 * row, 556, 202), [macro(1 + 4 * row + i, 4 + 134 * i, 40, 150, 'large', 'name') for i in range(4)]) for row in range(2)]
    small = [section(3 + n, (8 + 212 * n, 428, 204, 196), [macro(9 + 4 * n + i, 12 + 96 * (i % 2), 30 + 83 * (i // 2), 78, 'name') for i in range(4)])
             for n in range(6)]
    ring = Element('xyring', (8, 8, 412, 412), xIndex='Instrument Sound Macro 001', yIndex='Instrument Sound Macro 002', animationIndex='Global Ring Animation')
    return controls.page(0, ring, large, live(), small, height=632)
