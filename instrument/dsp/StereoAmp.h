#pragma once

#include "AudioObject.h"

namespace fennik
{

/** Multiplies a signal (input 0) by an amplitude signal (input 1) and places the product between two outputs. New levels and
    positions are reached in 10 ms. */
class StereoAmp final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        level,
        factor,
        pan, ///< from 0, left only, to 1, right only
        leftTarget,
        rightTarget,
        leftCurrent,
        rightCurrent,
        leftIncrement, ///< per sample
        rightIncrement,
        lastLeft,
        lastRight,
        numParameters
    };

    StereoAmp();

    bool wantsNoteEvents() const override { return true; }

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;

    /** The next call starts at its targets. */
    void noteOn (std::int64_t, int, int, int, int, float, float) override { snapRequested = true; }

    void process (const float* const* in, float* const* out, std::size_t numSamples) override;

    /** For a signal with a left and a right side, each of which stays on its own. */
    void processStereo (const float* left, const float* right, const float* amplitude, float* const* out, std::size_t numSamples);

private:
    void startRamp();

    bool snapRequested = false;
    std::size_t rampSamplesLeft = 0;
};

} // namespace fennik
