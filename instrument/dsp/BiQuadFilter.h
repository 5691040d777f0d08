#pragma once

#include "AudioObject.h"
#include "SmoothedValues.h"

#include <complex>

namespace fennik
{

/** A band of an equaliser, or a plain second-order filter, for one channel. New settings glide, a step in each block. */
class BiQuadFilter final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        cutoff, ///< half the angle that a sample covers, in radians; normalised: the part of the sample rate
        resonance,
        gain, ///< 1 is 20 dB
        type = 4,
        lastOutput,
        numParameters
    };

    enum class Type
    {
        lowShelf,
        highShelf,
        peak,
        lowPass,
        bandPass,
        highPass,
        notch,
        firstOrderLowPass,
        firstOrderHighPass
    };

    BiQuadFilter();

    void reset() override;
    bool wantsNoteEvents() const override { return true; }
    void prepare (std::size_t newBlockSize, float newSampleRate) override;
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    void noteOn (std::int64_t, int, int, int, int, float, float) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

    /** Whether a band of an equaliser is at rest in its middle, where it lets everything pass as it is. */
    bool isNeutral() const { return currentType <= Type::peak && gainRamp.current == 0.0f && gainRamp.target == 0.0f; }

    /** Sends a channel through four filters that lie one behind the other, in the time of two. */
    static void processFourInSeries (BiQuadFilter* filters, const float* in, float* out, std::size_t numSamples);

    /** Whether low-pass, band-pass and high-pass have a resonance. */
    void setResonantBands (bool shouldHaveResonance);

    /** What the filter does to this part of the sample rate once it has reached its settings. It takes them at once. */
    std::complex<float> getResponse (float frequency);

private:
    /** Of the analogue filter (n2 s^2 + n1 s + n0) / (d2 s^2 + d1 s + d0), where s = i tan (half the angle of a sample) */
    struct Design
    {
        double n2, n1, n0, d2, d1, d0;
    };

    Design design() const;
    bool isGliding() const;
    void jumpToTargets();
    bool advanceGlides();
    void updateLoop();

    Design current {};

    /** How much the input and the integrators contribute to the output. In a glide this moves with each sample. */
    struct Parts
    {
        float direct = 1.0f, from1 = 0.0f, from2 = 0.0f;

        void operator+= (const Parts& o) { direct += o.direct, from1 += o.from1, from2 += o.from2; }

        Parts getStepTo (const Parts& end, std::size_t numSteps) const
        {
            const float part = 1.0f / (float) numSteps;
            return { (end.direct - direct) * part, (end.from1 - from1) * part, (end.from2 - from2) * part };
        }
    };

    /** Two integrators in a loop, each with its trapezium rule. Whatever the settings do, they don't burst. */
    struct Loop
    {
        float keep1 = 1.0f, keep2 = 1.0f, exchange = 0.0f, follow = 0.0f;
        Parts parts;
        float integrator1 = 0.0f, integrator2 = 0.0f;

        float next (float x)
        {
            const float y = parts.direct * x + (parts.from1 * integrator1 + parts.from2 * integrator2), previous = integrator1;
            integrator1 = keep1 * previous + (exchange * x - exchange * integrator2);
            integrator2 = keep2 * integrator2 + (follow * x + exchange * previous);
            return y;
        }
    };

    template <std::size_t numFilters>
    static void processInSeries (BiQuadFilter* filters, const float* in, float* out, std::size_t numSamples);

    Loop loop;
    RampValue cutoffRamp, resonanceRamp, gainRamp;
    Type currentType = Type::lowPass;
    bool jumpPending = true, resonantBands = false;
};

} // namespace fennik
