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

    /** What the clip stage makes of a sample; the level is positive. */
    static float shape (float sample, float level, ClipMode) noexcept;

private:
    struct Channel
    {
        float held = 0.0f, sum = 0.0f;
    };

    template <int numChannels, bool isSteady>
    void process (float* const* samples, int numSamples) noexcept;

    bool isSteady() const noexcept;

    LinearRamp drive, bits, downsampling, clipLevel, wet, dry;
    ClipMode clipMode = ClipMode::fold;
    Channel channels[2];
    int holdCounter = 0; ///< samples left until the next held value
};

} // namespace corvane
