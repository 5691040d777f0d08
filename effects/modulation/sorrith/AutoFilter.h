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

    /** Jumps to the settings that were last set. */
    void prepare (double sampleRate) noexcept;

    /** New values are reached in equal steps within 10 ms. A new sound, which a new shape always is, starts with an empty filter
        and fades in: on the way from one to the other, a resonance can bang. False while another one still fades in; it then has
        to be set again.
    */
    bool set (const Settings&, bool isNewSound = false) noexcept;

    /** Works in place. Control values reach from -1 to 1. */
    void process (float* const* channels, const float* const* controls, int numSamples) noexcept;

private:
    static constexpr int chunkSize = 64;

    /** The filter with a shape that stays. */
    class Path
    {
    public:
        /** Empties the filter and jumps to the settings that were last set. */
        void prepare (double sampleRate) noexcept;
        void set (const Settings&) noexcept;
        void process (float* const* channels, const float* const* controls, int numSamples) noexcept; ///< a chunk at most

        Shape shape = Shape::lowPass;

    private:
        struct Integrators
        {
            float first = 0.0f, second = 0.0f;
        };

        LinearRamp cutoff, depth, q, wetGain, dryGain;
        std::array<Integrators, 2> integrators;
        float lowestOctave = 0.0f;  ///< log2 of 20 Hz in cycles per sample
    };

    void processFading (float* const* channels, const float* const* controls, int numSamples) noexcept;

    Path path, fadingPath;
    LinearRamp fade { 1.0f }; ///< share of the path in the sound
    std::array<float, 2> lastControls {}; ///< before the fade
    double rate = 44100.0;
};

} // namespace corvane
