#pragma once

#include "instrument/dsp/Envelope.h"
#include "instrument/dsp/MultiLFO.h"
#include "instrument/dsp/RampDown.h"
#include "instrument/engine/DelayLines.h"
#include "instrument/engine/ModulationPlan.h"
#include "instrument/engine/Modifier.h"
#include "instrument/engine/Voice.h"

#include <array>
#include <optional>

namespace fennik
{

class AurikSynthesizer;

/** What moves the parameters of a note: its LFOs, envelopes and modifiers, along the routes of its layer's plan.

    It advances in steps of 16 samples, and runs only what the plan needs. Every voice has one for its note. A layer may have one,
    too, that runs without a voice.
*/
class VoiceModulation
{
public:
    static constexpr std::size_t stepSize = 16;

    class Listener
    {
    public:
        virtual ~Listener() = default;

        /** A parameter may have another value than before. Before the first note that goes for all of them. */
        virtual void parameterMoved (int parameter) = 0;
    };

    VoiceModulation (AurikSynthesizer&, float sampleRate, Listener&);

    /** What sounded before, from which a new note may take over the state of modulators. */
    struct Previous
    {
        const VoiceModulation* modulation = nullptr; ///< the same one when a voice goes on with a new note
        bool isNote = false; ///< and not what its layer runs without a voice: only a note has envelopes to go on with
        bool isHeld = false;
    };

    /** Starts a note with the values and the plan of a layer, which stay in use until the next start. */
    void start (const ParameterValues&, const ModulationPlan&, const NoteStart&, const Previous&);

    /** Takes over the values and the plan before the first note does. */
    void rehearse (const ParameterValues&, const ModulationPlan&);

    /** Gives modifiers that delay their memory, with which they start anew in the next step. Null when there is none. */
    void setDelayLines (DelayLines*, int voiceNumber) noexcept;

    /** When the next step begins, by the synthesizer's clock. */
    void setNextStep (std::int64_t time) noexcept          { nextStep = time; }

    /** Runs for a step. */
    void advance();

    /** Runs for the next step already now, for those who follow this note. */
    void advanceAhead();
    bool isAhead() const noexcept                          { return hasAdvanced; }

    /** Takes what controllers and the matrix have moved, without letting time pass. */
    void followControllers();

    void release (float velocity);

    /** Lets the amplitude fall to silence within 10 ms. */
    void fadeOut()                                         { amplitude.fastRelease(); }

    /** Takes the monophonic LFOs and shared envelopes of a note for its own from now on. When there is no note, its LFOs run
        further and its envelopes stay where they are. */
    void accompany (const VoiceModulation* other) noexcept { isAccompanying = true; leader = other; }

    /** Keeps monophonic LFOs together with those of another note of the layer, where modulation makes them run differently. */
    void joinMonophonicLfos (const VoiceModulation&);

    /** Goes on with the monophonic LFOs of a note that ends. */
    void takeMonophonicLfos (const VoiceModulation&);

    //==============================================================================
    /** What the layer has set for a parameter, and what modulation adds to it. */
    float getValue (int parameter) const noexcept
    {
        const auto place = plan->findDestination (parameter);
        return getSetValue (parameter) + (place != ModulationPlan::notModulated ? destinations[(std::size_t) place].offset : 0.0f);
    }

    const ModulationPlan& getPlan() const noexcept         { return *plan; }

    /** One of those that ModulationSource numbers. */
    float getSource (int source) const noexcept            { return sources[(std::size_t) source]; }
    void setSource (int source, float value) noexcept;

    /** The note that sounds at this moment, on its way during a glide. */
    float getPitch() const noexcept                        { return pitch; }

    /** Null when the LFO doesn't run, as nothing reads it. */
    const MultiLFO* findLfo (int number) const noexcept;

    /** The amplitude of the note in each sample of the step, and the envelope that it comes from. */
    const float* getAmplitudes() const noexcept            { return amplitudes.data(); }
    const SampleEnvelope& getAmplitude() const noexcept    { return amplitude; }

private:
    static constexpr int numLfos = ModulationPlan::numLfos, numModifiers = ModulationPlan::numModifiers;

    void followLayer();
    void followValues();
    bool followPlan();
    void followRoutes();

    void updateAll();
    void update (int parameter);
    void updateModulators (int firstParameter, int number);
    void updateModulator (int parameter);
    void updateLfo (int number, int parameterOfLfo1, float value);
    void updateEnvelope (int number, int parameterOfEnvelope1, float value);
    void updateSource (int parameter, float value);
    void updatePitch (float glidePosition);

    void makeModulators();
    void startModulators (const Previous&);
    void startLfo (int number, const VoiceModulation* previous);
    void takeMonophonicLfo (int number, const VoiceModulation& other);
    void followLfo (int number, const MultiLFO& other);
    void advanceAmplitude();
    void advanceLfo (int number);
    void advanceEnvelope (int number);
    bool followEnvelope (int number);
    void startEnvelope (Envelope&, int number, const Previous&);
    void startModifiers();
    void startModifier (int number);
    void runModifiers();
    void prepareEnvelope (Envelope&);

    /** The amplitude follows behind the others. */
    const Envelope* findEnvelope (int number) const noexcept;

    float getSetValue (int parameter) const noexcept       { return (*values)[(std::size_t) parameter]; }
    Modifier::Operation getOperation (int modifier) const noexcept
    {
        return (Modifier::Operation) (int) getSetValue (SoundParameter::modifierOperation (modifier));
    }

    bool isMonophonic (int lfo) const noexcept             { return getSetValue (SoundParameter::lfoMonoActive (lfo)) >= 0.5f; }

    /** All notes of the layer have the same. */
    bool isShared (int envelope) const noexcept            { return getSetValue (SoundParameter::envTrigger (envelope)) >= 1.0f; }

    AurikSynthesizer& synthesizer;
    const float sampleRate;
    Listener& listener;

    DelayLines* delayLines = nullptr;
    int voiceNumber = 0;
    bool areDelayLinesNew = false;

    bool isAccompanying = false;
    const VoiceModulation* leader = nullptr;

    const ParameterValues* values = nullptr;
    const ModulationPlan* plan = nullptr;
    ParameterValues::Moment knownValues = 0;
    std::uint64_t knownPlan = 0;

    NoteStart note;
    float pitch = 60.0f;
    std::int64_t nextStep = 0;
    unsigned numSteps = 0;
    bool isReleased = false, hasAdvanced = false;

    std::array<float, ModulationSource::count> sources {};
    ModulationSource::Set movedSources; ///< since the routes were last followed

    /** Where the plan's routes lead, and what they add there. */
    struct Destination
    {
        int parameter;
        float offset;
    };

    InlineList<Destination, ModulationPlan::numAssignments> destinations;

    alignas (16) std::array<float, stepSize> amplitudes {};
    SampleEnvelope amplitude;
    RampDown glide;

    // The others are made for the first note that needs them.
    ModulationSource::Set running;
    std::array<std::optional<Envelope>, ModulationPlan::numEnvelopes> envelopes;
    std::array<std::optional<MultiLFO>, ModulationPlan::numLfos> lfos;
    std::optional<std::array<Modifier, ModulationPlan::numModifiers>> modifiers;
};

} // namespace fennik
