"""What an editor definition is made of. Every element is checked as it is made, so that a name that leads nowhere stops the build."""

import fnmatch
import re
import sys
from xml.sax.saxutils import quoteattr


class Names:
    """What elements may name. make_editor.py fills it before the pages are made."""
    parameters = {}   # name -> (table, steps, default, kind)
    choices = {}      # name -> the names of its values
    pictures = set()  # as the plug-in calls them
    colours = {}
    fonts = {}
    images = {}
    used = set()      # parameters that some element shows or moves


LOOKS = {'AurikLookAndFeel', 'SamplePlayerLookAndFeel', 'DellowLookAndFeel', 'TarrowLookAndFeel'}
ICONS = {'power', 'stop', 'pause', 'play', 'record', 'fastforward', 'fastrewind', 'loop', 'delete', 'deletecircle', 'refresh', 'add',
         'remove', 'duplicate', 'browse', 'rotary', 'sliders', 'save', 'settings', 'cogshape'}


def words(text):
    return set(text.split())


def numbered(names, count):
    """Attributes of stages end with their number."""
    return {f'{name}{i:02}' for name in names for i in range(count)}


COMMON = words('id index part name visible bounds look opaque clickToFront wantKeyFocus enabled alpha allowClicks allowClicksOnChildren')

BUTTON = words('text onText font triggerOnMouseDown connectedEdges group onValue menu file fileLinux url command toggle outlineWidth '
               'buttonOffOutlineColour buttonOnOutlineColour')

STATES = [state + on for on in ('', 'On') for state in ('normalImage', 'overImage', 'downImage', 'disabledImage')]
DRAWABLE = BUTTON | set(STATES) | {s + c for s in STATES for c in ('FillColour', 'StrokeColour')} | words(
    'imageStrokeWidth style indent textColour textColourOn backgroundColour backgroundOnColour')

SLIDER = words('style startAngle endAngle stopAtEnd thumbRadius center textBoxSize textBox textBoxEdit resetOnDoubleClick index2 index3 snapToMouse '
               'sensitivity showPopup numSteps minValue maxValue font backgroundColour thumbColour trackColour rotarySliderFillColour '
               'rotarySliderOutlineColour textBoxTextColour textBoxBackgroundColour textBoxHighlightColour textBoxOutlineColour textColour')
KNOB = SLIDER | words('neutralThumbColour showValueText spring variableDragMode')
SWITCH = words('onMinValue onMaxValue onValue normal')
GROUP = words('text justification roundRadius accentColour font outlineColour textColour')
CURVE = words('lineWidth insetTopLeft insetBottomRight yMin yMax yCenter font handleSize handleRadius handleAngle tintColour lineColour startColour '
              'endColour guideColour handleLineColour handleStartColour handleEndColour')
HANDLE = [part + end for part in ('handle', 'slopeHandle') for end in
          ['Size', 'Radius', 'Angle', 'LineWidth', 'Text'] + [colour + state for colour in ('LineColour', 'StartColour', 'EndColour')
                                                              for state in ('Normal', 'Clicked', 'Hovered', 'Disabled')]]
GRABBED = CURVE | words('showHandleValueText showMouseOverHandleValueText handleTextColour valueTextColour')
STAGE_PARAMETERS = words('rate level slope')
FILTER = words('xIndex yIndex sIndex typeIndex xDefault yDefault sDefault typeDefault')
WAVE = CURVE | words('syncPitchIndex startPhaseIndex')

