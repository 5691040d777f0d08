"""The building blocks of the window: a knob with its name, a bar, a switch, a menu, a box.

A knob or bar of the selected layer brings two companions with it: a dot that shows that something moves the control and lists what,
and a teal twin that appears while a source of modulation is armed. The twins of a box lie in one component above everything else.
"""

from definition import Element, Names, flatten


class Twin(Element):
    """Waits among the controls of a box to be moved above them."""


def label(bounds, text, font='value', colour='text', justification='centred', **more):
    return Element('label', bounds, text=text, font=font, textColour=colour, justification=justification, allowClicks=False, **more)


def value_label(bounds, parameter, font='value', colour='bright', justification='left', **more):
    """Shows the text of a parameter."""
    return Element('label', bounds, index=parameter, font=font, textColour=colour, justification=justification, allowClicks=False, **more)


def text_field(bounds, parameter, font='value', **more):
    """A text that the user may type anew."""
    return Element('label', bounds, index=parameter, edit='single', font=font, justification='left', textColour='bright', backgroundColour='panel',
                   textWhenEditingColour='bright', backgroundWhenEditingColour='button', **more)


def find_companion(table, parameter):
    name = parameter.replace('Sound ', f'Sound {table} ', 1)
    return name if parameter.startswith('Sound ') and not Names.parameters.get(name, True) else None


def companions(parameter, dot, twin, **twin_options):
    source, dest = find_companion('Source', parameter), find_companion('Dest', parameter)

    if dest is None:
        return []

    return [Twin('parameterslider', twin, index=dest, center=0.5, showValueText=False, rotarySliderFillColour='mod', rotarySliderOutlineColour='modDark',
                 trackColour='modDark', backgroundColour='modDark', thumbColour='mod', neutralThumbColour='modDark', **twin_options),
            Element('soundsource', dot, index=source, menu=True, command=True, normalImage='record', normalImageFillColour='mod', disabledImage='record',
                    disabledImageFillColour='none', backgroundColour='none', backgroundOnColour='none', indent=0)]


def knob(x, y, size, parameter, name, font='value', centre=None, can_be_moved=True, **more):
    """A square cell of this size. The knob takes three quarters of it, its name stands below."""
    ring = size * 3 / 4
    left = x + (size - ring) / 2
    moved = companions(parameter, (left + ring - 5, y - 3, 8, 8), (x + 2, y - (size - ring) / 2 + 2, size - 4, size - 4),
                       style='rotaryVerticalDrag') if can_be_moved else []
    return [Element('parameterslider', (left, y, ring, ring), index=parameter, style='rotaryVerticalDrag', font=font, center=centre,
                    rotarySliderFillColour='accent', rotarySliderOutlineColour='track', textColour='text', **more),
            label((x - 10, y + ring - 1, size + 20, 18), name, 'name' if size > 90 else 'value', 'bright' if size > 90 else 'text') if name else None, moved]


BAR = dict(style='linearBar', font='value', trackColour='panel', rotarySliderFillColour='fill', textBoxOutlineColour='none', textColour='bright', showPopup=False)


def bar(bounds, parameter, centre=None, can_be_moved=True, **more):
    """A value as a bar under its text."""
    x, y, width, height = bounds
    moved = companions(parameter, (x + width - 9, y + 2, 7, 7), (x, y + height - 6, width, 6), style='linearBar') if can_be_moved else []
    return [Element('parameterslider', bounds, index=parameter, center=centre, **{**BAR, **more}), moved]


BUTTON = dict(buttonOffColour='button', buttonOnColour='accent', textOffColour='text', textOnColour='black')


def meter(bounds, parameter, **more):
    return Element('vumeter', bounds, index=parameter, style='linearBar' if bounds[2] > bounds[3] else 'linearBarVertical', leak=0.02, trackColour='panel',
                   textBoxOutlineColour='none', gradient='0.0, green, 0.9, yellow, 0.975, red, 1.0, red', **more)


def switch(bounds, parameter, text, **more):
    return Element('textbutton', bounds, index=parameter, text=text, **{**BUTTON, **more})


def opener(bounds, location, text):
    """Shows a folder of the library in the desktop's file manager."""
    return Element('textbutton', bounds, text=text, file=f'[{location}]', toggle=False, **BUTTON)


def command(bounds, parameter, text, **more):
    """Does something at every click."""
    return switch(bounds, parameter, text, toggle=False, **more)


def menu(bounds, parameter, **more):
    return Element('textbutton', bounds, index=parameter, menu=True, buttonOffColour='button', buttonOnColour='fill', textOffColour='bright', textOnColour='bright',
                   buttonOffOutlineColour='menu', buttonOnOutlineColour='accent', **more)


def choice(bounds, parameter, value, text, **more):
    """One of several buttons, each of which gives the parameter its own value."""
    return switch(bounds, parameter, text, group=True, onValue=value, **more)


def power(x, y, parameter, **more):
    return Element('drawablebutton', (x, y, 18, 18), index=parameter, normalImage='power', normalImageStrokeColour='quiet', normalImageOn='power',
                   normalImageOnStrokeColour='accent', imageStrokeWidth=2.2, indent=0, backgroundColour='none', backgroundOnColour='none', **more)


