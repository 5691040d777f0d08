"""Sound: the oscillators above, the signal's way through mix, filters, drive and equaliser below."""

import controls
from controls import area, arrow, awake, bar, box, command, display, knob, label, line, menu, opener, power, shown, switch, value_label
from definition import Element

SAMPLE, SINE, TRIANGLE, PULSE, SAW, NOISE = range(6)


def oscillator(n):
    osc = f'Sound Osc {n}'

    def row(y, *knobs):
        return [knob(4 + 60 * i, y, 62, f'{osc} {parameter}', name, **dict(centre=centre) if centre is not None else {})
                for i, (parameter, name, centre) in enumerate(knobs) if parameter]

    pitch = row(152, ('Level', 'Level', None), ('Octave', 'Octave', 0.5), ('Semitone', 'Semitone', 0.5), ('Detune', 'Detune', 0.5), ('Pitch', 'Pitch', None))
    phase_and_sync = [('Start Phase', 'Phase', None), ('Sync Frequency', 'Sync', None)]
    def wave(kind, **more):
        return display(kind, (8, 34, 294, 100), syncPitchIndex=f'{osc} Sync Frequency', startPhaseIndex=f'{osc} Start Phase',
                       guideColour='start', **more)

    own = {
        SINE: [wave('sinedisplay', symmetryIndex=f'{osc} Asymmetry', slopeIndex=f'{osc} Shape', saturationIndex=f'{osc} Saturation'), row(228, ('Shape', 'Shape', 0.5), ('Asymmetry', 'Asymmetry', None), ('Start Phase', 'Phase', None), ('Saturation', 'Saturation', 0.5),
                  ('Sync Frequency', 'Sync', None))],
        TRIANGLE: [wave('triangledisplay'), row(228, *phase_and_sync)],
        PULSE: [wave('pulsedisplay', pulsewidthIndex=f'{osc} Asymmetry'), row(228, ('Asymmetry', 'Width', None), *phase_and_sync)],
        SAW: [wave('sawdowndisplay'), row(228, *phase_and_sync)],
    }

    sample = [Element('filedrop', (8, 34, 294, 100), value_label((12, 4, 270, 30), f'{osc} Current Sample Name', 'title'),
                      menu((12, 37, 272, 22), f'{osc} Sample Set'),
                      label((12, 66, 140, 26), 'Drop a sample here, or', justification='left'),
                      switch((164, 66, 66, 26), f'{osc} Sample List', 'Browse'), command((236, 66, 48, 26), f'{osc} Sample Clear', 'Clear'),
                      index=f'{osc} Sample Path', library='[private samples]', outlineColour='edge', roundRadius=6),
              row(228, ('Sample Start', 'Start', None), ('Sample Key Shift', 'Key shift', 0.5), ('Sample Vel Shift', 'Vel shift', 0.5)),
              switch((196, 236, 104, 24), f'{osc} Sample Legato', 'Keep on legato')]

    def face(kind, *children, highest=None):
        return area((0, 0, 310, 296), children, shown(f'{osc} Type', kind, highest))

    return box((8 + 318 * (n - 1), 8, 310, 296), '', power(8, 6, f'{osc} Active'), label((34, 4, 90, 22), f'Osc {n}', 'name', 'bright', 'left'),
               menu((190, 5, 112, 22), f'{osc} Type'),
               area((0, 0, 310, 296), pitch, face(SAMPLE, sample), [face(kind, knobs) for kind, knobs in own.items()],
                    face(NOISE, line((8, 84, 294, 1), 'quiet'), highest=NOISE + 1), awake(f'{osc} Active')))


def mix():
    return box((8, 312, 192, 280), 'Mix', line((8, 34, 176, 100), 'list'),
               Element('imageslider', (8, 38, 176, 92), index='Sound FM Algorithm', style='rotaryHorizontalVerticalDrag', variableDragMode=False, normalImage='algorithms', overImage='algorithms', downImage='algorithms'),
               label((8, 138, 176, 18), 'Drag to change who modulates whom', colour='quiet'), knob(46, 168, 100, 'Sound Ring Mod', 'Ring mod', 'title'))


def filter_box(n, x):
    name = f'Sound Filter {n}'
    return box((x, 312, 208, 280), '', power(8, 6, f'{name} Active'), label((34, 4, 70, 22), f'Filter {n}', 'name', 'bright', 'left'),
               menu((118, 5, 82, 22), f'{name} Type'),
               area((0, 0, 208, 280), display('fennikfilter', (8, 34, 192, 94), xIndex00=f'{name} Cutoff', sIndex00=f'{name} Resonance', typeIndex00=f'{name} Type'),
               knob(12, 152, 106, f'{name} Cutoff', 'Cutoff', 'title'),
               area((124, 130, 80, 76), knob(8, 12, 62, f'{name} Resonance', 'Resonance'), shown(f'{name} Type', 2, 11)),
               area((124, 206, 80, 72), knob(8, 8, 62, f'{name} FM', 'FM'), shown(f'{name} Type', 2, 9)), awake(f'{name} Active')))


