/*
 * Keeps two filters and a bent bias from block to block beside the parameters, and clears the
 * filters on each note.
 */
#pragma once

#include "AudioObject.h"
#include "OnePole.h"

namespace fennik
{

/** A soft limit with a bias, between a high-pass and a low-pass. */
class DriveTube final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        gain, ///< normalised 0 to 1: 1 to 256
        bias,
        // The last sample of the latest block that wasn't empty, after the low-pass.
        lastOutput,
        numParameters
    };

    DriveTube();

    void setNumOutputChannels (std::size_t) override {}
    bool wantsNoteEvents() const override { return true; }
    void noteOn (std::int64_t, int, int, int, int, float, float) override { reset(); }
    void reset() override;
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

private:
    OnePole inputHighPass, outputLowPass;
    // The bias after bend, renewed only in setParameter, so the bias has to be set through that.
    float shapedBias = 0.0f;
};

} // namespace fennik
