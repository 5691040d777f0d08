#pragma once

#include "effects/framework/LinearRamp.h"

#include <array>
#include <vector>

namespace corvane
{

/** Transposes stereo frames with grains: read positions that move through the last 40 ms. Before a grain reaches its end,
    another one starts at the opposite end and takes over within 12 ms. Without a transposition a single grain rests 20 ms
    behind the input.
*/
class PitchShifter
{
public:
    static constexpr double longestDelaySeconds = 0.04;

    void prepare (double sampleRate);

    /** Forgets the past signal and starts with the last transposition, from the position of rest. The next signal fades
        in, as it may begin in the middle of a sound.
    */
    void reset() noexcept;

    void setSemitones (float semitones) noexcept;
    void process (float* frames, int count) noexcept;

private:
    static constexpr int maxRun = 64;
    using Run = std::array<float, 2 * maxRun>;

    int getFramesToNextStage (double step) const noexcept;
    void processRun (float* frames, int count, double step) noexcept;
    void write (const float* frames, int count) noexcept;
    void readGrain (double place, double step, int count, Run&) const noexcept;

    std::vector<float> memory; ///< a ring with its first frame a second time at the end
    int mask = 0, writeIndex = 0;

    /** Of the newer grain, in frames behind the input. The older one is `spacing` further behind, and sounds while the
        newer one's position is below `fadeLength`.
    */
    double position = 0.0;
    double restPosition = 0.0, fadeLength = 0.0, spacing = 0.0;

    LinearRamp speed; ///< of the grains, in frames per frame
    LinearRamp rest;  ///< how far the resting grain has replaced those that came to a halt elsewhere
    LinearRamp onset;
};

} // namespace corvane
