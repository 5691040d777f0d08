"""What is always in sight, and the pages."""

from controls import choice, label, menu
from definition import Element

from pages import play

PAGES = ['Play', 'Layers', 'Sound', 'Modulators', 'Matrix', 'Effects', 'Arp & Seq']


def top_bar():
    x, buttons = 396, []

    for number, name in enumerate(PAGES):
        width = 44 + 6 * len(name)
        buttons.append(choice((x, 8, width, 32), 'Global Page Select Design', number, name))
        x += width + 2

    return Element('frame', (0, 0, 1280, 48),
                   Element('drawable', (8, 8, 24, 32), shape='FennikLogo_svg', allowClicks=False),
                   label((36, 8, 60, 32), 'Fennik', 'title', 'bright'),
                   buttons,
                   menu((938, 10, 132, 28), 'Instrument Sound Select'),
                   backgroundColour='bar')


def keyboard():
    wheel = dict(style='linearBarVertical', tickSpacing=0.05, thumbColour='accent', backgroundColour='button')
    return Element('frame', (0, 680, 1280, 80),
                   Element('wheel', (8, 6, 22, 70), index='Instrument Sound Pitch Bend', spring=True, center=0.5, **wheel),
                   Element('wheel', (34, 6, 22, 70), index='Instrument Sound Mod Wheel', **wheel),
                   Element('keyboard', (64, 4, 1208, 72), keyWidth=23, lowKey=12, highKey=108, initialLowKey=12, canScroll=False, whiteNoteColour='key',
                           blackNoteColour='bar', keyDownOverlayColour='accent', mouseOverKeyOverlayColour='menu', textLabelColour='panel'),
                   backgroundColour='back')


def window():
    return Element('frame', (0, 0, 1280, 760), play.page(), top_bar(), keyboard(), backgroundColour='back')
