#pragma once

#include "effects/framework/dsp/BiquadCoefficients.h"
#include "effects/framework/dsp/StereoFrames.h"

namespace Dsp
{

/** One second-order stage at work on two channels.

    It has the response of the biquad that it is given, but runs as a state-variable filter with trapezoidal integrators.
    Their memory only ever loses energy, and so it does under any mixture of two such filters: a glide from one to the
    other stays free of bursts however far and fast it goes. The direct forms overshoot a million times on the same way.
*/
class StereoSection
{
public:
    /** A length of 0 jumps. The poles must lie inside the unit circle. */
    void glideTo (const BiquadCoefficients&, int numSamples) noexcept;

    void clear() noexcept;
    void process (Frame*, int count) noexcept;

    /** Filters with one after the other, in less time than one by one. */
    static void process (StereoSection* sections, int numSections, Frame*, int count) noexcept;

private:
    /** What the two integrators and the output take of the input and of each other. */
    struct Weights
    {
        double bandKept = 0.0, cross = 0.0, lowKept = 0.0;
        double bandTaken = 0.0, lowTaken = 0.0;
        double direct = 1.0, fromBand = 0.0, fromLow = 0.0;

        static Weights of (const BiquadCoefficients&) noexcept;
        bool isTransparent() const noexcept { return direct == 1.0 && fromBand == 0.0 && fromLow == 0.0; }
    };

    struct Memory
    {
        Frame band, low;
    };

    struct Running;

    void glide (Frame*, int count) noexcept;
    void settle() noexcept;

    Memory memory { _mm_setzero_pd(), _mm_setzero_pd() };
    Weights current, target, step;
    int remaining = 0;
};

} // namespace Dsp
