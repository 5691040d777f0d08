"""Settings of the instrument and of this computer, and the maker's page."""

import controls
from controls import bar, box, command, label, line, menu, opener, switch, text_field, value_label
from definition import Element


def rows(first_y, step, *entries):
    return [[label((12, first_y + step * i, 156, 28), title, justification='left'), make((168, first_y + step * i, 236, 28))] for i, (title, make) in enumerate(entries)]


def on_off(parameter):
    return lambda bounds: switch(bounds, parameter, 'Off', onText='On')


def value(parameter, **more):
    return lambda bounds: bar(bounds, parameter, can_be_moved=False, **more)


def choose(parameter):
    return lambda bounds: menu(bounds, parameter)


def sizes(bounds):
    x, y, width, height = bounds
    return [controls.choice((x + 48 * i, y, 44, height), 'Global Editor Size', size, f'{round(100 * size)}%') for i, size in enumerate((0.75, 1, 1.25, 1.5, 2))]


def this_instrument():
    return box((8, 8, 416, 616), 'This instrument', rows(40, 40, ('Voices at once', value('Instrument Voice Count')), ('Tempo', value('Instrument Tempo')),
                                                        ('Follow the host', on_off('Instrument Sync External')), ('Concert pitch', value('Instrument Master Tune')),
                                                        ('LFO 1 from layer', choose('Instrument LFO 1 Select')), ('LFO 2 from layer', choose('Instrument LFO 2 Select'))))


def folder(y, title, path, location, command_parameter=None):
    open_button = opener((328, y, 76, 24), location, 'Open')
    return [label((12, y, 200, 24), title, colour='bright', justification='left'), open_button,
            command((246, y, 76, 24), command_parameter, 'Choose') if command_parameter else None,
            Element('frame', (12, y + 28, 392, 26), value_label((8, 0, 380, 26), path), backgroundColour='panel')]


def this_computer():
    return box((432, 8, 416, 616), 'This computer',
               rows(40, 34, ('Your name', lambda bounds: text_field(bounds, 'Global Global Author')), ('Window size', sizes),
                    ('Turn knobs by', choose('Global Control Mode')), ('Ring', choose('Global Ring Animation')), ('Several processors', on_off('Global Multi CPU')),
                    ('Draw with OpenGL', on_off('Global Open GL'))),
               line((12, 252, 392, 1), 'panel'), folder(264, 'Instruments', 'Global Instrument Path', 'private instruments'), folder(328, 'Layers', 'Global Sound Path', 'private sounds'),
               folder(392, 'Factory samples', 'Global Public Sample Path', 'public samples', 'Global Select Public Samples'),
               folder(456, 'My samples', 'Global Private Sample Path', 'private samples', 'Global Select Private Samples'))


def maker(has_store):
    return box((856, 8, 416, 88), 'Corvane', controls.choice((12, 40, 190, 32), 'Global Page Select Design', 9, 'About Fennik'),
               switch((214, 40, 190, 32), 'Global Check For Update', 'Sounds to download') if has_store else None)


def scope():
    """What leaves the instrument, sample by sample."""
    signal = controls.display('oscilloscope', (12, 36, 392, 360), bufferIndex='Instrument VU Left', zoomIndex='Global Scope Zoom', yScaleIndex='Global Scope YScale',
                              triggerIndex='Global Scope Trigger', insetTopLeft='-3,0', insetBottomRight='-3,0')
    return box((856, 104, 416, 520), 'Scope', signal,
               controls.knob(12, 412, 92, 'Global Scope Zoom', 'Time', showValueText=False), controls.knob(112, 412, 92, 'Global Scope YScale', 'Height', showValueText=False),
               switch((224, 426, 180, 32), 'Global Scope Trigger', 'Hold the wave still'))


def page(has_store):
    return controls.page(8, this_instrument(), this_computer(), maker(has_store), scope(), height=632)


def about():
    return controls.page(9, box((8, 8, 1264, 616), '', Element('drawable', (596, 180, 88, 88), shape='FennikLogo_svg'), label((432, 276, 400, 70), 'Fennik', 'logo', 'bright'),
                                value_label((532, 350, 200, 26), 'Global Version String', 'title', 'text', 'centred'),
                                value_label((432, 380, 400, 24), 'Global Copyright', 'value', 'text', 'centred')), height=632)
