#pragma once

#include "FramePair.h"
#include "effects/framework/LinearRamp.h"

namespace corvane
{

/** High cut -> low cut, both of second order with a common resonance, for stereo frames.

    Both are state variable filters and run side by side: while the high cut works on a frame, the low cut works on an
    earlier one.
*/
class CutFilters
{
public:
    void prepare (double sampleRate) noexcept;

    /** Forgets the past signal and jumps to the last settings. */
    void reset() noexcept;

    /** Glides there in 10 ms. At the cutoff itself a filter's gain is the resonance. */
    void set (float lowCutHz, float highCutHz, float resonance) noexcept;

    void process (float* frames, int count) noexcept;

private:
    /** Of both filters; the first frame of a pair belongs to the high cut, the second to the low cut. */
    struct State
    {
        FramePair band {}, low {};
    };

    /** What something is made of; the state counts before the frame (or the two frames) of input. */
    struct Mixture
    {
        FramePair byBand, byLow, byInput, bySecondInput;
    };

    struct Coefficients
    {
        // Over one frame
        Mixture output, bandChange, lowChange;

        // Over two frames, so that the second one doesn't wait for the first
        Mixture secondOutput, bandChangeOfTwo, lowChangeOfTwo;
    };

    static FramePair step (const Coefficients&, FramePair input, State&) noexcept;
    static void stepTwice (const Coefficients&, FramePair& first, FramePair& second, State&) noexcept;

    void design() noexcept;
    void processSteady (float* frames, int count) noexcept;

    double sampleRate = 44100.0;
    LinearRamp highCut, lowCut, damping;
    Coefficients coefficients {};
    State state;
};

} // namespace corvane
