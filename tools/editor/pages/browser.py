"""The browser: every instrument of the library, and what the loaded one says of itself."""

import controls
from controls import area, bar, box, choice, command, label, opener, shown, text_field
from definition import Element

from pages.play import macro


def now_loaded():
    def field(x, y, width, title, name, height=28):
        return [label((x, y, width, 20), title, justification='left'), text_field((x, y + 20, width, height), f'Instrument {name}', 'name')]

    return box((704, 8, 568, 268), 'Now loaded', field(12, 26, 352, 'Name', 'Name'), field(376, 26, 180, 'Author', 'Author'),
               field(12, 78, 172, 'Category', 'Category'), field(196, 78, 168, 'Style', 'Style'), field(376, 78, 180, 'Character', 'Character'),
               label((12, 130, 352, 20), 'Comment', justification='left'),
               Element('texteditor', (12, 150, 544, 66), index='Instrument Comment', editable=True, multiLine=True, consumeReturn=True, font='name', textColour='bright',
                       backgroundColour='panel', outlineColour='none'),
               label((12, 228, 50, 28), 'Rating', justification='left'), bar((64, 228, 300, 28), 'Instrument Rating', can_be_moved=False))


def keep_it():
    return box((704, 284, 568, 124), 'Keep it', command((12, 30, 266, 44), 'Global Save Instrument', 'Save instrument', font='title', buttonOffColour='accent', textOffColour='black'),
               command((290, 30, 266, 44), 'Global Save Sound', 'Save this layer alone', font='name'),
               command((12, 82, 266, 30), 'Global Refresh Public Instrument Browser', 'Look for new files'),
               opener((290, 82, 266, 30), 'private instruments', 'Open my folder'))


def library():
    """All instruments, in columns that narrow each other or in a table with their tags."""
    view = 'Global Page Select Browser'
    bounds = (0, 36, 688, 580)
    return area((8, 8, 688, 616), choice((0, 0, 98, 28), view, 0, 'Columns'), choice((100, 0, 98, 28), view, 1, 'Table'),
                area(bounds, Element('presetbrowser', (0, 0, *bounds[2:])), shown(view, 0)), area(bounds, Element('presettable', (0, 0, *bounds[2:])), shown(view, 1)))


def page():
    return controls.page(7, library(), now_loaded(), keep_it(),
                         box((704, 416, 568, 208), 'Try it', [macro(1 + i, 8 + 138 * i, 26, 138, 'large', 'name') for i in range(4)],
                             label((12, 180, 544, 20), 'Double-click a sound to load it, and shape it here.')), height=632)
