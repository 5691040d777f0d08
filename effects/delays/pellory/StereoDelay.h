#pragma once

#include "effects/delays/common/CutFilters.h"
#include "effects/delays/common/EchoLines.h"

namespace corvane
{

/** A source for each line -> input gain -> two lines that feed each other -> pan -> low and high cut of each output -> mix. */
class StereoDelay
{
public:
    enum class Source { off, left, right, sum, difference };

    struct Side
    {
        EchoLines::Side line;
        Source source;
        float pan;                      ///< of this line's echo: -1 is left, 1 is right, at 0 both sides get all of it
        CutFilters::Cutoffs cuts;       ///< of this output
    };

    struct Settings
    {
        float inputGain, wetGain, dryGain;
        std::array<Side, 2> sides;
    };

    static constexpr double longestSeconds = 5.0;

    void prepare (double sampleRate);

    /** Starts anew without a past, and without allocating. */
    void restart() noexcept;

    /** Everything moves without a click; what is set before the first sample holds at once. */
    void set (const Settings&) noexcept;

    /** Works in place. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    static constexpr int maxChunk = 64;

    struct Channel
    {
        LinearRamp fromLeft, fromRight; ///< what the line takes of both inputs
        LinearRamp pan;
    };

    void processChunk (float* left, float* right, int count) noexcept;

    std::array<Channel, 2> channels;
    EchoLines lines;
    CutFilters cuts;
    LinearRamp wet, dry;
    double rate = 44100.0;
};

} // namespace corvane
