#pragma once

#include "effects/framework/LinearRamp.h"
#include "effects/framework/dsp/StereoFrames.h"

#include <array>
#include <cmath>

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

    struct Cutoffs
    {
        float lowHz, highHz;
    };

    /** The resonance at which a filter is as flat as it can be up to its cutoff. */
    static constexpr float flattest = 0.70710678f;

    /** Glides there in 10 ms; what is set before the first frame holds at once. At the cutoff itself a filter's gain is the resonance. */
    void set (const Cutoffs& left, const Cutoffs& right, float resonance) noexcept;
    void set (float lowCutHz, float highCutHz, float resonance) noexcept;

    void process (float* frames, int count) noexcept;

private:
    /** Of both filters; the first frame of a pair belongs to the high cut, the second to the low cut. */
    struct State
    {
        Dsp::FramePair band {}, low {};
    };

    struct Coefficients
    {
        // From one frame to the next
        Dsp::FramePair keepBand, couple, follow;
        Dsp::FramePair outputDifference, outputBand, outputLow;

        // From one frame to the next but one
        Dsp::FramePair bandByBand, bandByLow, bandByInput;
        Dsp::FramePair lowByBand, lowByLow, lowByInput;
    };

    /** Moves to its target in equal ratios, so that no step is a large one for either filter. */
    class Glide
    {
    public:
        void reset (double sampleRate, double seconds) noexcept { octaves.prepareToStart (sampleRate, seconds); }
        void start() noexcept                                   { octaves.start(); }
        bool hasStarted() const noexcept                        { return octaves.hasStarted(); }
        void finish() noexcept                                  { octaves.jumpTo (octaves.getTarget()); }
        void advance (int frames) noexcept                      { octaves.advance (frames); }
        bool isMoving() const noexcept                          { return octaves.isRamping(); }
        double get() const noexcept                             { return isMoving() ? std::exp2 (octaves.getCurrent()) : target; }

        void setTarget (float newTarget) noexcept
        {
            target = newTarget;
            octaves.setTarget (std::log2 (target));
        }

    private:
        LinearRamp octaves;
        float target = 1.0f;
    };

    template <typename Function>
    void forEachGlide (Function&&) noexcept;

    static Dsp::FramePair step (const Coefficients&, Dsp::FramePair input, State&) noexcept;
    static void stepTwice (const Coefficients&, Dsp::FramePair& first, Dsp::FramePair& second, State&) noexcept;

    bool isGliding() const noexcept;
    void design() noexcept;
    void processSteady (float* frames, int count) noexcept;

    double sampleRate = 44100.0;

    // High cut left and right, low cut left and right
    std::array<float, 4> cutoffHz {};
    std::array<Glide, 4> cutoffs;

    float resonanceOfTarget = 1.0f;
    Glide damping;

    int framesOfStep = 0; ///< left until a glide takes the next design
    Coefficients coefficients {};
    State state;
};

} // namespace corvane
