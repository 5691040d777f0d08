"""Layers: who plays, on which keys, when and with how many voices."""

import controls
from controls import BAR, area, awake, bar, box, choice, command, knob, label, line, menu, meter, shown, switch, text_field
from definition import Element


def row():
    """The pattern for that of each layer."""
    def own(tag, bounds, parameter, **more):
        return Element(tag, bounds, index=parameter, part='row', **more)

    def value(bounds, parameter, centre=None):
        return own('parameterslider', bounds, parameter, center=centre, **BAR)

    def button(bounds, parameter, text, **more):
        return own('textbutton', bounds, parameter, text=text, buttonOffColour='button', buttonOnColour='accent', textOffColour='text', textOnColour='black', **more)

    return area((0, 0, 1252, 28),
                choice((8, 4, 212, 22), 'Instrument Sound Select', 'row', '', font='name'),
                own('label', (8, 4, 212, 22), 'Sound Name', font='name', textColour='bright', allowClicks=False),
                value((236, 4, 66, 22), 'Sound Low Key'), value((306, 4, 66, 22), 'Sound High Key'),
                value((388, 4, 46, 22), 'Sound Low Vel'), value((438, 4, 46, 22), 'Sound High Vel'),
                value((500, 4, 150, 22), 'Sound Volume'), value((666, 4, 110, 22), 'Sound Pan', 0.5), value((792, 4, 210, 22), 'Sound Effect Mix'),
                button((1018, 4, 52, 22), 'Sound Mute', 'Mute'), button((1074, 4, 52, 22), 'Sound Solo', 'Solo'),
                meter((1138, 8, 110, 14), 'Sound VU Sum', part='row'))


def rows():
    titles = [(236, 136, 'Keys'), (388, 96, 'Velocity'), (500, 150, 'Volume'), (666, 110, 'Pan'), (792, 210, 'Effects')]
    details = [(300, 132, 'Name', 'Name'), (478, 84, 'Type', 'Type'), (606, 84, 'Style', 'Style'), (742, 84, 'Timbre', 'Timbre'), (854, 84, 'By', 'Author'),
               (1008, 110, 'Comment', 'Comment')]

    layers = Element('scrollview', (0, 30, 1260, 168), Element('rows', (0, 0, 1252, 0), row(), index='Instrument Sound Count', selectionIndex='Instrument Sound Select'),
                     showVerticalScrollbar=True, scrollbarWidth=8)
    return box((8, 8, 1264, 244), 'Layers', [label((x, 6, width, 22), text) for x, width, text in titles],
               command((1010, 5, 76, 22), 'Global Add Sound', 'Add'), command((1092, 5, 76, 22), 'Global Duplicate Sound', 'Duplicate'),
               command((1174, 5, 76, 22), 'Global Remove Sound', 'Remove'), layers,
               command((8, 210, 104, 24), 'Global Load Sound', 'Load layer'), command((116, 210, 104, 24), 'Global Save Sound', 'Save layer'),
               [[label((x - 64, 210, 60, 24), title, justification='right'), text_field((x, 210, width, 24), f'Sound {name}')] for x, width, title, name in details],
               label((1122, 210, 48, 24), 'Rating', justification='right'), bar((1174, 210, 78, 24), 'Sound Rating', can_be_moved=False))


def ranges():
    def limit(y, title, name):
        return [label((12, y, 200, 22), title, colour='bright', justification='left'),
                label((12, y + 26, 190, 20), 'From'), label((206, y + 26, 190, 20), 'To'),
                bar((12, y + 48, 190, 26), f'Sound Low {name}'), bar((206, y + 48, 190, 26), f'Sound High {name}')]

    return box((8, 260, 408, 332), 'Keys and velocity', limit(36, 'Keys', 'Key'), limit(136, 'Velocity', 'Vel'))


def trigger(n):
    name = f'Sound Trigger {n:02}'
    y = 34 + 29 * n
    parts = [label((6, 0, 20, 24), str(n + 1)), menu((30, 0, 70, 24), f'{name} Logic'), menu((106, 0, 136, 24), f'{name} Type'),
             # What a condition compares depends on its type.
             [area((248, 0, 200, 24), bar((0, 0, 64, 24), f'{name} Low'), bar((67, 0, 64, 24), f'{name} High'), shown(f'{name} Type', kind)) for kind in (1, 6)],
             [area((248, 0, 200, 24), bar((0, 0, 131, 24), f'{name} Time', can_be_moved=False), shown(f'{name} Type', kind)) for kind in (2, 4)],
             [area((248, 0, 200, 24), bar((0, 0, 131, 24), f'{name} Clock', can_be_moved=False), shown(f'{name} Type', kind)) for kind in (3, 5)],
             area((248, 0, 200, 24), bar((0, 0, 64, 24), f'{name} CC'), bar((67, 0, 64, 24), f'{name} Low'), bar((134, 0, 64, 24), f'{name} High'),
                  shown(f'{name} Type', 7))]
    return area((0, y, 456, 28), parts, awake(f'Sound Trigger {n - 1:02} Type', 1, 7) if n > 0 else None)


def conditions():
    return box((424, 260, 456, 332), 'Plays when', [trigger(n) for n in range(8)], line((8, 274, 440, 1), 'panel'),
               label((8, 288, 44, 24), 'Delay'),
               area((54, 288, 90, 24), bar((0, 0, 90, 24), 'Sound Trigger Delay Time', can_be_moved=False), shown('Sound Trigger Delay Clock Active', 0)),
               area((54, 288, 90, 24), bar((0, 0, 90, 24), 'Sound Trigger Delay Clock', can_be_moved=False), shown('Sound Trigger Delay Clock Active', 1)),
               switch((148, 288, 50, 24), 'Sound Trigger Delay Clock Active', 'Clock'))


def voice():
    transposes = [[bar((12 + 22 * i, 120, 19, 50), f'Sound Uni Transpose {i + 1:02}', 0.5, False, style='linearBarVertical', showValueText=False), label((8 + 22 * i, 172, 27, 14), str(i + 1))] for i in range(16)]
    return box((888, 260, 384, 332), 'Voice', menu((276, 5, 100, 22), 'Sound Voice Assign'),
               [knob(4 + 62 * i, 36, 64, f'Sound {name}', title, centre=centre) for i, (name, title, centre) in enumerate((
                   ('Unison Count', 'Unison', None), ('Unison Detune', 'Detune', None), ('Unison Stereo Spread', 'Spread', None), ('Octave', 'Octave', 0.5),
                   ('Semitone', 'Semitone', 0.5), ('Detune', 'Fine', 0.5)))],
               label((12, 100, 160, 18), 'Unison transpose', justification='left'), transposes, line((8, 192, 368, 1), 'panel'),
               switch((12, 202, 76, 24), 'Sound Glide Active', 'Glide'), menu((12, 230, 76, 24), 'Sound Glide Type'), switch((12, 258, 76, 24), 'Sound Glide Legato', 'Legato'),
               knob(92, 208, 70, 'Sound Glide Rate', 'Rate'), knob(164, 208, 70, 'Sound Pitch', 'Pitch'),
               knob(236, 208, 70, 'Sound Pitch Bend Up', 'Bend up', centre=0.5), knob(308, 208, 70, 'Sound Pitch Bend Down', 'Bend down', centre=0.5),
               switch((12, 296, 176, 24), 'Sound Sustain Pedal Active', 'Sustain pedal'), switch((196, 296, 176, 24), 'Sound Sostenuto Pedal Active', 'Sostenuto pedal'))


def page():
    return controls.page(1, rows(), ranges(), conditions(), voice())
