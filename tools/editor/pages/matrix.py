"""Matrix: every assignment in rows, the modifiers that make new sources, and the names of the macros."""

import controls
from controls import area, arrow, awake, bar, box, choice, label, menu, shown, switch, text_field, value_label

SELECT = 'Global Page Select Mod Matrix'
BANKS, PER_BANK = 5, 40
LAST_SOURCE = 93


def assignment(n, y):
    name = f'Sound Assign {n:03}'
    return area((0, y, 628, 26), label((4, 2, 32, 22), str(n)), menu((40, 2, 118, 22), f'{name} Source 1'),
                area((162, 0, 466, 26), menu((4, 2, 118, 22), f'{name} Source 2'),
                     arrow(126, 13, colour='mod', condition=awake(f'{name} Source 2', 1, LAST_SOURCE)), menu((138, 2, 170, 22), f'{name} Destination'),
                     bar((316, 2, 142, 22), f'{name} Depth', 0.5, False, rotarySliderFillColour='mod', trackColour='modDark'), awake(f'{name} Source 1', 1, LAST_SOURCE)))


def bank(number):
    def table(x, first):
        titles = [(40, 118, 'Source'), (166, 118, 'times'), (300, 170, 'moves'), (478, 142, 'Depth')]
        return box((x, 44, 628, 548), '', [label((left, 2, width, 20), text) for left, width, text in titles], [assignment(first + i, 23 + 26 * i) for i in range(20)])

    return area((0, 0, 1280, 600), table(8, 1 + PER_BANK * number), table(644, 21 + PER_BANK * number), shown(SELECT, number))


def modifier(n, y):
    name = f'Sound Modifier {n:03}'
    constant = 1  # what source B is when the constant counts
    return area((0, y, 628, 32), switch((8, 3, 46, 26), f'Global Assign Modifier {n:03}', f'{n:02}', textOffColour='mod', buttonOnColour='mod'),
                menu((62, 3, 104, 26), f'{name} Source A'),
                area((166, 0, 462, 32), menu((4, 3, 104, 26), f'{name} Operation'), menu((112, 3, 104, 26), f'{name} Source B'),
                     bar((220, 3, 70, 26), f'{name} Constant', 0.5, False), value_label((298, 3, 160, 26), f'Global Assign Status Modifier {n:03}'),
                     awake(f'{name} Source A', 1, LAST_SOURCE)))


def modifiers():
    def table(x, first):
        titles = [(62, 104, 'Source A'), (170, 104, 'Operation'), (278, 104, 'Source B'), (386, 70, 'Constant'), (464, 150, 'moves')]
        return box((x, 44, 628, 548), '', [label((left, 2, width, 20), text) for left, width, text in titles], [modifier(first + i, 24 + 32 * i) for i in range(16)])

    return area((0, 0, 1280, 600), table(8, 1), table(644, 17), shown(SELECT, BANKS))


def macros():
    def group(n):
        first = 1 + 4 * n
        rows = []

        for i in range(4):
            number = first + i
            name = f'Instrument Sound Macro {number:03}'
            y = 8 + 30 * i
            rows += [switch((122, y, 34, 26), f'Global Assign Macro {number:03}', str(number), textOffColour='mod', buttonOnColour='mod'),
                     text_field((162, y, 110, 26), f'{name} Name'), switch((278, y, 46, 26), f'{name} Polarity', '+ / -'),
                     value_label((332, y, 290, 26), f'Global Assign Status Macro {number:03}')]

        return box((8 + 636 * (n % 2), 44 + 138 * (n // 2), 628, 134), '', text_field((8, 8, 104, 26), f'Instrument Sound Macro Section {n + 1:03} Name', 'name'),
                   label((8, 38, 104, 20), f'Macros {first} - {first + 3}'), rows)

    return area((0, 0, 1280, 600), [group(n) for n in range(8)], shown(SELECT, BANKS + 1))


def page():
    tabs = [choice((8 + 100 * n, 8, 98, 28), SELECT, n, f'{1 + PER_BANK * n} - {PER_BANK * (n + 1)}') for n in range(BANKS)]
    tabs += [choice((524, 8, 98, 28), SELECT, BANKS, 'Modifiers'), choice((624, 8, 98, 28), SELECT, BANKS + 1, 'Macros')]
    hints = [('Quickest way in: press a source below, then drag any knob.', 0, BANKS - 1), ('A modifier joins two sources, or bends one, into a new source.', BANKS, None),
             ('Name a macro, arm it, then drag what it should move.', BANKS + 1, None)]
    return controls.page(4, tabs, [area((772, 8, 500, 28), label((0, 0, 500, 28), text, justification='right'), shown(SELECT, first, last)) for text, first, last in hints],
                         [bank(n) for n in range(BANKS)], modifiers(), macros())
