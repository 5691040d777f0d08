"""What is always in sight, and the pages."""

from controls import area, choice, icon_button, label, line, menu, meter, shown, switch, value_label
from definition import Element

from pages import arp, browser, effects, layers, matrix, modulators, play, settings, sound

PAGES = [('Play', 56), ('Layers', 62), ('Sound', 62), ('Modulators', 90), ('Matrix', 62), ('Effects', 66), ('Arp & Seq', 80)]
PAGE = 'Global Page Select Design'
PAGES_WITH_SOURCES = 1, 6  # the first and the last


def top_bar():
    x, buttons = 396, []

    for number, (name, width) in enumerate(PAGES):
        buttons.append(choice((x, 8, width, 32), PAGE, number, name))
        x += width + 2

    return Element('frame', (0, 0, 1280, 48),
                   Element('drawable', (8, 10, 24, 28), shape='FennikLogo_svg', allowClicks=False),
                   label((34, 8, 66, 32), 'Fennik', 'title', 'bright'),
                   choice((108, 8, 272, 32), PAGE, 7, '', buttonOffOutlineColour='menu'),
                   Element('drawablebutton', (116, 14, 20, 20), normalImage='browse', normalImageFillColour='accent', backgroundColour='none', allowClicks=False),
                   value_label((140, 8, 236, 32), 'Instrument Name', 'title'),
                   buttons,
                   label((894, 8, 44, 32), 'Layer'), menu((940, 10, 130, 28), 'Instrument Sound Select'),
                   label((1076, 8, 56, 32), 'Volume'),
                   Element('parameterslider', (1130, 14, 66, 20), index='Instrument Sound Volume', style='linearHorizontal', showValueText=False),
                   [meter((1204 + 8 * i, 9, 6, 30), f'Instrument VU {side}') for i, side in enumerate(('Left', 'Right'))],
                   icon_button((1226, 10, 20, 28), 'Global Panic', 'stop', 'alert', toggle=False, indent=5),
                   icon_button((1250, 10, 22, 28), PAGE, 'settings', group=True, onValue=8, indent=4),
                   line((0, 47, 1280, 1), 'fill'), backgroundColour='bar')


PLAYERS = [('Key', 28, 'Key'), ('Vel', 28, 'Velocity'), ('Rel Vel', 46, 'Release Velocity'), ('Unison', 46, 'Unison'), ('Ch Press', 54, 'Channel Press'),
           ('Poly Press', 60, 'Poly Press'), ('Bend', 38, 'Pitch Bend'), ('Wheel', 42, 'Modulation Wheel'), ('Breath', 44, 'Breath Control'),
           ('Foot', 34, 'Foot Control'), ('Sustain', 48, 'Sustain Pedal'), ('Sost', 34, 'Sostenuto Pedal')]


def source_strip():
    """Press a source, and everything that it can move grows a teal ring."""
    x, buttons = 92, []

    def source(text, width, name):
        nonlocal x
        buttons.append(switch((x, 5, width, 22), f'Global Assign {name}', text, buttonOnColour='mod'))
        x += width + 2

    for text, width, name in PLAYERS:
        source(text, width, name)

    for title, width, names in (('LFO', 32, [f'LFO {i}' for i in range(1, 9)]), ('Env', 32, [f'Env {i}' for i in range(1, 5)]),
                                ('Rnd', 32, [f'Rnd {i}' for i in range(1, 5)]), ('Macro', 44, [f'Macro {i:03}' for i in range(1, 9)])):
        buttons.append(label((x, 5, width, 22), title))
        x += width

        for number, name in enumerate(names, 1):
            source(str(number), 18, name)

    return Element('frame', (0, 648, 1280, 32), label((4, 5, 90, 22), 'Modulate with', colour='mod'), buttons, shown(PAGE, *PAGES_WITH_SOURCES), backgroundColour='bar')


SOURCES = ([name for _, _, name in PLAYERS] + [f'LFO {i}' for i in range(1, 9)] + [f'Env {i}' for i in range(1, 5)] + [f'Rnd {i}' for i in range(1, 5)]
           + [f'Modifier {i:03}' for i in range(1, 33)] + [f'Macro {i:03}' for i in range(1, 33)])


def armed_band():
    """Tells over the keys' upper edge what the armed source moves."""
    band = Element('frame', (0, 0, 1280, 24),
                   [Element('frame', (0, 1, 990, 23), value_label((8, 0, 980, 23), f'Global Assign Status {source}'), shown(f'Global Assign {source}', 1),
                            backgroundColour='modDark', visible=False) for source in SOURCES],
                   label((990, 1, 282, 22), 'Drag the teal rings. Click the lit source to finish.', colour='text', justification='right'),
                   line((0, 0, 1280, 1), 'mod'), shown('Global Assign Active', 1), backgroundColour='modDark', visible=False)
    return area((0, 680, 1280, 24), band, shown(PAGE, *PAGES_WITH_SOURCES))


def keyboard():
    wheel = dict(style='linearBarVertical', tickSpacing=0.05, indicatorProportion=0.12, thumbColour='accent', backgroundColour='button', showValueText=False)
    return Element('frame', (0, 680, 1280, 80),
                   Element('wheel', (8, 6, 22, 70), index='Instrument Sound Pitch Bend', spring=True, center=0.5, **wheel),
                   Element('wheel', (34, 6, 22, 70), index='Instrument Sound Mod Wheel', **wheel),
                   Element('keyboard', (64, 4, 1208, 72), keyWidth=23, lowKey=24, highKey=127, initialLowKey=24, canScroll=False, whiteNoteColour='key',
                           blackNoteColour='panel', keyDownOverlayColour='accent', mouseOverKeyOverlayColour='menu', textLabelColour='panel'),
                   backgroundColour='back')


def window(has_store):
    pages = [module.page() for module in (play, layers, sound, modulators, matrix, effects, arp, browser)]
    return Element('frame', (0, 0, 1280, 760), pages, settings.page(has_store), settings.about(), top_bar(), source_strip(), keyboard(), armed_band(),
                   Element('downloadmanager', (0, 0, 1280, 760), index='Global Check For Update', visible=False), backgroundColour='back')
