"""What an editor definition is made of.

Every element is checked as it is made, so that a parameter, colour, font or picture that doesn't exist stops the build. Which elements
and attributes there are, the plug-in's builder alone knows: its tests look for those that are of no use.
"""

import re
import sys
from xml.sax.saxutils import quoteattr


class Names:
    """What elements may name. make_editor.py fills it before the pages are made."""
    parameters = {}   # name -> whether it is hidden from users
    choices = {}      # name -> the names of its values
    pictures = set()  # as the plug-in calls them
    colours = {}
    fonts = {}
    images = {}


LOOKS = {'AurikLookAndFeel', 'SamplePlayerLookAndFeel', 'DellowLookAndFeel', 'TarrowLookAndFeel'}
ICONS = {'power', 'stop', 'pause', 'play', 'record', 'fastforward', 'fastrewind', 'loop', 'delete', 'deletecircle', 'refresh', 'add',
         'remove', 'duplicate', 'browse', 'rotary', 'sliders', 'save', 'settings', 'cogshape'}

STATES = [state + on for on in ('', 'On') for state in ('normalImage', 'overImage', 'downImage', 'disabledImage')]
STAGE_PARAMETERS = {'rate', 'level', 'slope'}


class Element:
    def __init__(self, tag, bounds=None, *children, **attributes):
        self.tag = tag
        self.attributes = {}
        self.children = [child for child in flatten(children) if child is not None]

        if bounds is not None:
            self.attributes['bounds'] = ','.join(str(round(number)) for number in bounds)

        for name, value in attributes.items():
            if value is not None:
                self.attributes[name] = str(value).lower() if isinstance(value, bool) else str(value)

        self.check()

    def check(self):
        for name, value in self.attributes.items():
            name = re.sub(r'\d\d$', '', name)

            if re.search('Colour(On|Overlay|Normal|Clicked|Hovered|Disabled)?$', name):
                self.expect(name, value, Names.colours)
            elif name == 'font':
                self.expect(name, value, Names.fonts)
            elif name == 'look':
                self.expect(name, value, LOOKS)
            elif name == 'shape':
                self.expect(name, value, Names.pictures)
            elif name in STATES:
                self.expect(name, value, Names.images if self.tag == 'imageslider' else ICONS | Names.pictures)
            elif name in STAGE_PARAMETERS | {'index2', 'index3'} or name.lower().endswith('index') and name != 'autoIndex':
                self.expect(name, value, Names.parameters)

    def expect(self, name, value, known):
        if value not in known:
            fail(self, f'{name} names "{value}", which does not exist')

    def write(self, lines, depth):
        indent = '  ' * depth
        text = indent + '<' + self.tag + ''.join(f' {name}={quoteattr(value)}' for name, value in self.attributes.items())

        if not self.children:
            lines.append(text + '/>')
            return

        lines.append(text + '>')

        for child in self.children:
            child.write(lines, depth + 1)

        lines.append(f'{indent}</{self.tag}>')


def flatten(items):
    for item in items:
        if isinstance(item, (list, tuple)):
            yield from flatten(item)
        else:
            yield item


def fail(element, text):
    sys.exit(f'editor definition: <{element.tag}> at {element.attributes.get("bounds", "?")}: {text}')


def write_definition(path, default_typeface, root):
    lines = ['<?xml version="1.0" encoding="UTF-8"?>', '<juce-ui>', '  <colours>']
    lines += [f'    <colour name="{name}" argb="{argb}"/>' for name, argb in Names.colours.items()]
    lines += ['  </colours>', f'  <fonts defaultTypeface="{default_typeface}">']
    lines += [f'    <font name="{name}" typeface="{face}" style="{style}" size="{size}"/>' for name, (face, style, size) in Names.fonts.items()]
    lines += ['  </fonts>', '  <images>']
    lines += [f'    <image name="{name}" file="{file}"/>' for name, file in Names.images.items()]
    lines += ['  </images>', '  <frames>']
    root.write(lines, 2)
    lines += ['  </frames>', '</juce-ui>', '']

    with open(path, 'w', encoding='utf-8') as file:
        file.write('\n'.join(lines))