def drive():
    return box((424, 312, 176, 280), '', power(8, 6, 'Sound Drive Active'), label((34, 4, 50, 22), 'Drive', 'name', 'bright', 'left'),
               menu((84, 5, 84, 22), 'Sound Drive Type'), area((0, 0, 176, 280), knob(20, 50, 136, 'Sound Drive Overdrive', 'Overdrive', 'large'), knob(20, 200, 62, 'Sound Drive Tone', 'Tone'),
                    knob(94, 200, 62, 'Sound Drive Emphasis', 'Emphasis'), awake('Sound Drive Active')))


def equaliser():
    bands = ['Low', 'Mid 1', 'Mid 2', 'High']
    columns = []

    for i, band in enumerate(bands):
        x = 44 + 58 * i
        columns += [menu((x, 156, 55, 22), f'Sound EQ {band} Type') if band in ('Low', 'High') else label((x, 156, 55, 22), band),
                    bar((x, 184, 55, 26), f'Sound EQ {band} Frequency'), bar((x, 214, 55, 26), f'Sound EQ {band} Gain', 0.5),
                    bar((x, 244, 55, 26), f'Sound EQ {band} Quality')]

    bound = {}
    for i, band in enumerate(bands):
        bound |= {f'xIndex{i:02}': f'Sound EQ {band} Frequency', f'yIndex{i:02}': f'Sound EQ {band} Gain', f'sIndex{i:02}': f'Sound EQ {band} Quality'}

        bound[f'handleText{i:02}'] = i + 1

    # The bars below show the quality better than handles would.
    curve = display('fennikeq', (8, 34, 264, 114), stageCount=4, typeIndex00='Sound EQ Low Type', typeIndex03='Sound EQ High Type', **bound,
                    **controls.HANDLES | {'slopeHandleSize00': '0,0'})
    return box((824, 312, 280, 280), '', power(8, 6, 'Sound EQ Active'), label((34, 4, 90, 22), 'Equaliser', 'name', 'bright', 'left'),
               area((0, 0, 280, 280), curve, columns, [label((2, 184 + 30 * i, 42, 26), text) for i, text in enumerate(('Freq', 'Gain', 'Quality'))], awake('Sound EQ Active')))


def out():
    return box((1112, 312, 160, 280), 'Out', knob(10, 30, 140, 'Sound Volume', 'Volume', 'large'), knob(8, 188, 74, 'Sound Pan', 'Pan', centre=0.5),
               switch((88, 196, 62, 28), 'Sound Mute', 'Mute'), switch((88, 230, 62, 28), 'Sound Solo', 'Solo'))


def way():
    """From the oscillators into the mix, and on to the right."""
    return [line((104, 307, 1014, 2)), [line((162 + 318 * i, 302, 2, 6)) for i in range(4)], line((104, 307, 2, 6)),
            [arrow(x, 328) for x in (200, 416, 600, 816, 1104)]]


def sample_drawer(n):
    """Covers the lower row while the user looks for a sample."""
    def library(x, title, kind):
        return [label((x, 34, 160, 22), title, 'name', 'bright', 'left'),
                opener((x + 330, 33, 92, 22), f'{kind.lower()} samples', 'Open folder'),
                command((x + 426, 33, 92, 22), f'Global Select {kind} Samples', 'Choose folder'),
                command((x + 522, 33, 92, 22), f'Global Refresh {kind} Sample Browser', 'Refresh'),
                Element('filetree', (x - 4, 60, 620, 212), index=f'Global Refresh {kind} Sample Browser', library=f'[{kind.lower()} samples]', itemHeight=23,
                        selectedItemBackgroundColour='fill', highlightColour='fill', textColour='text', backgroundColour='list')]

    drawer = Element('frame', (0, 0, 1264, 280), box((0, 0, 1264, 280), f'A sample for Osc {n}', library(12, 'Factory samples', 'Public'),
                                                     library(642, 'My samples', 'Private'), switch((1156, 6, 100, 22), f'Sound Osc {n} Sample List', 'Done')),
                     shown(f'Sound Osc {n} Sample List', 1), backgroundColour='back', visible=False)
    return area((8, 312, 1264, 280), drawer, shown(f'Sound Osc {n} Type', SAMPLE))


def page():
    return controls.page(2, way(), [oscillator(n) for n in range(1, 5)], mix(), filter_box(1, 208), drive(), filter_box(2, 608), equaliser(), out(),
                         [sample_drawer(n) for n in range(1, 5)])
