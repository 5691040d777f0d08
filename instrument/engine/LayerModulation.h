#pragma once

#include "instrument/engine/VoiceModulation.h"

#include <optional>

namespace fennik
{

/** What moves in a layer without a voice.

    It keeps monophonic LFOs going between notes, so that a slow sweep is where it should be when the next one comes. It moves the
    settings of the layer's effects and arpeggiator, and the LFOs that displays show. Where one of these is asked for it runs all the
    time, else not at all. Notes are its leaders: their monophonic LFOs and shared envelopes count here, too.

    Like that of a voice it works in steps of 16 samples, which begin with the first note after a silence. As a rule it makes them when
    the notes have rendered a stretch. Only where it depends on them step by step, or they on it, stretches are as short as its steps.
*/
class LayerModulation final : private VoiceModulation::Listener
{
public:
    class Listener
    {
    public:
        virtual ~Listener() = default;

        /** A setting of an effect or of the arpeggiator may have another value from this time on, by the synthesizer's clock. */
        virtual void settingMoved (int parameter, std::int64_t time) = 0;
    };

    LayerModulation (AurikSynthesizer&, const ParameterValues&, Listener&);

    void prepare (float sampleRate);

    /** After a change of the matrix, of a modifier, or of who looks at the displays. */
    void updatePlan (bool isWatched);
    static bool dependsOn (std::size_t parameter) noexcept;

    /** The envelopes that the notes have to run for the layer, after updatePlan. */
    ModulationSource::Set getSharedEnvelopes() const noexcept;

    /** A note begins where there was silence. So does a step. */
    void start (const NoteStart&);

    /** The last note has ended, at this time on the synthesizer's clock. */
    void end (std::int64_t time, const VoiceModulation& note);

    /** Whether a step has to be made before the notes go on. */
    bool isStepDue() const noexcept;

    /** Whether modulation makes a monophonic LFO run otherwise in each note, so that each step has to bring them together. */
    bool doNotesDriftApart() const noexcept          { return hasWanderingLfo; }

    /** Before a stretch: follows the events, makes the step that is due, and answers how long the stretch may be. The leader is the
        latest note that sounds, if any. */
    std::size_t beginStretch (const VoiceModulation* leader);

    /** After a stretch: makes the steps up to this time. */
    void advance (std::int64_t time, const VoiceModulation* leader);

    /** With what modulation adds to it. */
    float getValue (int parameter) const noexcept    { return modulation.has_value() ? modulation->getValue (parameter) : values[(std::size_t) parameter]; }

    /** Null while nothing has needed it. */
    const VoiceModulation* get() const noexcept      { return modulation.has_value() ? &*modulation : nullptr; }

private:
    void parameterMoved (int parameter) override;
    bool hasToKeepPace() const noexcept;
    void makeStep (const VoiceModulation* leader);

    bool isMonophonic (int lfo) const noexcept       { return values[(std::size_t) SoundParameter::lfoMonoActive (lfo)] >= 0.5f; }
    bool isShared (int envelope) const noexcept      { return values[(std::size_t) SoundParameter::envTrigger (envelope)] >= 1.0f; }

    AurikSynthesizer& synthesizer;
    const ParameterValues& values;
    Listener& listener;

    float sampleRate = 44100.0f;
    ModulationPlan plan;
    bool isNeeded = false, keepsPace = false, hasWanderingLfo = false;
    std::optional<VoiceModulation> modulation;

    std::int64_t present = 0, nextStep = 0; ///< by the synthesizer's clock
    std::int64_t samplesAhead = 0; ///< by which steps have come too early, as notes don't wait for them: they will rest so much longer
};

} // namespace fennik
