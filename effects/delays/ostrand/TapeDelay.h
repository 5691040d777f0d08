#pragma once

#include "TapeHiss.h"
#include "effects/delays/common/CutFilters.h"
#include "effects/delays/common/EchoLines.h"

namespace corvane
{

/** Input gain -> two lines, each fed by its own input and the other one's echo -> hiss -> low and high cut -> mix. */
class TapeDelay
{
public:
    struct Settings
    {
        float inputGain, feedback;
        double leftSeconds, rightSeconds;
        float hissLevel, lowCutHz, highCutHz, wetGain, dryGain;
    };

    /** Room for the longest time and what the tape's unsteadiness adds. */
    static constexpr double longestSeconds = 7.6;

    void prepare (double sampleRate);

    /** Starts anew without a past, and without allocating. */
    void restart() noexcept;

    /** Everything moves without a click; what is set before the first sample holds at once. */
    void set (const Settings&) noexcept;

    /** Works in place. `extraSeconds` holds how far the tape is off its place at each sample, and may be null. */
    void process (float* left, float* right, const float* extraSeconds, int numSamples) noexcept;

private:
    static constexpr int maxChunk = 64;

    void processChunk (float* left, float* right, const float* extraSeconds, int count) noexcept;
    void addHiss (float* frames, int count) noexcept;

    EchoLines lines;
    TapeHiss hiss;
    CutFilters cuts;
    LinearRamp input, hissLevel, wet, dry;
    double rate = 44100.0;
};

} // namespace corvane
