#pragma once

#include "AudioObject.h"
#include "Denormals.h"
#include "NanReporter.h"

#include <complex>

namespace fennik
{

/** A first-order low-pass or high-pass for one channel. */
class OnePole final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        cutoff, ///< part of the sample rate, up to 0.5
        mode, ///< a high-pass where it rounds to 1, else a low-pass
        numParameters
    };

    OnePole() : AudioObject (numParameters) {}

    void setNumOutputChannels (std::size_t) override {}

    void reset() override { x1 = y1 = 0.0f; }
    bool wantsNoteEvents() const override { return true; }
    void noteOn (std::int64_t, int, int, int, int, float, float) override { reset(); }
    void setParameter (std::size_t index, float value) override;

    void processChannel (const float* in, float* out, std::size_t numSamples) override;

    /** What the filter does to this part of the sample rate. */
    std::complex<float> getResponse (float frequency) const
    {
        const auto previous = std::polar (1.0f, -6.2831853f * frequency);
        return (b0 + b1 * previous) / (1.0f - pole * previous);
    }

    float processSample (float x) override
    {
        y1 = withoutDenormals (b0 * x + b1 * x1 + pole * y1);
        x1 = x;

        if (reporter.checkValue (y1))
            reset();

        return y1;
    }

private:
    inline static NanReporter reporter { "OnePole" };

    float b0 = 0.0f, b1 = 0.0f, pole = 1.0f;
    float x1 = 0.0f, y1 = 0.0f;
};

} // namespace fennik
