#pragma once

#include "instrument/engine/Voice.h"
#include "instrument/engine/VoiceCircuit.h"

#include <optional>

namespace fennik
{

class AurikSynthesizer;

/** One note of one layer, in the time of the host's blocks.

    What sounds is in a circuit, which works in steps of 16 samples. They begin with the note, not with the block; what is left of
    one at a block's end is kept for the next. So the sound doesn't depend on the size of the blocks.

    There are nearly three hundred voices in every instance, most of which never play. Few of them have a circuit before their first
    note.
*/
class AurikVoice final : public Voice
{
public:
    /** Has to be added to the synthesizer before another one is made. */
    explicit AurikVoice (AurikSynthesizer&);

    void prepare (float sampleRate) override;
    void makeReady() override;
    void rehearse (const Sound&) override;
    void setTuning (float noteAInHz) override;
    void setPolyPressure (float) override;
    float getLevel() const override;
    float getPitch() const override;

    /** Lets its modulation be that of the next sample, for the layer to follow, though that isn't rendered yet. */
    void modulateAhead();

    /** Of a voice that plays, or has just ended */
    VoiceModulation& getModulation() noexcept { return circuit->getModulation(); }

    /** Adds the next samples of up to eight voices of one layer to its four channels. They go through their filters side by
        side, which takes little longer than one filter. */
    static void render (Voice* const* voices, int count, float* const* out, std::size_t numSamples);

private:
    void started() override;
    void released() override;
    void fadeOut() override;
    void ended() override;

    std::size_t getTriggerDelay() const;
    std::size_t wait (std::size_t numSamples);
    std::size_t deliver (float* const* out, std::size_t position, std::size_t numSamples);

    AurikSynthesizer& synthesizer;
    const int number; ///< among the synthesizer's voices
    float sampleRate = 44100.0f, tuning = 440.0f;

    std::optional<VoiceCircuit> circuit;
    std::size_t samplesUntilStart = 0;
    std::size_t numDelivered = VoiceCircuit::stepSize; ///< of the circuit's latest step
};

} // namespace fennik
