#pragma once

#include "AudioObject.h"

namespace fennik
{

/** Adds an offset with the sign of the signal, and in the end turns the signal itself upside down. */
class DriveFuzz final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        k, ///< normalised 0 to 1: up to 0.25
        mix,
        slope,
        follower, ///< tells silence, which stays silent, from sound
        followerCoefficient,
        lastOutput,
        numParameters
    };

    DriveFuzz();

    void setNumOutputChannels (std::size_t) override {}
    bool wantsNoteEvents() const override { return true; }
    void noteOn (std::int64_t, int, int, int, int, float, float) override { parameters[follower] = 0.0f; }
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;
};

} // namespace fennik