def icon_button(bounds, parameter, icon, colour='text', **more):
    return Element('drawablebutton', bounds, index=parameter, normalImage=icon, normalImageFillColour=colour, overImage=icon, overImageFillColour='bright',
                   style='ImageOnButtonBackground', **more)


def shown(parameter, value, highest=None, **more):
    """Shows the element in which it lies while the parameter has this value, or one up to the highest."""
    return Element('visibler', (0, 0, 0, 0), index=parameter, **limits(value, highest), **more)


def arp_switch(bounds, name):
    """Of the whole instrument. It has nothing to switch while it is off in all layers."""
    text, any_layer = {'Active': ('Arp', 'Active'), 'Latch': ('Latch', 'Latched')}[name]
    return area(bounds, switch((0, 0, *bounds[2:]), f'Instrument Sound Arp {name}', text, font='title'), awake(f'Instrument Any Arp {any_layer}'))


def awake(parameter, value=1, highest=None, **more):
    """Lets the element in which it lies work while the parameter has this value, or one up to the highest."""
    return Element('enabler', (0, 0, 0, 0), index=parameter, **limits(value, highest), **more)


def limits(value, highest):
    return dict(onValue=value) if highest is None else dict(onMinValue=value, onMaxValue=highest)


def area(bounds, *children):
    """Holds others together, to show, wake or move them at once. Between them, the mouse reaches what lies below."""
    return Element('component', bounds, children, allowClicks=False, allowClicksOnChildren=True)


def take_twins(elements):
    """Takes the twins out of these elements, with a copy of the areas in which they lie, so that they come and go with their knobs."""
    taken = [element for element in elements if isinstance(element, Twin)]
    elements[:] = [element for element in elements if not isinstance(element, Twin)]

    for element in elements:
        if element.tag == 'component' and (inner := take_twins(element.children)):
            conditions = [child for child in element.children if child.tag == 'visibler']
            copy = Element('component', None, inner, conditions, allowClicks=False, allowClicksOnChildren=True)
            copy.attributes['bounds'] = element.attributes['bounds']
            taken.append(copy)

    return taken


def with_twins(width, height, children):
    """These elements, and above them the teal twins of all knobs among them."""
    children = [child for child in flatten(children) if child is not None]
    twins = take_twins(children)
    return [children, Element('component', (0, 0, width, height), twins, shown('Global Assign Active', 1), visible=False, allowClicks=False,
                              allowClicksOnChildren=True) if twins else None]


def box(bounds, title, *children, **more):
    return Element('group', bounds, with_twins(bounds[2], bounds[3], children), text=title, font='name', textColour='bright', outlineColour='edge', roundRadius=6,
                   justification='top left', **more)


def line(bounds, colour='accent'):
    return Element('frame', bounds, backgroundColour=colour, allowClicks=False)


# Round handles at the corners of a curve, small diamonds where it bends
HANDLES = dict(handleSize00='15,15', handleRadius00=7.5, slopeHandleSize00='9,9', slopeHandleRadius00=0, slopeHandleAngle00=0.7854, slopeHandleLineWidth00=1)


def display(tag, bounds, **more):
    """A curve on its dark ground, over a pale grid. What moves along it is white."""
    if tag in ('lfodisplay', 'xypath'):
        more.update(handleSize='8,8', handleLineColour='white', handleStartColour='white', handleEndColour='white')

    return [line(bounds, 'list'), Element(tag, bounds, tintColour='accent', **{'guideColour': 'grid', **more})]


# It ends with the note, and has no loop after its release.
VOLUME_ENVELOPE = 'Sound Env 4'


def envelope_curve(bounds, name, **more):
    """All stages of one of the selected layer's envelopes."""
    if name != VOLUME_ENVELOPE:
        more.update(releaseLoopActiveIndex=f'{name} Release Loop Active', releaseLoopStartIndex=f'{name} Release Loop Start')

    return display('envelope', bounds, stageCount=32, autoIndex=True, rate00=f'{name} Rate 00', level00=f'{name} Level 00', slope00=f'{name} Slope 00',
                   stageCountVariable=True, minStageCount=2, lastStageLevelIsAlwaysZero=True, stageCountIndex=f'{name} Stage Count',
                   sustainIndex=f'{name} Sustain Stage', sustainLoopActiveIndex=f'{name} Sustain Loop Active', sustainLoopStartIndex=f'{name} Sustain Loop Start',
                   sustainLoopLineColour='mod', sustainLoopStartColour='modDark', sustainLoopEndColour='modDark', lineWidth=2, **HANDLES, **more)


def arrow(x, y, size=8, colour='accent', condition=None):
    """Points to the right; x is its left edge, y its middle. Dim while the condition doesn't hold."""
    return Element('drawablebutton', (x, y - size / 2, size, size), condition, normalImage='play', normalImageFillColour=colour, indent=0, backgroundColour='none',
                   allowClicks=False)


def page(number, *children, height=600):
    return Element('component', (0, 48, 1280, height), with_twins(1280, height, children), shown('Global Page Select Design', number))
