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

        bool operator== (const Settings&) const noexcept;
    };

    /** Jumps to the settings that were last set. */
    void prepare (double sampleRate) noexcept;

    /** The sound of new settings fades in within 10 ms, over that of the old ones: driven by 50 dB on its way to a lower level,
        a single sound would be louder than both. What is set during a fade waits for its end.
    */
    void set (const Settings&) noexcept;

    /** Works in place; `right` may be null. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    static constexpr int stretch = 64;

    /** The crusher with settings that stay. */
    class Path
    {
    public:
        void reset() noexcept;
        void process (float* left, float* right, int numSamples) noexcept; ///< of at most `stretch` samples

        Settings settings {};

    private:
        struct Channel
        {
            float held = 0.0f, sum = 0.0f; ///< without the drive, so that another path can go on from here
        };

        using HeldValues = float[2][stretch];

        template <ClipMode>
        void process (float* const* samples, int numChannels, int numSamples) noexcept;

        void hold (const float* left, const float* right, int numSamples, HeldValues&) noexcept;

        Channel channels[2];
        int holdCounter = 0; ///< samples left until the next held value
        int numSummed = 0;   ///< how many samples that value is the mean of; 0 for the first one, which counts as a whole hold
    };

    void processFading (float* left, float* right, int numSamples) noexcept;

    Settings wanted {};
    Path path, fadingPath;
    LinearRamp fade { 1.0f }; ///< share of the path in the sound
};

} // namespace corvane