ATTRIBUTES = {
    'component': set(),
    'frame': {'backgroundColour'},
    'scrollview': words('showVerticalScrollbar showHorizontalScrollbar allowVerticalScrollingWithoutScrollbar '
                        'allowHorizontalScrollingWithoutScrollbar scrollbarWidth'),
    'rows': {'selectionIndex'},
    'group': GROUP,
    'label': words('text justification edit font backgroundColour textColour outlineColour backgroundWhenEditingColour textWhenEditingColour '
                   'outlineWhenEditingColour'),
    'texteditor': words('text font editable multiLine wordWrap consumeReturn consumeTab backgroundColour textColour outlineColour highlightColour '
                        'highlightedTextColour focusedOutlineColour shadowColour'),
    'slider': SLIDER,
    'parameterslider': KNOB,
    'labelslider': KNOB | {'inset'},
    'wheel': KNOB | words('inset cornerRadius indicatorProportion wheelProportion tickSpacing tickProportion'),
    'imageslider': KNOB | {'hitTestAlphaThreshold'} | {s + e for s in STATES[:3] for e in ('', 'Opacity', 'ColourOverlay')},
    'vumeter': KNOB | words('gradient leak'),
    'led': words('lineWidth cornerRadius interval lineColour fillColour'),
    'textbutton': BUTTON | words('buttonOffColour buttonOnColour textOffColour textOnColour'),
    'drawablebutton': DRAWABLE,
    'soundsource': DRAWABLE,
    'drawable': {'shape'},
    'keyboard': words('orientation fixVelocity mouseVelocity outChannel inChannelMask keyWidth lowKey highKey initialLowKey canScroll whiteNoteColour '
                      'blackNoteColour keySeparatorLineColour mouseOverKeyOverlayColour keyDownOverlayColour textLabelColour '
                      'upDownButtonBackgroundColour upDownButtonArrowColour shadowColour'),
    'filetree': words('library itemHeight indentSize backgroundColour linesColour dragAndDropIndicatorColour selectedItemBackgroundColour '
                      'highlightColour textColour'),
    'filedrop': GROUP | words('library fileTypes'),
    'visibler': SWITCH,
    'enabler': SWITCH,
    'xypad': words('xIndex yIndex'),
    'xyring': words('xIndex yIndex animationIndex'),
    'presettable': set(),
    'presetbrowser': set(),
    'downloadmanager': set(),
    'envelope': GRABBED | words('stageCount autoIndex minStageCount stageCountVariable stageCountEditable stageCountIndex sustainLoopActiveIndex '
                                'sustainLoopStartIndex sustainIndex releaseLoopActiveIndex releaseLoopStartIndex zoomIndex showHandleNumber '
                                'lastStageLevelIsAlwaysZero') | {loop + colour for loop in ('sustainLoop', 'releaseLoop')
                                                                 for colour in ('LineColour', 'StartColour', 'EndColour')}
                        | numbered(set(HANDLE) | STAGE_PARAMETERS | words('rateDefault levelDefault slopeDefault') |
                                   {way + end for way in ('horizontal', 'vertical') for end in ('Behaviour', 'Offset', 'Bounds', 'Guide')}, 32),
    'compressor': CURVE | words('thresholdIndex ratioIndex gainIndex makeUpGainIndex softKneeIndex'),
    'xypath': CURVE | words('activeIndex recordIndex cycleActiveIndex cycleEndIndex positionIndex xIndex yIndex'),
    'oscilloscope': CURVE | words('sampleIndex bufferIndex zoomIndex yScaleIndex yCenterIndex triggerIndex triggerOffsetIndex zoom trigger continuous '
                                  'interpolate'),
    'graph': CURVE | words('showXAxis showYAxis axisJustification markerJustification') | {
        f'{ticks}{axis}{end}' for ticks in ('marker', 'subDiv') for axis in 'XY' for end in ('Count', 'Shape', 'Size', 'Offset')},
    'fennikfilter': GRABBED | numbered(FILTER, 1),
    'fennikeq': GRABBED | {'stageCount'} | numbered(FILTER | set(HANDLE) | words('lineColourNormal startColourNormal endColourNormal'), 4),
    'sinedisplay': WAVE | words('symmetryIndex slopeIndex saturationIndex'),
    'triangledisplay': WAVE,
    'pulsedisplay': WAVE | {'pulsewidthIndex'},
    'sawdowndisplay': WAVE,
    'lfodisplay': CURVE | words('shapeIndex rateIndex symmetryIndex amountIndex saturationIndex startPhaseIndex activeIndex activeMinValue '
                                'activeMaxValue phaseIndex outputIndex'),
}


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
        if self.tag not in ATTRIBUTES:
            fail(self, 'there is no such element')

        for name, value in self.attributes.items():
            if name not in COMMON and name not in ATTRIBUTES[self.tag]:
                fail(self, f'it has no attribute {name}')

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
                Names.used.add(value)

        if 'autoIndex' in self.attributes:  # the parameters of the first stage stand for those of all
            first = [self.attributes.get(name + '00', '') for name in STAGE_PARAMETERS]
            Names.used |= {f'{name[:-2]}{i:02}' for name in first for i in range(int(self.attributes['stageCount']))}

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


def unreached(exceptions):
    """The parameters that a user could set but no element shows. Exceptions are patterns with their reasons."""
    return [name for name, (_, _, _, kind) in Names.parameters.items()
            if kind not in ('output', 'hidden') and name not in Names.used and not any(fnmatch.fnmatchcase(name, e) for e in exceptions)]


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
