#pragma once

#include "DelayTap.h"

namespace corvane
{

/** Twenty taps on one delay memory.

    input + feedback -> delay memory -> taps -> sum -> wet gain -> output
    input -> dry gain ----------------------------------------------^

    While no tap is on, the memory stands still. When it goes on, what it held last fades over to the input.
*/
class TapEngine
{
public:
    static constexpr int numTaps = 20;
    static constexpr double longestDelaySeconds = 10.0;

    /** Starts with an empty memory. What is set before the first sample holds at once. */
    void prepare (double sampleRate);

    /** Starts anew without any taps, and doesn't allocate. */
    void restart() noexcept;

    void switchTapOn (int tap, const DelayTap::Settings&) noexcept;
    void switchTapOff (int tap) noexcept;
    void setGains (float wetGain, float dryGain) noexcept;

    /** Works in place. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    void processRun (float* left, float* right, int count) noexcept;
    void mix (float* left, float* right, const float* sum, int count) noexcept;

    DelayMemory memory;
    DelayMemory missedInput; ///< the end of what came in while the memory stood still
    int numMissedFrames = 0, fadeLength = 0;

    std::array<DelayTap, numTaps> taps;
    LinearRamp wet, dry;
    double rate = 44100.0;
    bool isStarting = true;
};

} // namespace corvane
