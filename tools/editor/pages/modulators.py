"""Modulators: eight LFOs and four envelopes, all in sight at the left, the chosen one at work on the right."""

import controls
from controls import area, awake, bar, box, choice, display, knob, label, line, menu, shown, switch, value_label
from definition import Element

SELECT = 'Global Page Select Modulator'


def entry(number, name):
    y = 8 + 49 * number
    curve = (lfo_curve((92, y + 5, 104, 34), name, 1) if name.startswith('LFO') else
             controls.envelope_curve((92, y + 5, 130, 34), f'Sound {name}', allowClicks=False))
    lamp = Element('led', (200, y + 15, 15, 15), index=f'Sound {name} Output', cornerRadius=8, lineColour='quiet', fillColour='accent') if name.startswith('LFO') else None
    return [choice((8, y, 224, 45), SELECT, number, ''), label((18, y + 4, 70, 20), name, 'name', 'bright', 'left'), curve, lamp]


def lfo_curve(bounds, name, slot, **more):
    name = f'Sound {name}'
    return display('lfodisplay', bounds, shapeIndex=f'{name} Shape {slot}', symmetryIndex=f'{name} Symmetry {slot}', startPhaseIndex=f'{name} Start Phase {slot}',
                   allowClicks=False, **more)


def slot(lfo, n):
    name = f'Sound LFO {lfo}'
    x = 10 + 127 * (n - 1)

    def rate(clocked):
        parameter, value = ('Clock Rate', 1) if clocked else ('Rate', 0)
        return area((0, 130, 121, 130), knob(11, 8, 100, f'{name} {parameter} {n}', 'Rate', 'title'), shown(f'{name} Clock Active', value))

    return area((x, 158, 121, 418), line((0, 0, 121, 418), 'list'), label((2, 6, 20, 22), str(n), 'name', 'bright'), menu((28, 5, 88, 22), f'{name} Shape {n}'),
                lfo_curve((5, 34, 111, 88), f'LFO {lfo}', n, rateIndex=f'{name} Rate {n}', amountIndex=f'{name} Depth {n}', activeIndex=f'{name} Slot Output',
                         activeMinValue=(n - 1) / 8, activeMaxValue=n / 8, phaseIndex=f'{name} Phase', outputIndex=f'{name} Output',
                         insetTopLeft='4,4', insetBottomRight='4,4'),
                rate(False), rate(True), knob(-1, 264, 62, f'{name} Start Phase {n}', 'Phase'), knob(59, 264, 62, f'{name} Symmetry {n}', 'Symmetry', centre=0.5),
                label((8, 344, 105, 20), 'Depth'), bar((8, 368, 105, 28), f'{name} Depth {n}', 0.5),
                awake(f'{name} Slot Count', n - 1, 7) if n > 1 else None)


def lfo(n):
    name = f'Sound LFO {n}'
    has_level = n <= 2
    knobs = ([('Level', 'Level', 98)] if has_level else []) + [('Slot Blend', 'Slot blend', 98), ('Delay', 'Delay', 88), ('Fade', 'Fade', 88), ('Slot Count', 'Slots', 88)]
    slots = [slot(n, i) for i in range(1, 9)]
    return box((240, 8, 1032, 584), f'LFO {n}', slots,
               [knob(14 + 112 * i, 36, size, f'{name} {parameter}', title, centre=0.5 if parameter == 'Fade' else None) for i, (parameter, title, size) in enumerate(knobs)],
               switch((584, 44, 132, 34), f'{name} Clock Active', 'Sync to tempo'), switch((584, 86, 132, 34), f'{name} Mono Active', 'One for all notes'),
               moves(f'LFO {n}', 732, 16), shown(SELECT, n - 1))


def moves(source, x, y):
    """Arms the modulator, and tells what it moves."""
    return [switch((x, y, 172, 28), f'Global Assign {source}', f'Modulate with {source}', textOffColour='mod', buttonOnColour='mod'),
            value_label((x, y + 34, 290, 60), f'Global Assign Status {source}', justification='top left')]


def envelope(n):
    name = f'Sound Env {n}'
    return box((240, 8, 1032, 584), f'Env {n}' + ('  shapes the volume' if n == 4 else ''), menu((920, 5, 100, 24), f'{name} Trigger'),
               controls.envelope_curve((10, 36, 1012, 346), name, zoomIndex=f'{name} Zoom', showMouseOverHandleValueText=True),
               [knob(50 + 130 * i, 404, 98, f'{name} {parameter}', title) for i, (parameter, title) in enumerate((
                   ('All Rates', 'All rates'), ('Decay Rates', 'Decay rates'), ('Release Rates', 'Release rates')))],
               label((500, 398, 96, 24), 'Stages', justification='left'), bar((600, 398, 120, 24), f'{name} Stage Count'),
               label((500, 432, 96, 24), 'Held stage', justification='left'), bar((600, 432, 120, 24), f'{name} Sustain Stage'),
               label((500, 466, 96, 24), 'Zoom', justification='left'), bar((600, 466, 120, 24), f'{name} Zoom', showValueText=False, can_be_moved=False),
               switch((744, 398, 136, 26), f'{name} Sustain Loop Active', 'Loop while held'), label((884, 398, 76, 26), 'from stage'),
               bar((960, 398, 60, 26), f'{name} Sustain Loop Start'),
               [switch((744, 432, 136, 26), f'{name} Release Loop Active', 'Loop after release'), label((884, 432, 76, 26), 'from stage'),
                bar((960, 432, 60, 26), f'{name} Release Loop Start')] if name != controls.VOLUME_ENVELOPE else None,
               line((10, 530, 1012, 1), 'panel'), switch((10, 542, 172, 28), f'Global Assign Env {n}', f'Modulate with Env {n}', textOffColour='mod', buttonOnColour='mod'),
               value_label((192, 542, 820, 28), f'Global Assign Status Env {n}'), shown(SELECT, 7 + n))


def page():
    names = [f'LFO {n}' for n in range(1, 9)] + [f'Env {n}' for n in range(1, 5)]
    return controls.page(3, [entry(i, name) for i, name in enumerate(names)], [lfo(n) for n in range(1, 9)], [envelope(n) for n in range(1, 5)])
