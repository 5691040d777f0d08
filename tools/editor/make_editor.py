#!/usr/bin/env python3
"""make_editor.py <parameters> <pictures> <FennikEditor.xml> <address of the store>

Makes the definition of the instrument's window: `definition.py` knows what elements there are, `controls.py` the building blocks,
and each page has a file in `pages`. The parameters come from list_parameters, the pictures are a folder. Without a store, nothing
offers sounds to download.
"""

import os
import re
import sys

from definition import Names, write_definition

STYLE = {
    'colours': {
        'back': 'ff0f0f11', 'bar': 'ff19191b', 'list': 'ff151518', 'panel': 'ff222222', 'edge': '9ea9a9ab',
        'text': 'ffa9a9ab', 'bright': 'ffe8e8ea', 'quiet': 'ff6f6f74', 'accent': 'fff39c12', 'fill': 'ff7d5415',
        'mod': 'ff1abc9c', 'modDark': 'ff124a3f', 'alert': 'ffc0392b', 'none': '00000000', 'menu': '52ffffff',
        'green': 'ff2ecc71', 'yellow': 'fff1c40f', 'red': 'ffe74c3c', 'white': 'ffffffff', 'black': 'ff000000',
        'button': 'ff2a2a2c', 'track': 'ff4c4c4c', 'key': 'ffcbcbcb', 'grid': '1affffff', 'start': '99ffffff',
    },
    'fonts': {name: ('Open Sans', 'Semibold', size) for name, size in
              {'value': 13, 'name': 15, 'title': 18, 'large': 22, 'figure': 34, 'logo': 60}.items()},
}


def read_parameters(path):
    with open(path, encoding='utf-8') as file:
        for line in file:
            name, kind, choices = line.rstrip('\n').split('\t')
            Names.parameters[name] = kind == 'hidden'
            Names.choices[name] = choices.split('|')


def main():
    parameters, pictures, output, store = sys.argv[1:]
    read_parameters(parameters)
    Names.pictures = {re.sub(r'\W', '_', name) for name in os.listdir(pictures)}
    Names.colours, Names.fonts = STYLE['colours'], STYLE['fonts']
    Names.images = {'algorithms': 'Algorithms.png'}

    from pages.window import window  # elements are checked against the names above
    write_definition(output, 'Open Sans', window(has_store=store != ''))


if __name__ == '__main__':
    main()
