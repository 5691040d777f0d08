/*
 * Renders one voice step by step: modulation, four oscillators, filter 1, drive with its tone
 * filter, filter 2, equaliser and amplifier, which also splits off the effect send. Several
 * circuits go through these stages together, so that their filters can be computed as one list. A
 * changed parameter reaches parameterMoved(), which either passes it to a device or only sets a
 * flag; followModulation() then works off the flags once, however many parameters set them. The
 * left side always exists, the right one only while an oscillator is stereo. start() has to come
 * before process(), since it sets the sound that the stages read.
 */
#include "instrument/engine/VoiceCircuit.h"

#include "instrument/engine/AurikSound.h"
#include "instrument/engine/ValueConverters.h"
#include "instrument/model/ParameterIndices.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

namespace fennik
{

namespace Parameter = SoundParameter;

namespace
{

// The distance between the same parameter of two neighbouring oscillators. moveOscillator() relies
// on all four having their parameters in the same order.
constexpr int oscillatorSize = Parameter::osc2Active - Parameter::osc1Active;

/** Which oscillators are heard, and which ones modulate each of the four: a bit for each oscillator. */
struct FmAlgorithm
{
    int audible;
    int modulators[4];
};

constexpr int osc1 = 1, osc2 = 2, osc3 = 4, osc4 = 8;

/** An oscillator is only modulated by those behind it. */
constexpr FmAlgorithm fmAlgorithms[] { { osc1 | osc2 | osc3 | osc4, {} },
                                       { osc1 | osc2 | osc3, { 0, 0, osc4 } },
                                       { osc1 | osc2 | osc3, { 0, osc4, osc4 } },
                                       { osc1 | osc3, { osc2, 0, osc4 } },
                                       { osc1 | osc2, { 0, osc3, osc4 } },
                                       { osc1 | osc2, { osc3, osc3, osc4 } },
                                       { osc1, { osc2 | osc4, osc3 } },
                                       { osc1, { osc2, osc3 | osc4 } },
                                       { osc1, { osc2 | osc3 | osc4 } },
                                       { osc1, { osc2, osc3, osc4 } } };

// An index into fmAlgorithms: the row in which oscillators 2 and 4 both modulate oscillator 1, and
// 3 modulates 2. Moving the rows means changing this number, too.
constexpr int parallelModulation = 6;

// Both comparisons fail for what is not a number, so only values that can be cast to an index get
// through.
constexpr bool isWithinList (float number) { return number >= 0.0f && number < (float) std::size (fmAlgorithms); }

void startDevice (AudioObject& device) { device.noteOn (0, 0, 0, -1, -1, 0.0f, 0.0f); }

/** What is not a number counts as the lowest. */
constexpr float limitTo127 (float lowest, float value) { return std::min (std::max (lowest, value), 127.0f); }

/** What lies beyond a list counts as its nearest end. */
template <typename Type>
constexpr Type toType (float item) { return (Type) std::clamp ((int) item, 0, (int) Type::count - 1); }

constexpr bool has (int oscillators, int number) { return (oscillators >> number & 1) != 0; }

} // namespace

//==============================================================================
VoiceCircuit::Side::Side (float sampleRate)
    : filters { VoiceFilter (sampleRate), VoiceFilter (sampleRate), VoiceFilter (sampleRate) }, drive (sampleRate)
{
    // The tone filter keeps this type for good and needs no delay line. setFilterType() is not
    // meant for it: that would send it the cutoff and resonance of filter 1.
    filters[toneFilter].setType (VoiceFilter::Type::lowPass12, nullptr);

    for (auto& band : equaliser)
    {
        band.prepare (stepSize, sampleRate);
        // Only the first and the last band get another type later, in moveEqualiser(). Those
        // between them stay peaks.
        band.setParameter (BiQuadFilter::type, (float) BiQuadFilter::Type::peak);
    }
}

void VoiceCircuit::Side::start()
{
    for (auto& filter : filters)
        filter.start();

    drive.start();
    startEqualiser();
}

void VoiceCircuit::Side::startEqualiser()
{
    for (auto& band : equaliser)
        startDevice (band);
}

//==============================================================================
VoiceCircuit::VoiceCircuit (AurikSynthesizer& synthesizer, int number, float rate, float noteAInHz)
    : voiceNumber (number), sampleRate (rate), modulation (synthesizer, rate, *this),
      oscillators { VoiceOscillator (rate), VoiceOscillator (rate), VoiceOscillator (rate), VoiceOscillator (rate) }, left (rate)
{
    ringMix.prepare (stepSize, sampleRate);
    amplifier.prepare (stepSize, sampleRate);
    setTuning (noteAInHz);
}

void VoiceCircuit::setTuning (float noteAInHz)
{
    for (auto& oscillator : oscillators)
        oscillator.setTuning (noteAInHz);
}

//==============================================================================
void VoiceCircuit::start (const AurikSound& newSound, const NoteStart& newNote, const VoiceModulation::Previous& previous)
{
    // True when a monophonic note takes over its own voice. The devices then keep their state, and
    // only the oscillators that are marked as new begin again.
    const auto goesOn = previous.modulation == &modulation;
    sound = &newSound;
    note = newNote;

    // Has to be asked before takeDelayLines(), which stores the current version and would hide
    // that it changed.
    const auto haveCombsLostTheirLines = ! goesOn || delayLinesVersion != sound->getDelayLinesVersion();
    takeDelayLines();
    modulation.start (sound->getValues(), sound->getModulationPlan(), note, previous);

    if (haveCombsLostTheirLines)
        renewCombs();

    // These follow from the note, too.
    havePitchesMoved = hasVolumeMoved = hasPanMoved = true;

    for (int i = 0; i < numOscillators; ++i)
        areNew[(std::size_t) i] = ! goesOn || oscillators[(std::size_t) i].isFinished()
                                  || getValue (Parameter::oscSampleLegato (i)) < 0.5f;

    followModulation();

    if (goesOn)
        return;

    // Only now, after followModulation(), do the oscillators have the pitches and levels of this
    // note to settle on.
    for (auto& oscillator : oscillators)
        oscillator.settle();

    forEachSide ([] (Side& side) { side.start(); });

    equaliserInsert.setOn (isEqualiserNeeded());

    // A new note begins with its devices fully on or off. Without this, the first step would
    // crossfade from the state in which the last note left them.
    for (auto* insert : { &filterInserts[filter1], &filterInserts[filter2], &filterInserts[toneFilter], &driveInsert, &equaliserInsert })
        insert->wasOn = insert->isOn;

    startDevice (ringMix);
    startDevice (amplifier);
    sendLevel = sendTarget;
}

void VoiceCircuit::rehearse (const AurikSound& next)
{
    // This stores the version of the delay lines without renewing the combs. start() makes up for
    // it: a note that doesn't go on from this voice's own renews them whatever the version.
    sound = &next;
    takeDelayLines();
    modulation.rehearse (sound->getValues(), sound->getModulationPlan());
}

void VoiceCircuit::end()
{
    for (auto& oscillator : oscillators)
        oscillator.setSample (nullptr, 0);
}

void VoiceCircuit::takeDelayLines()
{
    delayLinesVersion = sound->getDelayLinesVersion();
    modulation.setDelayLines (sound->getDelayLines(), voiceNumber);
}

void VoiceCircuit::renewCombs()
{
    forEachSide ([this] (Side& side)
    {
        // Setting the same type again is on purpose: it is the way to hand a comb its new line.
        // The other types are left alone.
        for (const auto number : { filter1, filter2 })
            if (side.filters[number].getType() == VoiceFilter::Type::comb)
                setFilterType (side, number, VoiceFilter::Type::comb);
    });
}

/** Where an oscillator begins depends on its pitch: it chooses the sample. A few cents don't reach for that of the next key. */
void VoiceCircuit::startOscillator (int number)
{
    auto& oscillator = oscillators[(std::size_t) number];

    if (oscillator.getType() == VoiceOscillator::Type::sample)
    {
        // The key is rounded, the velocity cut off after the shift. A velocity of 0.5 gives 64,
        // and with a shift of -70 that is -6, which counts as 1; a full 1.0 gives 128 and counts
        // as 127. In a unison the voices take turns with the two channels of the sample: even
        // indices play channel 0, odd ones channel 1.
        const auto key = toNote (pitches[(std::size_t) number]) + getValue (Parameter::oscSampleKeyShift (number));
        const auto velocity = 128.0f * note.velocity + getValue (Parameter::oscSampleVelShift (number));
        oscillator.setSample (sound->findSample (number, (int) std::lround (limitTo127 (0.0f, key)), (int) limitTo127 (1.0f, velocity)),
                              getValue (Parameter::unisonCount) > 1.0f ? note.unisonIndex % 2 : SampleOscillator::bothChannels);
    }

    oscillator.start();
}

void VoiceCircuit::openOrCloseRightSide()
{
    const auto isStereo = std::any_of (oscillators.begin(), oscillators.end(), [] (auto& oscillator) { return oscillator.isStereo(); });

    if (isStereo == right.has_value())
        return;

    if (! isStereo)
        return right.reset();

    right.emplace (sampleRate);

    // A fresh right side knows none of the settings that the left one received over time, so they
    // are sent once more, to both sides. Its devices start after that, in the same order as in
    // start().
    for (const auto& [first, last] : { std::pair { Parameter::filter1Active, Parameter::filter2Fm }, { Parameter::eqLowType, Parameter::eqHighQuality } })
        for (int parameter = first; parameter <= last; ++parameter)
            parameterMoved (parameter);

    right->start();
}

//==============================================================================
void VoiceCircuit::parameterMoved (int parameter)
{
    const auto value = getValue (parameter);
    const auto isWithin = [parameter] (int first, int last) { return parameter >= first && parameter <= last; };

    if (isWithin (Parameter::osc1Active, Parameter::osc4SampleVelShift))
    {
        // Splits the parameter into oscillator and control: one that lies 2 * oscillatorSize + 5
        // behind osc1Active belongs to number 2, the third oscillator, and is handled like
        // osc1Active + 5.
        const auto position = parameter - Parameter::osc1Active;
        moveOscillator (position / oscillatorSize, Parameter::osc1Active + position % oscillatorSize, value);
    }
    else if (isWithin (Parameter::filter1Active, Parameter::filter1Fm))
    {
        moveFilter (filter1, parameter, value);
    }
    else if (isWithin (Parameter::filter2Active, Parameter::filter2Fm))
    {
        moveFilter (filter2, parameter - Parameter::filter2Active + Parameter::filter1Active, value);
    }
    else if (isWithin (Parameter::eqLowType, Parameter::eqHighQuality))
    {
        moveEqualiser (parameter, value);
    }
    else
    {
        moveOther (parameter, value);
    }
}

void VoiceCircuit::moveOscillator (int number, int parameterOfOsc1, float value)
{
    auto& oscillator = oscillators[(std::size_t) number];

    switch (parameterOfOsc1)
    {
        case Parameter::osc1Type:
        {
            const auto type = toType<VoiceOscillator::Type> (value);

            // Without this check, a modulation that moves the value within the same type would
            // start the oscillator again.
            if (type == oscillator.getType())
                break;

            oscillator.setType (type);

            // The new type may not have seen these settings yet, so it gets them all. The pitch
            // follows by its flag, and areNew has followModulation() start the oscillator
            // afterwards.
            for (int parameter = Parameter::osc1SyncFrequency; parameter <= Parameter::osc1SampleStart; ++parameter)
                oscillator.setParameter (parameter, getValue (parameter + number * oscillatorSize));

            areNew[(std::size_t) number] = havePitchesMoved = true;
            break;
        }

        case Parameter::osc1Octave:
        case Parameter::osc1Semitone:
        case Parameter::osc1Detune:
        case Parameter::osc1Pitch: havePitchesMoved = true; break;
        default:                   oscillator.setParameter (parameterOfOsc1, value); break;
    }
}

void VoiceCircuit::moveFilter (FilterNumber number, int parameterOfFilter1, float value)
{
    switch (parameterOfFilter1)
    {
        case Parameter::filter1Active:
            if (filterInserts[number].setOn (value > 0.0f))
                forEachSide ([number] (Side& side) { side.filters[number].start(); });
            break;

        case Parameter::filter1Type:
        {
            const auto type = toType<VoiceFilter::Type> (value);

            forEachSide ([=] (Side& side)
            {
                // Asked for each side, because a right side that has just been made can still have
                // another type than the left one.
                if (type != side.filters[number].getType())
                    setFilterType (side, number, type);
            });
            break;
        }

        default: forEachSide ([=] (Side& side) { side.filters[number].setParameter (parameterOfFilter1, value); }); break;
    }
}

void VoiceCircuit::setFilterType (Side& side, FilterNumber number, VoiceFilter::Type type)
{
    auto* lines = sound->getDelayLines();
    const auto line = 2 * (std::size_t) number + (&side == &left ? 0 : 1);
    side.filters[number].setType (type, lines != nullptr ? lines->getLine (voiceNumber, line) : nullptr);

    const auto offset = number == filter2 ? Parameter::filter2Active - Parameter::filter1Active : 0;
    for (const int parameter : { Parameter::filter1Cutoff, Parameter::filter1Resonance, Parameter::filter1Fm })
        side.filters[number].setParameter (parameter, getValue (parameter + offset));
}

void VoiceCircuit::moveEqualiser (int parameter, float value)
{
    if (parameter == Parameter::eqLowType)
        return forEachSide ([=] (Side& side) { side.equaliser.front().setParameter (BiQuadFilter::type, (float) choose (eqLowTypes, value)); });

    if (parameter == Parameter::eqHighType)
        return forEachSide ([=] (Side& side) { side.equaliser.back().setParameter (BiQuadFilter::type, (float) choose (eqHighTypes, value)); });

    // All bands have the same three controls, and the last one has its type between them and those of the others.
    constexpr BiQuadFilter::Parameter controls[] { BiQuadFilter::cutoff, BiQuadFilter::gain, BiQuadFilter::resonance };
    // Counts the controls in threes from the lowest band. Four behind eqLowFrequency is position
    // 4: band 1, control 1, its gain. Behind the type of the highest band everything is one
    // further on, so ten becomes position 9: band 3, control 0, its cutoff.
    const auto position = parameter - Parameter::eqLowFrequency - (parameter > Parameter::eqHighType ? 1 : 0);
    const auto control = controls[position % 3];
    const auto normalised = control == BiQuadFilter::cutoff ? toCutoff (value, 1.0f / sampleRate) : value;
    forEachSide ([=] (Side& side) { side.equaliser[(std::size_t) position / 3].setParameterFrom0to1 (control, normalised); });
}

void VoiceCircuit::moveOther (int parameter, float value)
{
    if (parameter >= Parameter::uniTranspose (0) && parameter <= Parameter::uniTranspose (15))
        havePitchesMoved = true;

    switch (parameter)
    {
        case Parameter::octave:
        case Parameter::semitone:
        case Parameter::detune:
        case Parameter::pitch:
        case Parameter::unisonDetune:
        case Parameter::pitchBend:
        case Parameter::pitchBendUp:
        case Parameter::pitchBendDown:      havePitchesMoved = true; break;

        case Parameter::volume:
        case Parameter::midiVolume:
        case Parameter::midiExpression:     hasVolumeMoved = true; break;

        case Parameter::pan:
        case Parameter::midiPanning:
        case Parameter::unisonCount:
        case Parameter::unisonStereoSpread: hasPanMoved = true; break;

        case Parameter::effectMix:
        // Only the target moves here. amplify() glides there within one step, so that the send
        // doesn't click.
        case Parameter::fxLevel:            sendTarget = getValue (Parameter::effectMix) * getValue (Parameter::fxLevel); break;

        // A value beyond the list falls back on the first algorithm, in which all four are heard
        // and none is modulated.
        case Parameter::fmAlgorithm:        fmAlgorithm = isWithinList (value) ? (int) value : 0; break;
        case Parameter::ringMod:            ringMix.setParameterFrom0to1 (Gain::level, value); break;
        case Parameter::eqActive:           switchEqualiser (value > 0.0f); break;

        case Parameter::driveActive:
        case Parameter::driveTone:          switchDrive(); break;
        case Parameter::driveEmphasis:      moveFilter (toneFilter, Parameter::filter1Resonance, value); break;
        case Parameter::driveOverdrive:     forEachSide ([=] (Side& side) { side.drive.setOverdrive (value); }); break;

        case Parameter::driveType:          setDriveType (toType<VoiceDrive::Type> (value)); break;

        default: break;
    }
}

void VoiceCircuit::setDriveType (VoiceDrive::Type type)
{
    forEachSide ([=] (Side& side)
    {
        if (type == side.drive.getType())
            return;

        side.drive.setType (type);
        // The type has changed on this side, so it is given the amount again, read from the
        // parameter instead of from the old type.
        side.drive.setOverdrive (getValue (Parameter::driveOverdrive));
    });
}

/** At the top of the tone control the drive sounds as it is, without the filter. */
void VoiceCircuit::switchDrive()
{
    const auto isOn = getValue (Parameter::driveActive) > 0.0f;
    const auto tone = getValue (Parameter::driveTone);
    // The cutoff goes in before the filter may be switched on below, so that it begins at the
    // right tone.
    moveFilter (toneFilter, Parameter::filter1Cutoff, tone);

    if (driveInsert.setOn (isOn))
        forEachSide ([] (Side& side) { side.drive.start(); });

    moveFilter (toneFilter, Parameter::filter1Active, isOn && tone < 1.0f ? 1.0f : 0.0f);
}

/** After a rest its bands begin with their settings, and don't glide there from those of long ago. */
void VoiceCircuit::switchEqualiser (bool shouldBeOn)
{
    // While wasOn is still set, the bands are sounding or have one step of fading left. Starting
    // them then would cut into that signal.
    if (shouldBeOn && ! isEqualiserOn && ! equaliserInsert.wasOn)
        forEachSide ([] (Side& side) { side.startEqualiser(); });

    isEqualiserOn = shouldBeOn;
}

//==============================================================================
void VoiceCircuit::followModulation()
{
    // The pitches come first because startOscillator() reads them to choose a sample.
    if (havePitchesMoved)
        updatePitches();

    if (hasVolumeMoved)
        updateVolume();

    if (hasPanMoved)
        updatePan();

    havePitchesMoved = hasVolumeMoved = hasPanMoved = false;

    if (std::none_of (areNew.begin(), areNew.end(), [] (bool isNew) { return isNew; }))
        return;

    for (int i = 0; i < numOscillators; ++i)
        if (std::exchange (areNew[(std::size_t) i], false))
            startOscillator (i);

    // Comes last, as a newly chosen sample can decide whether an oscillator is stereo.
    openOrCloseRightSide();
}

/** Counted in semitones. The key itself arrives as a modulation of each oscillator's pitch. */
void VoiceCircuit::updatePitches()
{
    const auto getTransposition = [this] (int octave, int semitone, int detune)
    { return 12.0f * toOctaves (getValue (octave)) + toSemitones (getValue (semitone)) + getValue (detune); };

    // The downward range carries its own sign: with the wheel at -0.5 and a setting of -2, the
    // result is 0.5 * -2, one semitone down. A setting of 2 would bend upwards.
    const auto bend = modulation.getSource (ModulationSource::pitchBend);
    const auto bentBy = bend >= 0.0f ? bend * getValue (Parameter::pitchBendUp) : -bend * getValue (Parameter::pitchBendDown);
    const auto detuneInUnison = modulation.getSource (ModulationSource::unison) * getValue (Parameter::unisonDetune);

    const auto common = (float) pitchRange * getValue (Parameter::pitch) + getTransposition (Parameter::octave, Parameter::semitone, Parameter::detune)
                      + getValue (Parameter::uniTranspose (std::min (note.unisonIndex, 15)))
                      + (isOnOddSide() ? detuneInUnison : -detuneInUnison) + bentBy;

    for (int i = 0; i < numOscillators; ++i)
    {
        const auto own = getTransposition (Parameter::oscOctave (i), Parameter::oscSemitone (i), Parameter::oscDetune (i));
        // The oscillator's own pitch parameter counts in units of pitchRange semitones, so the sum
        // of semitones is divided by it before the two are added.
        pitches[(std::size_t) i] = getValue (Parameter::oscPitch (i)) + (common + own) / (float) pitchRange;
        oscillators[(std::size_t) i].setPitch (pitches[(std::size_t) i]);
    }
}

void VoiceCircuit::updateVolume()
{
    const auto volume = getValue (Parameter::volume) - modulation.getPlan().getVolumeReserve();
    const auto controllers = getValue (Parameter::midiVolume) * getValue (Parameter::midiExpression);
    // A sound that is not to be heard only gets level 0. Its voices play on and are in the right
    // place when it returns.
    amplifier.setParameterFrom0to1 (StereoAmp::level, sound->isAudible() ? std::max (0.0f, volume * controllers) : 0.0f);
}

void VoiceCircuit::updatePan()
{
    const auto spread = getValue (Parameter::unisonCount) > 1.0f ? getValue (Parameter::unisonStereoSpread) : 0.0f;
    const auto pan = getValue (Parameter::pan) + getValue (Parameter::midiPanning) - 0.5f;

    // Sounds are balanced with a unison that ends here on the left. Further out is only where the layer itself is.
    constexpr auto leftEndOfUnison = 0.1f;
    // With a pan of 0.5 and a spread of 0.5, one side goes to 1.0 and the other would go to 0.0,
    // but stops at 0.1. If the layer itself is at 0.05, that is the limit instead, so the unison
    // never pushes a voice beyond the layer's own place.
    const auto place = pan + (isOnOddSide() ? spread : -spread);
    amplifier.setParameterFrom0to1 (StereoAmp::pan, std::max (place, std::min (pan, leftEndOfUnison)));
}

//==============================================================================
void VoiceCircuit::process (VoiceCircuit* const* circuits, std::size_t count)
{
    const auto forEach = [circuits, count] (void (VoiceCircuit::*work)())
    { std::for_each_n (circuits, count, [work] (auto* circuit) { (circuit->*work)(); }); };

    // A stage is finished for all circuits before the next one begins; filterTogether() depends on
    // it, as it takes the signals of the whole group. The group may not be larger than
    // mostTogether, for which its lists have room.
    forEach (&VoiceCircuit::modulate);
    forEach (&VoiceCircuit::playOscillators);
    filterTogether (filter1, circuits, count);
    forEach (&VoiceCircuit::drive);
    filterTogether (toneFilter, circuits, count);
    filterTogether (filter2, circuits, count);
    forEach (&VoiceCircuit::equalise);
    forEach (&VoiceCircuit::amplify);
}

void VoiceCircuit::modulate()
{
    // The sound may have changed its lines since the last step. The combs need the new ones before
    // anything is filtered, or they would go on with the old.
    if (delayLinesVersion != sound->getDelayLinesVersion())
    {
        takeDelayLines();
        renewCombs();
    }

    modulation.advance();
    followModulation();

    if (haveSamplesEnded())
        modulation.fadeOut();
}

/** Once all that was to be heard are samples that have ended. A group that is turned down at this moment may come back. */
bool VoiceCircuit::haveSamplesEnded() const
{
    const auto hasEnded = [] (const VoiceOscillator& oscillator) { return oscillator.isFinished(); };

    // The quick way out for most steps: as long as no oscillator has finished, or the ring
    // modulation is heard, the note can't be over.
    if (ringMix.isAudible() || std::none_of (oscillators.begin(), oscillators.end(), hasEnded))
        return false;

    bool hasPlayedSample = false;

    for (int i = 0; i < numOscillators; ++i)
    {
        const auto level = Parameter::oscLevel (i);

        // An oscillator that is off, or at level 0 with nothing to raise it, doesn't keep the note
        // alive. One whose level is modulated does, even while it is silent.
        if (getValue (Parameter::oscActive (i)) <= 0.0f || (getValue (level) <= 0.0f && ! modulation.getPlan().isModulated (level)))
            continue;

        if (! hasEnded (oscillators[(std::size_t) i]))
            return false;

        hasPlayedSample = true;
    }

    // False when no oscillator counted at all: a note that is silent by its settings is not ended
    // for that.
    return hasPlayedSample;
}

void VoiceCircuit::playOscillators()
{
    const auto& algorithm = fmAlgorithms[fmAlgorithm];
    const auto isRinging = ringMix.isAudible();
    int wanted = algorithm.audible, playing = 0;

    // Upwards, because modulators have higher numbers than what they modulate and so are added to
    // `wanted` before their turn comes. In the fourth algorithm, 1 and 3 are audible; if 1 plays
    // it asks for 2, and if 3 plays it asks for 4. When 1 is silent, 2 is not computed at all.
    // Ring modulation needs the first two even when they are silent.
    for (int i = 0; i < numOscillators; ++i)
    {
        if (! has (wanted, i) || ! (oscillators[(std::size_t) i].isAudible() || (isRinging && i < 2)))
            continue;

        playing |= 1 << i;
        wanted |= algorithm.modulators[i];
    }

    alignas (16) Step raw[numOscillators], toLeft[numOscillators], toRight[numOscillators], sum;

    const auto add = [] (int chosen, const Step* scaled, Step& result)
    {
        result = {};

        for (int i = 0; i < numOscillators; ++i)
            if (has (chosen, i))
                std::transform (result.begin(), result.end(), scaled[i].begin(), result.begin(), std::plus<float>());
    };

    // Downwards, so that the output of each modulator is there before the oscillator that it
    // modulates.
    for (int i = numOscillators - 1; i >= 0; --i)
    {
        if (! has (playing, i))
            continue;

        const auto modulators = algorithm.modulators[i] & playing;

        if (modulators != 0)
            add (modulators, toLeft, sum);

        oscillators[(std::size_t) i].process (modulators != 0 ? sum.data() : nullptr, raw[i].data(), toLeft[i].data(),
                                              right.has_value() ? toRight[i].data() : nullptr);
    }

    // add() clears its target first, so the signal of the last step is replaced, and is silence
    // when nothing plays.
    add (algorithm.audible & playing, toLeft, left.signal);

    if (right.has_value())
        add (algorithm.audible & playing, toRight, right->signal);

    if (isRinging)
    {
        // raw[0] and raw[1] are filled whenever this is reached: every algorithm has oscillator 1
        // audible, and 2 either audible or modulating it. Oscillator 4 has to be checked, since
        // its buffer is only written when it plays.
        const auto partner = fmAlgorithm == parallelModulation && has (playing, 3) ? 3 : 1;
        std::transform (raw[0].begin(), raw[0].end(), raw[partner].begin(), sum.begin(), std::multiplies<float>());
        ringMix.processChannel16Replace (sum.data(), sum.data());
        forEachSide ([&sum] (Side& side) { std::transform (sum.begin(), sum.end(), side.signal.begin(), side.signal.begin(), std::plus<float>()); });
    }
}

/** Whether a device has to process this step of the signal. */
bool VoiceCircuit::enter (const Insert& insert) noexcept
{
    // The untouched signal is only needed for a crossfade, so it is copied just in the step in
    // which the device is switched.
    if (insert.isOn != insert.wasOn)
        forEachSide ([] (Side& side) { side.dry = side.signal; });

    return insert.isOn || insert.wasOn;
}

void VoiceCircuit::leave (Insert& insert) noexcept
{
    if (insert.isOn == insert.wasOn)
        return;

    forEachSide ([isOn = insert.isOn] (Side& side)
    {
        for (std::size_t i = 0; i < stepSize; ++i)
        {
            // With 16 samples the fade in runs from 1/16 to 1 and the fade out from 15/16 to 0.
            // The next step then joins on without a jump, fully processed or left out.
            const auto position = (float) (i + 1) / (float) stepSize;
            side.signal[i] = side.dry[i] + (side.signal[i] - side.dry[i]) * (isOn ? position : 1.0f - position);
        }
    });

    // Until here a device that was switched off still counts as running, which gives it the one
    // more step that its fade needs.
    insert.wasOn = insert.isOn;
}

void VoiceCircuit::filterTogether (FilterNumber number, VoiceCircuit* const* circuits, std::size_t count)
{
    InlineList<VoiceCircuit*, mostTogether> filtered;
    // Up to two jobs for each circuit, left and right. They point into the sides, so no side may
    // be opened or closed before the filters have run.
    InlineList<VoiceFilter::Job, 2 * mostTogether> jobs;

    for (std::size_t i = 0; i < count; ++i)
    {
        auto& circuit = *circuits[i];

        if (circuit.enter (circuit.filterInserts[number]))
        {
            filtered.push_back (&circuit);
            circuit.forEachSide ([&] (Side& side) { jobs.push_back ({ &side.filters[number], side.signal.data() }); });
        }
    }

    if (jobs.empty())
        return;

    VoiceFilter::process (jobs.begin(), jobs.size());

    for (auto* circuit : filtered)
        circuit->leave (circuit->filterInserts[number]);
}

void VoiceCircuit::drive()
{
    if (! enter (driveInsert))
        return;

    forEachSide ([] (Side& side) { side.drive.process (side.signal.data()); });
    leave (driveInsert);
}

bool VoiceCircuit::isEqualiserNeeded() const
{
    const auto isNeutral = [] (const BiQuadFilter& band) { return band.isNeutral(); };
    // Asking the left side is enough, as both sides get the same settings.
    return isEqualiserOn && ! std::all_of (left.equaliser.begin(), left.equaliser.end(), isNeutral);
}

void VoiceCircuit::equalise()
{
    // Asked anew in every step, because the gains may move to or from neutral while the note
    // sounds.
    equaliserInsert.setOn (isEqualiserNeeded());

    if (! enter (equaliserInsert))
        return;

    forEachSide ([] (Side& side) { BiQuadFilter::processFourInSeries (side.equaliser.data(), side.signal.data(), side.signal.data(), stepSize); });
    leave (equaliserInsert);
}

void VoiceCircuit::amplify()
{
    // A mono voice feeds its left signal to both inputs; the amplifier still places it between the
    // two outputs.
    const auto& other = right.has_value() ? *right : left;
    float* const out[] { output[0].data(), output[1].data() };
    amplifier.processStereo (left.signal.data(), other.signal.data(), modulation.getAmplitudes(), out, stepSize);

    // From 0 to 0.5 in 16 samples the change is 1/32, and the last sample reaches the target
    // exactly. A send that falls to 0 keeps four outputs for this step, because it began above 0,
    // and drops to two in the next.
    const auto change = (sendTarget - sendLevel) / (float) stepSize;
    numOutputs = sendLevel > 0.0f || change > 0.0f ? 4 : 2;

    if (numOutputs == 4)
    {
        for (std::size_t channel = 0; channel < 2; ++channel)
            for (std::size_t i = 0; i < stepSize; ++i)
            {
                const auto sent = output[channel][i] * (sendLevel + change * (float) (i + 1));
                output[channel + 2][i] = sent;
                // What is sent is taken from the direct signal, so the two together are as loud as
                // before the split.
                output[channel][i] -= sent;
            }
    }

    sendLevel = sendTarget;
}

} // namespace fennik

