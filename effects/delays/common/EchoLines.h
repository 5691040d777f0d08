#pragma once

#include "CosineGlide.h"
#include "DelayLine.h"
#include "effects/framework/LinearRamp.h"

#include <array>

namespace corvane
{

/** Two delay lines that feed themselves and each other.

        left  -> (+) -> line -+-> left echo          each (+) also takes:  feedback x the side's own echo
        right -> (+) -> line -+-> right echo                               cross feedback x the other side's echo
*/
class EchoLines
{
public:
    struct Side
    {
        double delaySeconds;            ///< counts as one sample at least
        float feedback, crossFeedback;  ///< what this side's line takes of its own echo and of the other one
    };

    using Sides = std::array<Side, 2>;

    void prepare (double sampleRate, double longestSeconds);

    /** Starts anew with empty lines, without allocating. */
    void restart() noexcept;

    /** Times glide within 200 ms, feedbacks within 10 ms. What is set before the first sample holds at once. */
    void set (const Sides&) noexcept;

    /** Turns the input of both lines into their echoes. `extraSeconds` is added to both times, sample by sample; it may be
        null.
    */
    void process (float* left, float* right, const float* extraSeconds, int numSamples) noexcept;

    /** How long the echoes of a short sound take to fall by 90 dB; infinite when they don't. */
    static double getTailSeconds (const Sides&) noexcept;

private:
    struct Line
    {
        DelayLine memory;
        CosineGlide samples; ///< the delay
        LinearRamp feedback, crossFeedback;
    };

    static constexpr int maxRun = DelayLine::maxRun;

    void processRun (float* left, float* right, const float* extraSeconds, int count) noexcept;

    std::array<Line, 2> lines;
    double rate = 44100.0, samplesPerSecond = 0.0, longestDelay = 1.0;
};

} // namespace corvane
