"""The building blocks of the window: a knob with its name, a switch, a menu, a box."""

from definition import Element, Names


def label(bounds, text, font='value', colour='text', justification='centred', **more):
    return Element('label', bounds, text=text, font=font, textColour=colour, justification=justification, allowClicks=False, **more)


def knob(x, y, size, parameter, name, font='value', part=None, **more):
    """A square cell of this size with the name below. The knob takes three quarters of it."""
    ring = size * 3 / 4
    return [Element('parameterslider', (x + (size - ring) / 2, y, ring, ring), style='rotaryVerticalDrag', index=parameter, part=part, font=font,
                    thumbColour='white', rotarySliderFillColour='accent', rotarySliderOutlineColour='track', textColour='text', **more),
            label((x - 6, y + ring, size + 12, size - ring), name, font)]


def switch(bounds, parameter, text, part=None, **more):
    return Element('textbutton', bounds, index=parameter, part=part, text=text, buttonOffColour='button', buttonOnColour='accent', textOffColour='text',
                   textOnColour='black', **more)


def menu(bounds, parameter, part=None, **more):
    return Element('textbutton', bounds, index=parameter, part=part, menu=True, buttonOffColour='button', buttonOnColour='fill', textOffColour='bright',
                   textOnColour='bright', buttonOffOutlineColour='menu', buttonOnOutlineColour='accent', **more)


def choice(bounds, parameter, value, text, **more):
    """One of several buttons, each of which gives the parameter its own value."""
    return switch(bounds, parameter, text, group=True, onValue=value, **more)


def power(x, y, parameter, part=None):
    colours = dict(normalImageStrokeColour='quiet', normalImageOnStrokeColour='accent')
    return Element('drawablebutton', (x, y, 18, 18), index=parameter, part=part, normalImage='power', normalImageOn='power', imageStrokeWidth=2.2, indent=0,
                   backgroundColour='none', backgroundOnColour='none', **colours)


def box(bounds, title, *children, **more):
    return Element('group', bounds, children, text=title, font='name', textColour='bright', outlineColour='edge', roundRadius=6, justification='top left', **more)


def shown(parameter, value, highest=None):
    """Shows the element in which it lies while the parameter has this value, or one up to the highest."""
    if highest is None:
        return Element('visibler', (0, 0, 0, 0), index=parameter, onValue=value)

    return Element('visibler', (0, 0, 0, 0), index=parameter, onMinValue=value, onMaxValue=highest)


def awake(parameter, value=1, highest=None):
    """Lets the element in which it lies work while the parameter has this value, or one up to the highest."""
    if highest is None:
        return Element('enabler', (0, 0, 0, 0), index=parameter, onValue=value)

    return Element('enabler', (0, 0, 0, 0), index=parameter, onMinValue=value, onMaxValue=highest)


def page(number, *children, height=600):
    return Element('component', (0, 48, 1280, height), children, shown('Global Page Select Design', number))
