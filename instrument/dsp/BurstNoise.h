#pragma once

#include "AudioObject.h"
#include "RandomSequence.h"

namespace fennik
{

/** Random values that are each held for a random time: crackling when they are sparse, noise when every sample is new. */
class BurstNoise : public AudioObject
{
public:
    enum Parameter
    {
        densityPitch = 0, ///< MIDI note: half its frequency is how often a value is new
        density = 1,      ///< follows from it; 1 renews every sample
        accumulator = 2,  ///< grows by random parts of the density; a value is new when it reaches 1
        frequencyScale = 4,
        heldValue = 5
    };

    bool wantsNoteEvents() const final { return true; }
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const final;
    void setParameter (std::size_t index, float value) final;

protected:
    BurstNoise();

    /** A note begins with this value. */
    void start (float firstValue) noexcept;

    /** Hands each held value to the output function, which returns what is heard. Values lie between the level and -level. */
    template <class Output>
    void processWith (float* out, std::size_t numSamples, float level, Output&& output);

private:
    RandomSequence random { 0.0f };
    bool dirty = true;
};

class WhiteBurstNoise final : public BurstNoise
{
public:
    void noteOn (std::int64_t, int, int, int, int, float, float) override { start (1.0f); }
    void processChannel (const float* in, float* out, std::size_t numSamples) override;
};

/** The same through three one-pole filters side by side, which together fall by about 3 dB an octave, at the same frequencies
    for every sample rate.
*/
class PinkBurstNoise final : public BurstNoise
{
public:
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    void noteOn (std::int64_t, int, int, int, int, float, float) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

private:
    static constexpr float level = 0.2f;

    struct OnePole
    {
        float pole, gain;
    };

    static constexpr OnePole lowAt44100 { 0.99765f, 0.099046f }, middleAt44100 { 0.963f, 0.2965164f }, highAt44100 { 0.57f, 1.0526913f };

    OnePole lowFilter = lowAt44100, middleFilter = middleAt44100, highFilter = highAt44100;
    float low = 0.0f, middle = 0.0f, high = 0.0f;
};

} // namespace fennik
