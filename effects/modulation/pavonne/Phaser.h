#pragma once

#include "effects/framework/LinearRamp.h"
#include "effects/modulation/common/DcBlocker.h"

#include <array>

namespace corvane
{

/** A chain of first-order allpass stages for each of two channels, with its output fed back into its input:

        input -> (+) -> stage 1 -> ... -> stage n -+-> wet
                  ^                                |
                  +------ feedback <- limit -------+

    Where the chain turns the phase by half a cycle, the mix with the dry signal has a notch. All stages share one
    corner frequency, which follows a control signal sample by sample. However fast it moves, a stage gives out no more
    energy than it took in, so that the loop always dies away.
*/
class Phaser
{
public:
    static constexpr int maxStages = 12;

    /** At full feedback a tone in the loop would grow without end, and never die away. */
    static constexpr float strongestFeedback = 0.995f;

    struct Settings
    {
        int numStages;
        float floorHz, ceilingHz;   ///< a floor above the ceiling holds the sweep at the ceiling
        float feedback, wetGain, dryGain;
    };

    /** What is set before the first sample holds at once. */
    void prepare (double sampleRate) noexcept;

    /** New values are reached within 10 ms, frequencies in equal musical steps. Stages fade in or out in turn, within 20 ms. */
    void set (const Settings&) noexcept;

    /** Works in place. The control value -1 stands for the floor, 1 for the ceiling. */
    void process (float* const* channels, const float* control, int numSamples) noexcept;

private:
    static constexpr int chunkSize = 64;

    struct Chain
    {
        std::array<Dsp::Frame, maxStages> memories {};
        Dsp::Frame output {};
        DcBlocker dcBlocker;
    };

    void processChunk (float* const* channels, const float* control, int numSamples) noexcept;

    LinearRamp numStages, floorOctave, ceilingOctave, feedback, wetGain, dryGain;
    Chain chain;
    float sampleRateOctave = 0.0f;  ///< log2, as the two others
};

} // namespace corvane
