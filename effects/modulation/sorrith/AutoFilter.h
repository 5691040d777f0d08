#pragma once

#include "effects/framework/LinearRamp.h"

#include <array>

namespace corvane
{

/** A resonant two-pole filter for each of two channels, whose cutoff follows a control signal sample by sample, mixed
    with the dry signal.

    The filter is a state-variable one with trapezoidal integrators: it keeps its resonance up to half the sample rate
    and stays calm however fast the cutoff moves.
*/
class AutoFilter
{
public:
    enum class Shape { lowPass, highPass, bandPass };

    struct Settings
    {
        Shape shape;
        float cutoff;   ///< 0 to 1 stands for 20 Hz to 20 kHz, in equal musical steps
        float depth;    ///< how far a control value of 1 moves the cutoff, twice over
        float q, wetGain, dryGain;
    };

    /** Starts without a past. What is set before the first sample holds at once. */
    void prepare (double sampleRate) noexcept;

    /** New values are reached in equal steps within 10 ms. */
    void set (const Settings&) noexcept;

    /** Works in place. Control values reach from -1 to 1. */
    void process (float* const* channels, const float* const* controls, int numSamples) noexcept;

private:
    static constexpr int chunkSize = 64;

    struct Integrators
    {
        float first = 0.0f, second = 0.0f;
    };

    void processChunk (float* const* channels, const float* const* controls, int numSamples) noexcept;

    LinearRamp cutoff, depth, q, wetGain, dryGain;
    LinearRamp highShare, bandShare; ///< of these shapes in the filtered sound; the rest is the low-pass
    std::array<Integrators, 2> integrators;
    float lowestOctave = 0.0f;  ///< log2 of 20 Hz in cycles per sample
};

} // namespace corvane
