#pragma once

#include "effects/framework/LinearRamp.h"

namespace corvane
{

/** Drive -> mean of N samples, held for N -> quantiser -> clip, fold or wrap at a level -> mix with the dry signal. */
class BitCrusher
{
public:
    enum class ClipMode { clip, fold, wrap };

    struct Settings
    {
        float driveGain, bits, downsampling, clipLevel;
        ClipMode clipMode;
        float wetGain, dryGain;
    };

    /** Jumps to the settings that were last set. */
    void prepare (double sampleRate) noexcept;

    /** New values are reached in equal steps within 10 ms; Bits and Downsampling pass through whole numbers. */
    void set (const Settings&) noexcept;

    /** Works in place; `right` may be null. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    struct Channel
    {
        float held = 0.0f, sum = 0.0f;
    };

    static constexpr int stretch = 64;
    using HeldValues = float[2][stretch];

    template <ClipMode>
    void process (float* const* samples, int numChannels, int numSamples) noexcept;

    template <ClipMode>
    void processSteady (float* const* samples, int numChannels, int numSamples) noexcept;

    template <ClipMode>
    void processRamping (float* const* samples, int numChannels, int numSamples) noexcept;

    void hold (const float* left, const float* right, int numSamples, HeldValues&) noexcept;
    int rampingSamples() const noexcept;

    LinearRamp drive, bits, downsampling, clipLevel, wet, dry;
    ClipMode clipMode = ClipMode::fold;
    Channel channels[2];
    int holdCounter = 0; ///< samples left until the next held value
    int numSummed = 0;   ///< how many samples that value is the mean of; 0 for the first one, which counts as a whole hold
};

} // namespace corvane
