#pragma once

#include "effects/framework/LinearRamp.h"
#include "effects/modulation/common/DcBlocker.h"

#include <vector>

namespace corvane
{

/** A short delay line with feedback for each of two channels, mixed with the dry signal:

        input -> gain -> (+) -> limit -> delay line -+-> wet
                          ^                          |
                          +-------- feedback <-------+

    Both delays follow one control signal sample by sample.
*/
class Flanger
{
public:
    struct Settings
    {
        float inputDb;
        float delaySeconds;     ///< up to 0.01
        float depth;            ///< 1 lets the control signal move the delay from 0 to twice its length
        float feedback, wetGain, dryGain;
    };

    /** Allocates, but not at the rate that it had already. What is set before the first sample holds at once. */
    void prepare (double sampleRate);

    /** New values are reached in equal steps within 10 ms. */
    void set (const Settings&) noexcept;

    /** Works in place. Control values reach from -1 to 1. */
    void process (float* const* channels, const float* control, int numSamples) noexcept;

private:
    static constexpr int chunkSize = 64;

    void processChunk (float* const* channels, const float* control, int numSamples) noexcept;

    LinearRamp inputDb, delaySeconds, depth, feedback, wetGain, dryGain;
    std::vector<Dsp::Frame> line;
    int writeIndex = 0;
    DcBlocker dcBlocker;
    float samplesPerSecond = 0.0f;
};

} // namespace corvane
