/*
 * Runs the modulation of one note in steps of 16 samples. The modulators write their output into a
 * shared table of sources, the routes of the plan sum products of sources into an offset for each
 * destination, and a moved offset is passed on to the note's own modulators and then to the
 * listener. A step takes over changes of plan and values first, then runs the amplitude, the
 * glide, LFOs, envelopes and modifiers, and follows the routes last. Calls that read values need
 * start or rehearse before them, as these set the pointers to the values and the plan.
 */
#include "instrument/engine/VoiceModulation.h"

#include "instrument/common/NumberFunctions.h"
#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/engine/ValueConverters.h"
#include "instrument/model/ParameterIndices.h"

#include <cmath>

namespace fennik
{

namespace Parameter = SoundParameter;

namespace
{

constexpr int mono = 1; ///< a voice assignment
constexpr int first = 1; ///< a trigger of envelopes: those of further notes go along with the first one's
constexpr int glissando = 1; ///< a type of glide

// Distances between the same parameter in two neighbouring blocks. The division and remainder in
// the update methods rest on these blocks following each other without gaps and in the same order
// inside.
constexpr int lfoSize = Parameter::lfo2Active - Parameter::lfo1Active, lfoSlotSize = Parameter::lfo1Shape2 - Parameter::lfo1Shape1;
constexpr int envelopeSize = Parameter::env2Type - Parameter::env1Type;
constexpr int modifierSize = Parameter::modifier002SourceA - Parameter::modifier001SourceA;

/** The parameters that mean something to voices and effects, without those of LFOs and envelopes. */
constexpr struct
{
    // Both ends belong to the range, so loops over it have to use <=.
    int first, last;
} audibleParameters[] { { Parameter::unisonCount, Parameter::lfo1Active - 1 },
                        { Parameter::eqActive, Parameter::fx (3, 29) },
                        { Parameter::modifierSourceA (0), Parameter::macro (31) },
                        { Parameter::pressure, Parameter::fxLevel } };

void startDevice (AudioObject& device, const NoteStart& note)
{
    device.noteOn (0, note.channel, note.note, note.legato ? 1 : 0, -1, note.pitchOffset, note.velocity);
}

void releaseEnvelope (Envelope& envelope) { envelope.noteOff (0, 0, 0, 0, 0.0f); }

} // namespace

// Prepares what every note uses: the amplitude and the glide. LFOs, further envelopes and
// modifiers wait until a plan needs them. The source max stays at 1, so a route that has it as one
// of its two sources passes the other one on, scaled by its depth alone.
VoiceModulation::VoiceModulation (AurikSynthesizer& s, float rate, Listener& l) : synthesizer (s), sampleRate (rate), listener (l)
{
    prepareEnvelope (amplitude);
    glide.prepare (stepSize, sampleRate);
    sources[ModulationSource::max] = 1.0f;
}

void VoiceModulation::prepareEnvelope (Envelope& envelope)
{
    envelope.prepare (stepSize, sampleRate);
    envelope.setParameter (Envelope::timeScale, (float) longestEnvelopeStage);
    // The same 32 stages whose parameters updateEnvelope accepts.
    envelope.setParameter (Envelope::stageCount, 32.0f);
}

// Goes by what runs, not by what exists: an LFO that an earlier plan needed is kept, but isn't
// found here while the present plan has no use for it.
const MultiLFO* VoiceModulation::findLfo (int number) const noexcept
{
    return running.has (ModulationSource::lfo (number)) ? &*lfos[(std::size_t) number] : nullptr;
}

// The number numEnvelopes, one past the last of the array, stands for the amplitude, which always
// exists. Unlike findLfo, this also finds an envelope that was made but isn't running.
const Envelope* VoiceModulation::findEnvelope (int number) const noexcept
{
    if (number == ModulationPlan::numEnvelopes)
        return &amplitude;

    const auto& envelope = envelopes[(std::size_t) number];
    return envelope.has_value() ? &*envelope : nullptr;
}

// Marks a source as moved only if its value differs, which lets followRoutes pass over
// destinations whose sources are at rest.
void VoiceModulation::setSource (int source, float value) noexcept
{
    auto& current = sources[(std::size_t) source];

    if (current == value)
        return;

    current = value;
    movedSources.add (source);
}

//==============================================================================
void VoiceModulation::start (const ParameterValues& newValues, const ModulationPlan& newPlan, const NoteStart& newNote,
                             const Previous& previous)
{
    // Both pointers are needed at once, as the lines below already read set values. They mustn't
    // use getValue yet: it would look up a place in the new plan and read the offset from a list
    // that still follows the former one, until rehearse has rebuilt it.
    values = &newValues;
    plan = &newPlan;
    note = newNote;
    numSteps = 0;
    isReleased = hasAdvanced = false;

    // With this setting, a note that isn't legato begins its glide at its own pitch. Start and end
    // are then equal, and the glide moves nothing.
    if (getSetValue (Parameter::glideLegato) >= 0.5f && ! note.legato)
        note.glideStart = (float) note.note + note.pitchOffset;

    const auto count = getSetValue (Parameter::unisonCount);
    setSource (ModulationSource::velocity, note.velocity);
    setSource (ModulationSource::releaseVelocity, 0.5f);
    // The second of four unison notes, with index 1, gets 1 / 4 = 0.25. A count of zero gives 0
    // instead of a division by zero.
    setSource (ModulationSource::unison, count > 0.0f ? (float) note.unisonIndex / count : 0.0f);
    setSource (ModulationSource::polyPressure, (float) synthesizer.getPolyPressure (note.channel, note.note) / 127.0f);

    for (int i = 0; i < 4; ++i)
        setSource (ModulationSource::random1 + i, randomBipolar());

    // A voice that goes on with a new note keeps the last output of its modulators. In other cases
    // these are left over from an unrelated note and would reach the routes before the modulators
    // have run.
    if (previous.modulation != this)
        for (int source = 0; source < ModulationSource::count; ++source)
            if (ModulationSource::isModulator (source))
                setSource (source, 0.0f);

    // Has to come before the pitch, the modifiers and the routes, which read values with their
    // offsets and need the modulators to exist.
    rehearse (newValues, newPlan);

    // Where a note begins depends on its modulation: that of a sample, or of an LFO. For that it has its own pitch, not the one
    // that it glides from.
    glide.noteOn (0, 0, 0, 0, 0, 0.0f, 0.0f);
    updatePitch (0.0f);
    // Nothing counts as running now, so the calls below start each needed modulator for this note,
    // even where the voice was already playing.
    running = {};
    startModifiers();
    runModifiers();
    followRoutes();

    // The amplitude isn't among the modulators that the plan switches on, so it is started apart
    // from them. By now the routes have been followed, and its settings include their modulation.
    startEnvelope (amplitude, ModulationPlan::numEnvelopes, previous);
    startModulators (previous);
}

// The order matters. The plan comes first, since getValue needs the list of destinations to match
// it. Modulators come last and then load their settings from values that are up to date.
void VoiceModulation::rehearse (const ParameterValues& newValues, const ModulationPlan& newPlan)
{
    values = &newValues;
    plan = &newPlan;
    followPlan();
    followValues();
    makeModulators();
}

/** Those that the plan needs */
void VoiceModulation::makeModulators()
{
    for (int i = 0; i < numLfos; ++i)
    {
        auto& lfo = lfos[(std::size_t) i];

        // An LFO is made once and then kept. While it exists, updateModulator passes changes on to
        // it even if no plan needs it, so it has nothing to catch up on later.
        if (! plan->needsLfo (i) || lfo.has_value())
            continue;

        lfo.emplace().prepare (stepSize, sampleRate);
        lfo->setTransportSource (&synthesizer.getTimeInfo());
        lfo->setParameter (MultiLFO::lowestRate, (float) slowestLfo);
        lfo->setParameter (MultiLFO::highestRate, (float) fastestLfo);
        lfo->setParameter (MultiLFO::timeScale, (float) longestLfoDelay);
        lfo->setParameter (MultiLFO::stageCount, 8.0f);
        // Changes that came before the LFO existed were dropped, so it loads its whole block of
        // parameters here.
        updateModulators (Parameter::lfoActive (i), lfoSize);
    }

    for (int i = 0; i < ModulationPlan::numEnvelopes; ++i)
    {
        auto& envelope = envelopes[(std::size_t) i];

        if (! plan->needsEnvelope (i) || envelope.has_value())
            continue;

        prepareEnvelope (envelope.emplace());
        updateModulators (Parameter::envType (i), envelopeSize);
    }

    if (plan->needsModifiers() && ! modifiers.has_value())
        modifiers.emplace();
}

/** Those that the plan needs and that don't run yet. */
void VoiceModulation::startModulators (const Previous& previous)
{
    // Whatever already runs is left alone, so a change of plan during a note doesn't restart its
    // LFOs.
    for (int i = 0; i < numLfos; ++i)
        if (plan->needsLfo (i) && ! running.has (ModulationSource::lfo (i)))
            startLfo (i, previous.modulation);

    for (int i = 0; i < ModulationPlan::numEnvelopes; ++i)
    {
        if (! plan->needsEnvelope (i) || running.has (ModulationSource::env1 + i))
            continue;

        auto& envelope = envelopes[(std::size_t) i];
        startEnvelope (*envelope, i, previous);

        // Where it would have come to if it had been needed from the start
        envelope->skip (numSteps);

        // The release may have come before this envelope was started. Without this it would act as
        // if the key were still held.
        if (isReleased)
            releaseEnvelope (*envelope);
    }

    startModifiers();
    // Set last, since the checks above compare with what ran before. A source that the plan no
    // longer needs drops out here, and starts anew if a later plan brings it back.
    running = plan->getNeededSources();
}

// Starts an LFO for the note. A monophonic one goes on from where the previous modulation had it,
// if that one had made it too.
void VoiceModulation::startLfo (int number, const VoiceModulation* previous)
{
    auto& lfo = lfos[(std::size_t) number];

    const auto goesOn = previous != nullptr && previous->lfos[(std::size_t) number].has_value() && isMonophonic (number);
    // Both values are read before the start, as the previous modulation can be this same object.
    // Then this is the very LFO that is about to be started, and its state would be lost.
    const auto& before = goesOn ? *previous->lfos[(std::size_t) number] : *lfo;
    const auto delay = before.getDelayCounter();
    const auto phase = before.getParameter (MultiLFO::phase);

    startDevice (*lfo, note);

    if (! goesOn)
        return;

    lfo->setDelayCounter (delay);

    // The phase goes on only if the selected slot has a start phase of exactly 0. With another
    // start phase the LFO keeps the phase that its start has given it, while the delay goes on in
    // both cases.
    if (getValue (Parameter::lfoStartPhase (number, (int) lfo->getParameter (MultiLFO::selectedStage))) == 0.0f)
        lfo->setParameter (MultiLFO::phase, phase);
}

// Limited to LFOs that the plan modulates. The others are left as they are.
void VoiceModulation::joinMonophonicLfos (const VoiceModulation& other)
{
    for (int i = 0; i < numLfos; ++i)
        if (isMonophonic (i) && plan->isLfoModulated (i))
            takeMonophonicLfo (i, other);
}

void VoiceModulation::takeMonophonicLfos (const VoiceModulation& other)
{
    for (int i = 0; i < numLfos; ++i)
        takeMonophonicLfo (i, other);
}

// Does nothing unless the LFO is monophonic and runs on both sides, so callers can pass any number
// below numLfos.
void VoiceModulation::takeMonophonicLfo (int number, const VoiceModulation& other)
{
    if (const auto* lfo = other.findLfo (number); lfo != nullptr && findLfo (number) != nullptr && isMonophonic (number))
        followLfo (number, *lfo);
}

// Copies the delay and the phase, which is the state that lets this LFO go on in step with the
// other. Its output as a source isn't touched.
void VoiceModulation::followLfo (int number, const MultiLFO& other)
{
    auto& lfo = *lfos[(std::size_t) number];
    lfo.setDelayCounter (other.getDelayCounter());
    lfo.setParameter (MultiLFO::phase, other.getParameter (MultiLFO::phase));
}

// Starts an envelope afresh, or where the one of the previous note stands. A caller that sets
// isNote has to give a modulation with it.
void VoiceModulation::startEnvelope (Envelope& envelope, int number, const Previous& previous)
{
    const auto* before = previous.isNote ? previous.modulation->findEnvelope (number) : nullptr;

    if (before == nullptr)
        return startDevice (envelope, note);

    // Only a held note with the trigger "first" hands its stage on; otherwise the new note begins
    // at stage 0. If the former envelope is in stage 3 at a level of 0.6, a mono voice goes on in
    // stage 3 from 0.6. With another voice assignment it enters stage 3 too, but doesn't take the
    // level over.
    const auto isFollowed = previous.isHeld && (int) getSetValue (Parameter::envTrigger (number)) == first;
    const auto stage = isFollowed ? (std::size_t) before->getParameter (Envelope::activeStage) : 0;
    // Stage and level are read before the start, because a voice that goes on with a new note
    // finds its own envelope here.
    const auto level = before->getParameter (Envelope::output);

    startDevice (envelope, note);
    envelope.gotoStage (stage);

    // Has to follow the start and the change of stage, so that neither of them replaces the level.
    if ((int) getSetValue (Parameter::voiceAssign) == mono)
        envelope.setParameter (Envelope::output, level);
}

void VoiceModulation::startModifiers()
{
    for (int i = 0; i < numModifiers; ++i)
        if (plan->needsModifier (i) && ! running.has (ModulationSource::modifier1 + i))
            startModifier (i);
}

void VoiceModulation::startModifier (int number)
{
    // Without memory the modifier gets a null line with a length of 0, so both always agree.
    auto* line = delayLines != nullptr ? delayLines->getLine (voiceNumber, DelayLines::firstModifier + (std::size_t) number) : nullptr;
    (*modifiers)[(std::size_t) number].start (getOperation (number), { line, line != nullptr ? DelayLines::length : 0 });
}

void VoiceModulation::setDelayLines (DelayLines* lines, int voice) noexcept
{
    delayLines = lines;
    voiceNumber = voice;
    // The modifiers still hold the former lines. runModifiers sees this flag and starts those that
    // delay again, before any of them is processed.
    areDelayLinesNew = true;
}

void VoiceModulation::release (float velocity)
{
    setSource (ModulationSource::releaseVelocity, velocity);

    // Remembered for envelopes that a change of plan starts after the release.
    isReleased = true;
    releaseEnvelope (amplitude);

    for (auto& envelope : envelopes)
        if (envelope.has_value())
            releaseEnvelope (*envelope);
}

//==============================================================================
void VoiceModulation::advanceAhead()
{
    advance();
    // Set after the step, as advance clears it. A second call before the next advance finds the
    // flag, runs nothing and sets it again, so the note is never more than one step ahead.
    hasAdvanced = true;
}

void VoiceModulation::followControllers()
{
    followLayer();
    followRoutes();
}

void VoiceModulation::followLayer()
{
    const auto isPlanNew = followPlan();
    followValues();

    // Only a new plan can need further modulators. They start without a predecessor, and
    // startModulators then moves the envelopes on by the steps that the note has already played.
    if (isPlanNew)
    {
        makeModulators();
        startModulators ({});
    }
}

void VoiceModulation::advance()
{
    // This step has already been run by advanceAhead. Running it again would move the LFOs, the
    // envelopes and the clock twice.
    if (std::exchange (hasAdvanced, false))
        return;

    followLayer();
    advanceAmplitude();

    // Once the ramp has come down to 0 the pitch stays as it is, and isn't worked out again in
    // each step.
    if (glide.getParameter (RampDown::current) > 0.0f)
        updatePitch (glide.processSample (0.0f));

    for (int i = 0; i < numLfos; ++i)
        if (plan->needsLfo (i))
            advanceLfo (i);

    for (int i = 0; i < ModulationPlan::numEnvelopes; ++i)
        if (plan->needsEnvelope (i))
            advanceEnvelope (i);

    // Modifiers run behind LFOs and envelopes to read their output of this step. The routes come
    // last and pass everything on; what they change in an LFO or an envelope is heard from its
    // next step on.
    runModifiers();
    followRoutes();
    // Counts the steps since the start of the note, for envelopes that join it later.
    ++numSteps;
    nextStep += (std::int64_t) stepSize;
}

void VoiceModulation::advanceAmplitude()
{
    if (followEnvelope (ModulationPlan::numEnvelopes))
        return;

    // The amplitude is worked out for each of the 16 samples, while the other modulators give one
    // value for a step. As a source it has the output that the envelope reaches at the end of the
    // step.
    amplitude.processChannel (nullptr, amplitudes.data(), stepSize);
    setSource (ModulationSource::env4, amplitude.getParameter (Envelope::output));
}

void VoiceModulation::advanceEnvelope (int number)
{
    if (! followEnvelope (number))
        setSource (ModulationSource::env1 + number, envelopes[(std::size_t) number]->processSample (0.0f));
}

// Returns true if the envelope mustn't run by itself, because it is shared and this modulation
// accompanies a note. Without a leader it also returns true but sets nothing, which leaves the
// source at its last value.
bool VoiceModulation::followEnvelope (int number)
{
    if (! isAccompanying || ! isShared (number))
        return false;

    if (leader != nullptr)
        setSource (ModulationSource::env1 + number, leader->getSource (ModulationSource::env1 + number));

    return true;
}

void VoiceModulation::advanceLfo (int number)
{
    auto& lfo = *lfos[(std::size_t) number];
    const auto source = ModulationSource::lfo (number);
    const auto* leading = leader != nullptr && isMonophonic (number) ? leader->findLfo (number) : nullptr;

    if (leading != nullptr)
    {
        // The leader's output is used as it is, yet the own LFO takes over its state as well. So
        // it can run further from the same place once there is no leader. The leader has to have
        // run this step already, or its value is that of the step before.
        followLfo (number, *leading);
        return setSource (source, leader->getSource (source));
    }

    // nextStep is still the beginning of the step that runs now, as advance moves it on at the
    // end.
    if (isMonophonic (number))
        lfo.setSongOffset (synthesizer.getSongOffset (nextStep));

    setSource (source, lfo.processSample (0.0f));
}

// The position falls from the start of the glide at 1 to its end at 0. For note 60 without an
// offset, gliding from 48, a position of 0.25 gives 60 + 0.25 * (48 - 60) = 57, and the source
// becomes (57 - 60) / 128, about -0.023.
void VoiceModulation::updatePitch (float glidePosition)
{
    const auto end = (float) note.note + note.pitchOffset;
    auto key = (float) note.note;

    if (getSetValue (Parameter::glideActive) > 0.0f)
        key += glidePosition * (note.glideStart - end);

    // Rounded before the offset is added, so a glissando moves in whole notes but keeps the
    // detuning: a key of 57.6 becomes 57.
    if ((int) getSetValue (Parameter::glideType) == glissando)
        key = std::floor (key);

    pitch = key + note.pitchOffset;
    setSource (ModulationSource::key, (pitch - 60.0f) / 128.0f);
}

/** Each reads what those before it have made in this step, and those behind it in the last one. */
void VoiceModulation::runModifiers()
{
    if (! plan->needsModifiers())
        return;

    // New memory restarts only modifiers that delay. The others keep their state.
    if (std::exchange (areDelayLinesNew, false))
        for (int i = 0; i < numModifiers; ++i)
            if (plan->needsModifier (i) && Modifier::isDelay ((*modifiers)[(std::size_t) i].getOperation()))
                startModifier (i);

    const auto stepsPerSecond = sampleRate / (float) stepSize;
    // The second value is the part of the time span that one step covers. At 48000 Hz there are
    // 3000 steps per second, so a span of 0.5 s takes 1500 steps and gives 1 / 1500.
    const Modifier::Time time { stepsPerSecond, 1.0f / (synthesizer.getSeconds ({ 1.0f, "" }) * stepsPerSecond) };

    for (int i = 0; i < numModifiers; ++i)
    {
        if (! plan->needsModifier (i))
            continue;

        // The setting is used as an index into the sources, so it is kept within the table. It is
        // read without modulation, which means that routes can't switch the input.
        const auto getInput = [this] (int parameter)
        { return std::clamp ((int) getSetValue (parameter), 0, ModulationSource::count - 1); };

        const auto a = getInput (Parameter::modifierSourceA (i)), b = getInput (Parameter::modifierSourceB (i));
        // When the second input is off, the constant takes its place, and this one can be
        // modulated.
        const auto second = b == ModulationSource::off ? getValue (Parameter::modifierConstant (i)) : getSource (b);
        setSource (ModulationSource::modifier1 + i, (*modifiers)[(std::size_t) i].process (getSource (a), second, time));
    }
}

//==============================================================================
void VoiceModulation::followValues()
{
    const auto now = values->getNow();

    if (knownValues == now)
        return;

    // When the values can't list what has changed since the known moment, everything is updated
    // instead.
    if (! values->forEachChangeSince (knownValues, [this] (std::size_t parameter) { update ((int) parameter); }))
        updateAll();

    knownValues = now;
}

/** LFOs and envelopes that nothing has needed yet get their settings when they are made. */
void VoiceModulation::updateAll()
{
    for (int i = 0; i < numLfos; ++i)
        if (lfos[(std::size_t) i].has_value())
            updateModulators (Parameter::lfoActive (i), lfoSize);

    // Runs up to and including numEnvelopes, which is the amplitude.
    for (int i = 0; i <= ModulationPlan::numEnvelopes; ++i)
        if (findEnvelope (i) != nullptr)
            updateModulators (Parameter::envType (i), envelopeSize);

    for (const auto& range : audibleParameters)
        for (int parameter = range.first; parameter <= range.last; ++parameter)
            update (parameter);
}

// Rebuilds the list of destinations if the plan has another version, and tells whether it did. The
// list keeps the order of the plan, as getValue and followRoutes use the same index for both.
bool VoiceModulation::followPlan()
{
    if (knownPlan == plan->getVersion())
        return false;

    const auto formerDestinations = destinations;
    destinations.clear();

    for (const auto& destination : plan->getDestinations())
        destinations.push_back ({ destination.parameter, 0.0f });

    for (const auto& former : formerDestinations)
    {
        // A parameter that is still modulated keeps its offset, so it doesn't jump back to its set
        // value. One that isn't any more is updated, which takes the modulation away from it.
        if (plan->isModulated (former.parameter))
            destinations[(std::size_t) plan->findDestination (former.parameter)].offset = former.offset;
        else
            update (former.parameter);
    }

    update (Parameter::volume); // It also depends on the depth of what is at rest.
    // The routes may be new although no source has moved, so each destination has to be added up
    // again.
    movedSources.addAll();
    knownPlan = plan->getVersion();
    return true;
}

/** Only where a source has moved. */
void VoiceModulation::followRoutes()
{
    for (std::size_t i = 0; i < destinations.size(); ++i)
    {
        const auto& destination = plan->getDestinations()[i];

        if (! destination.sources.overlaps (movedSources))
            continue;

        const auto* routes = plan->getRoutes (destination);
        float offset = 0.0f;

        // Each route adds the product of its two sources and its depth. With sources of 0.5 and 1
        // and a depth of 0.4 that is 0.2, and several routes to one destination add up.
        for (int j = 0; j < destination.numRoutes; ++j)
            offset += getSource (routes[j].source1) * getSource (routes[j].source2) * routes[j].depth;

        // Moved sources can still give the same sum, and then neither the modulators nor the
        // listener have to hear of it.
        if (offset != destinations[i].offset)
        {
            destinations[i].offset = offset;
            update (destination.parameter);
        }
    }

    movedSources = {};
}

//==============================================================================
void VoiceModulation::update (int parameter)
{
    updateModulator (parameter);
    listener.parameterMoved (parameter);
}

// Loads a block of settings into a modulator without telling the listener.
void VoiceModulation::updateModulators (int firstParameter, int number)
{
    for (int i = 0; i < number; ++i)
        updateModulator (firstParameter + i);
}

// Finds out by the range of the index who needs the value. This relies on the order of the
// parameters: LFOs, then envelopes, then the equaliser's first one.
void VoiceModulation::updateModulator (int parameter)
{
    const auto value = getValue (parameter);

    if (parameter >= Parameter::lfo1Active && parameter < Parameter::env1Type)
    {
        // The quotient is the number of the LFO, and the remainder leads to the same parameter of
        // the first one. If a block had 50 parameters, position 120 would be number 2 with an
        // offset of 20.
        const auto position = parameter - Parameter::lfo1Active;

        if (lfos[(std::size_t) (position / lfoSize)].has_value())
            updateLfo (position / lfoSize, Parameter::lfo1Active + position % lfoSize, value);
    }
    else if (parameter >= Parameter::env1Type && parameter < Parameter::eqActive)
    {
        const auto position = parameter - Parameter::env1Type;

        if (findEnvelope (position / envelopeSize) != nullptr)
            updateEnvelope (position / envelopeSize, Parameter::env1Type + position % envelopeSize, value);
    }
    else
    {
        updateSource (parameter, value);
    }
}

void VoiceModulation::updateLfo (int number, int parameterOfLfo1, float value)
{
    auto& lfo = *lfos[(std::size_t) number];
    // Negative for settings of the whole LFO, which lie before the first slot; these go to the
    // switch unchanged. Others are traced back to the first slot. With 10 parameters in a slot,
    // position 23 would be slot 2, counted from 0, and the fourth parameter in it.
    const auto position = parameterOfLfo1 - Parameter::lfo1Shape1;
    const auto slot = (std::size_t) std::max (0, position / lfoSlotSize);

    switch (position < 0 ? parameterOfLfo1 : Parameter::lfo1Shape1 + position % lfoSlotSize)
    {
        case Parameter::lfo1ClockActive: lfo.setParameter (MultiLFO::tempoSync, value); break;
        case Parameter::lfo1MonoActive:  lfo.setParameter (MultiLFO::songLock, value); break;
        case Parameter::lfo1SlotCount:   lfo.setParameter (MultiLFO::highestStage, value); break;
        case Parameter::lfo1Delay:       lfo.setParameterFrom0to1 (MultiLFO::delay, value); break;
        case Parameter::lfo1Fade:        lfo.setParameterFrom0to1 (MultiLFO::fade, value); break;
        case Parameter::lfo1SlotBlend:   lfo.setParameterFrom0to1 (MultiLFO::selectedStage, value); break;

        case Parameter::lfo1Level:
            if (number < 2) // The others have no level, and play at the full one.
                lfo.setParameter (MultiLFO::level, value);
            break;

        case Parameter::lfo1Shape1:      lfo.setParameter (MultiLFO::indexOf (slot, MultiLFO::shape), (float) choose (lfoShapes, value)); break;
        case Parameter::lfo1ClockRate1:  lfo.setParameter (MultiLFO::indexOf (slot, MultiLFO::clockLength), toMidiClocks (value)); break;
        case Parameter::lfo1Rate1:       lfo.setParameterFrom0to1 (MultiLFO::indexOf (slot, MultiLFO::rateNormalised), value); break;
        case Parameter::lfo1StartPhase1: lfo.setParameterFrom0to1 (MultiLFO::indexOf (slot, MultiLFO::startPhase), value); break;
        case Parameter::lfo1Symmetry1:   lfo.setParameterFrom0to1 (MultiLFO::indexOf (slot, MultiLFO::symmetry), value); break;
        case Parameter::lfo1Depth1:      lfo.setParameterFrom0to1 (MultiLFO::indexOf (slot, MultiLFO::depth), value); break;
        default: break;
    }
}

void VoiceModulation::updateEnvelope (int number, int parameterOfEnvelope1, float value)
{
    auto& envelope = number < ModulationPlan::numEnvelopes ? *envelopes[(std::size_t) number] : amplitude;
    // The parameters of the stages lie in the same order here as in Envelope, so one offset serves
    // for both, and no case is needed for each of them.
    const auto stageParameter = parameterOfEnvelope1 - Parameter::env1Rate00;

    if (stageParameter >= 0 && stageParameter < 32 * (int) Envelope::numStageParameters)
        return envelope.setParameterFrom0to1 ((std::size_t) (Envelope::firstStage + stageParameter), value);

    switch (parameterOfEnvelope1)
    {
        case Parameter::env1SustainStage:      envelope.setParameter (Envelope::sustainStage, value); break;
        case Parameter::env1StageCount:        envelope.setParameter (Envelope::finalStage, value); break;
        case Parameter::env1SustainLoopStart:  envelope.setParameter (Envelope::sustainLoopStart, value); break;
        case Parameter::env1SustainLoopActive: envelope.setParameter (Envelope::sustainLoop, value); break;
        case Parameter::env1ReleaseLoopStart:  envelope.setParameter (Envelope::releaseLoopStart, value); break;
        case Parameter::env1ReleaseLoopActive: envelope.setParameter (Envelope::releaseLoop, value); break;
        case Parameter::env1AllRates:          envelope.setParameterFrom0to1 (Envelope::allRates, value); break;
        case Parameter::env1DecayRates:        envelope.setParameterFrom0to1 (Envelope::decayRates, value); break;
        case Parameter::env1ReleaseRates:      envelope.setParameterFrom0to1 (Envelope::releaseRates, value); break;
        default: break;
    }
}

// Turns controllers, macros and pedals into sources, and handles modifiers and the glide's rate.
// Parameters without a case end here without effect, but update still reports them to the
// listener.
void VoiceModulation::updateSource (int parameter, float value)
{
    if (parameter >= Parameter::macroPolarity (0) && parameter <= Parameter::macro (31))
    {
        // A macro and its polarity give the same number, so a change of either works out the
        // source again. A macro at 0.25 is passed on as 0.25, or as 2 * 0.25 - 1 = -0.5 if it goes
        // both ways.
        const auto number = (parameter - Parameter::macroPolarity (0)) % 32;
        const auto macro = getValue (Parameter::macro (number));
        const auto goesBothWays = getSetValue (Parameter::macroPolarity (number)) >= 0.5f;
        return setSource (ModulationSource::macro1 + number, goesBothWays ? 2.0f * macro - 1.0f : macro);
    }

    if (parameter >= Parameter::modifierSourceA (0) && parameter <= Parameter::modifierResult (numModifiers - 1))
    {
        const auto number = (parameter - Parameter::modifierSourceA (0)) / modifierSize;

        // Only another operation restarts a modifier, so its state outlasts updates that change
        // nothing. Its inputs and its constant need no action here, as runModifiers reads them in
        // each step. That it runs also means that the array of modifiers exists.
        if (parameter == Parameter::modifierOperation (number) && running.has (ModulationSource::modifier1 + number)
            && (*modifiers)[(std::size_t) number].getOperation() != getOperation (number))
            startModifier (number);

        return;
    }

    // A pedal that isn't active counts as 0, wherever it stands. Either of the two parameters
    // brings the source up to date.
    const auto getPedal = [this] (int pedal, int isActive) { return getSetValue (pedal) * getSetValue (isActive); };

    switch (parameter)
    {
        case Parameter::pressure:  setSource (ModulationSource::channelPressure, value); break;
        // The middle position of 0.5 becomes 0, and the ends become -1 and 1.
        case Parameter::pitchBend: setSource (ModulationSource::pitchBend, 2.0f * value - 1.0f); break;
        case Parameter::modWheel:  setSource (ModulationSource::modWheel, value); break;
        case Parameter::breath:    setSource (ModulationSource::breath, value); break;
        case Parameter::foot:      setSource (ModulationSource::foot, value); break;
        case Parameter::glideRate: glide.setParameterFrom0to1 (RampDown::step, value); break;

        case Parameter::sustainPedal:
        case Parameter::sustainPedalActive:
            setSource (ModulationSource::sustain, getPedal (Parameter::sustainPedal, Parameter::sustainPedalActive));
            break;

        case Parameter::sostenutoPedal:
        case Parameter::sostenutoPedalActive:
            setSource (ModulationSource::sostenuto, getPedal (Parameter::sostenutoPedal, Parameter::sostenutoPedalActive));
            break;

        default: break;
    }
}

} // namespace fennik
