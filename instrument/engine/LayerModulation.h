#pragma once

#include "instrument/engine/VoiceModulation.h"

#include <array>
#include <optional>

namespace fennik
{

/** What moves in a layer without a voice.

    It keeps monophonic LFOs going between notes, so that a slow sweep is where it should be when the next one comes. It moves the
    settings of the layer's effects and arpeggiator, and the LFOs that displays show. Where one of these is asked for it runs all the
    time, else not at all. Notes are its leaders: their monophonic LFOs and shared envelopes count here, too.
*/
class LayerModulation final : private VoiceModulation::Listener
{
public:
    class Listener
    {
    public:
        virtual ~Listener() = default;

        /** A setting of an effect or of the arpeggiator may have another value than before. */
        virtual void settingMoved (int parameter) = 0;
    };

    LayerModulation (AurikSynthesizer&, const ParameterValues&, Listener&);

    void prepare (float sampleRate);

    /** After a change of the matrix, of a modifier, or of who looks at the displays. */
    void updatePlan (bool isWatched);
    static bool dependsOn (std::size_t parameter) noexcept;

    /** The envelopes that the notes have to run for the layer, after updatePlan. */
    ModulationSource::Set getSharedEnvelopes() const noexcept;

    /** A note begins where there was silence. */
    void start (const NoteStart&);

    /** Lets the time of a block pass. The leader is the latest note that sounds, if any. */
    void advance (std::size_t numSamples, const VoiceModulation* leader);

    bool movesSettings() const noexcept              { return isMovingSettings; }

    /** With what modulation adds to it. */
    float getValue (int parameter) const noexcept    { return modulation.has_value() ? modulation->getValue (parameter) : values[(std::size_t) parameter]; }

    /** Null while nothing has needed it. */
    const VoiceModulation* get() const noexcept      { return modulation.has_value() ? &*modulation : nullptr; }

private:
    void parameterMoved (int parameter) override;

    AurikSynthesizer& synthesizer;
    const ParameterValues& values;
    Listener& listener;

    float sampleRate = 44100.0f;
    ModulationPlan plan;
    bool isNeeded = false, isMovingSettings = false;
    std::optional<VoiceModulation> modulation;
    std::size_t samplesLeft = 0; ///< that don't make a step yet
};

} // namespace fennik
