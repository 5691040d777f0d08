#pragma once

#include "effects/framework/dsp/BiquadCoefficients.h"
#include "effects/framework/dsp/StereoFrames.h"

#include <utility>

namespace Dsp
{

/** One second-order stage at work on two channels.

    It has the response of the biquad that it is given, and glides as a state-variable filter with trapezoidal integrators.
    Their memory only ever loses energy, and so it does under any mixture of two such filters, where the direct forms
    overshoot a million times. To a filter that has little in common with the present one it cross-fades.
*/
class StereoSection
{
public:
    /** A length of 0 jumps. The poles must lie inside the unit circle. During a cross-fade the newest filter waits for its
        end, and then takes as long again.
    */
    void glideTo (const BiquadCoefficients&, int numSamples) noexcept;

    void clear() noexcept;

    /** Filters with one section after the other, which takes less time than a call for each. `at` gives the section of an
        index.
    */
    template <typename At>
    static void processSeries (int numSections, At&& at, Frame*, int count) noexcept;

private:
    /** What the two integrators and the output take of the input and of each other; at first everything passes. */
    struct Weights
    {
        double bandKept = -0.5, cross = 0.5, lowKept = 0.5;
        double bandTaken = 0.5, lowTaken = 0.5;
        double direct = 1.0, fromBand = 0.0, fromLow = 0.0;

        static Weights of (const BiquadCoefficients&) noexcept;

        /** The same integrators with an output that lets everything pass. */
        Weights bypassed() const noexcept { return { bandKept, cross, lowKept, bandTaken, lowTaken, 1.0, 0.0, 0.0 }; }
    };

    /** The integrators' values. */
    struct Memory
    {
        Frame next (Frame in, const Weights&) noexcept;

        Frame band = _mm_setzero_pd(), low = _mm_setzero_pd();
    };

    struct Direct;

    bool isMoving() const noexcept      { return remaining > 0; }
    bool isTransparent() const noexcept { return coefficients.isTransparent(); }

    void startMoving (int numSamples) noexcept;
    void processMoving (Frame*, int count) noexcept;
    void glide (Frame*, int count) noexcept;
    void fade (Frame*, int count) noexcept;

    static constexpr int mostTogether = 4;
    static void processSteady (StereoSection* const* sections, int numSections, Frame*, int count) noexcept;

    static void processAlone (StereoSection&, Frame*, int count) noexcept;

    template <int... indices>
    static void processTogether (StereoSection* const* sections, Frame*, int count,
                                 std::integer_sequence<int, indices...>) noexcept;

    void settle() noexcept;

    Memory memory, leaving; ///< `leaving` is the old filter's in a cross-fade
    BiquadCoefficients coefficients, wanted;
    Weights current, target, step;
    int length = 0, remaining = 0;
    bool isFading = false;
};

template <typename At>
void StereoSection::processSeries (int numSections, At&& at, Frame* frames, int count) noexcept
{
    StereoSection* steady[mostTogether];
    int numSteady = 0;

    const auto processWaiting = [&]
    {
        processSteady (steady, numSteady, frames, count);
        numSteady = 0;
    };

    for (int i = 0; i < numSections; ++i)
    {
        StereoSection& section = at (i);

        if (section.isMoving())
        {
            processWaiting();
            section.processMoving (frames, count);
        }
        else if (! section.isTransparent())
        {
            steady[numSteady++] = &section;

            if (numSteady == mostTogether)
                processWaiting();
        }
    }

    processWaiting();
}

} // namespace Dsp
