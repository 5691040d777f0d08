#pragma once

#include "ReverbMemory.h"
#include "StereoEffect.h"
#include "StereoOnePole.h"

#include <type_traits>

namespace fennik
{

/** What the three reverbs share.

    input -> pre-delay -> the reverb's own network -> wet level -> + the rest of the input

    A new pre-delay fades in. A new size ends the old tail within a moment and starts from silence.
*/
class ReverbBase : public StereoEffect
{
public:
    enum Parameter
    {
        mix,
        preDelay, ///< seconds, up to 1
        size
    };

    void reset() final;
    void prepare (std::size_t newBlockSize, float newSampleRate) final;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) final;

protected:
    using Steps = std::array<float, stepSize>;

    /** Where a stage takes its input, and below it, where it leaves its output. */
    struct DelayStage
    {
        int write = ReverbMemory::top, read = ReverbMemory::top;
    };

    /** From this index on, the controls are the four cutoffs (high cut, low cut, high damping, low damping) and the pan. */
    ReverbBase (std::size_t indexOfCutoffs, NanReporter&);

    /** Places the stages for a size from 0 to 1 at the present sample rate, and returns the lowest place that they reach. */
    virtual int updateDelayLengths (float newSize) = 0;

    /** Sets the target gains, which follow from the controls and the places. */
    virtual void updateCoefficients() = 0;

    /** Replaces the input by what the network answers. */
    virtual void processNetwork (Step& sound, std::size_t numSamples) = 0;

    /** Calls run (sound, count), where the count of a full step is a constant, so that its loops become vector code. */
    template <class Run>
    static void inFullSteps (Step& sound, std::size_t numSamples, Run&& run)
    {
        if (numSamples == stepSize)
            run (sound, std::integral_constant<std::size_t, stepSize>());
        else
            run (sound, numSamples);
    }

    /** What a network counts in samples holds up to 48 kHz, and grows with higher rates, so that a room stays the same. */
    float getGrowth() const noexcept { return std::max (sampleRate / 48000.0f, 1.0f); }

    /** Some samples below a place, and at least 16 long. */
    static DelayStage makeStage (int write, float length) noexcept;

    /** Leaves its output at the stage's lower end. Arriving is what has come down there, maybe changed on its way. */
    template <class Count>
    void allPass (const DelayStage& stage, float gain, const float* arriving, Count count) noexcept
    {
        auto* __restrict upper = memory.at (stage.write);
        auto* __restrict lower = memory.at (stage.read);
        Steps delayed;
        std::copy_n (arriving, stepSize, delayed.begin());

        for (std::size_t i = 0; i < count; ++i)
        {
            upper[i] -= gain * delayed[i];
            lower[i] = gain * upper[i] + delayed[i];
        }

        memory.hasWritten (stage.write);
        memory.hasWritten (stage.read);
    }

    void addTap (Steps& sum, const DelayStage& tap, float gain) const noexcept
    {
        const auto* heard = memory.at (tap.read);

        for (std::size_t i = 0; i < stepSize; ++i)
            sum[i] += gain * heard[i];
    }

    /** Takes highs and lows from two places of the loop. */
    template <class Count>
    void damp (Steps& first, Steps& second, Count count) noexcept
    {
        filter (highDampingFilter, lowDampingFilter, first, second, count);
    }

    template <class Count>
    void cutOutput (Step& sound, Count count) noexcept
    {
        filter (highCutFilter, lowCutFilter, sound.left, sound.right, count);
    }

    /** All four filters in a row. */
    template <class Count>
    void cutInput (Steps& samples, Count count) noexcept
    {
        Steps unused {};
        filter (highCutFilter, lowCutFilter, samples, unused, count);
        filter (highDampingFilter, lowDampingFilter, samples, unused, count);
    }

    /** By the number of the stage or tap. They glide to their targets. */
    static constexpr std::size_t maxStages = 28;
    std::array<float, maxStages> gains {}, targetGains {};

    ReverbMemory memory;
    StereoOnePole highCutFilter, lowCutFilter, highDampingFilter, lowDampingFilter;

private:
    template <class Count>
    static void filter (StereoOnePole& high, StereoOnePole& low, Steps& first, Steps& second, Count count) noexcept
    {
        auto h = high, l = low;

        for (std::size_t i = 0; i < count; ++i)
        {
            const auto filtered = h.lowPass (l.highPass (Stereo { first[i], second[i] }));
            first[i] = filtered[0];
            second[i] = filtered[1];
        }

        high = h;
        low = l;
    }

    void settle() final;
    void processStep (Step& sound, StepPart) final;
    std::size_t getMemoryLength() const final { return memory.getSize() + leftPreDelay.getSize(); }

    void rebuild();
    void updateLevels();
    void moveControls();
    void delay (Step& sound, StepPart);
    int getWantedPreDelay() const;

    const std::size_t cutoffs, pan;

    ReverbMemory leftPreDelay, rightPreDelay;
    int preDelaySamples = 0, nextPreDelaySamples = 0; ///< while they differ, the sound fades from one to the other
    float preDelayFade = 0.0f;

    FilterValue leftWet, rightWet;
    GlideCurve levelGlide { 1e-2f };
    float networkInput = 1.0f, tail = 1.0f; ///< levels, both 1 but for the moments around a new size
    bool sizeChanged = false, gainsChanged = false, isTailEnding = false;
};

} // namespace fennik
