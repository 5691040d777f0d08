/*
 * Puts JUCE's real-only transforms behind the FFT interface. The in-place methods do the work and
 * the scaling, and the other two pass their data through a temporary buffer of twice the size,
 * which is allocated in each call.
 */
#include "FFT.h"

#include <juce_dsp/juce_dsp.h>

#include <algorithm>
#include <vector>

namespace Ostrake
{

namespace
{

class JuceFFTWrapper final : public FFT
{
public:
    explicit JuceFFTWrapper (int order) : engine (order), size ((std::size_t) engine.getSize()) {}

    void forwardInPlace (float* data) const override
    {
        engine.performRealOnlyForwardTransform (data);
        // These are size / 2 + 1 complex bins. With 1024 samples, a cosine of amplitude 1 comes
        // out as 512, and 512 * 2 / 1024 is 1.
        scale (data, size + 2, 2.0f / (float) size);
    }

    void inverseInPlace (float* data) const override
    {
        engine.performRealOnlyInverseTransform (data);
        scale (data, size, (float) size / 2.0f);
    }

    void forward (const float* samples, float* spectrum) const override
    {
        std::vector<float> data (2 * size);
        std::copy_n (samples, size, data.begin());
        forwardInPlace (data.data());
        std::copy_n (data.begin(), size, spectrum);
    }

    void inverse (const float* spectrum, float* samples) const override
    {
        std::vector<float> data (2 * size);
        // The rest of the buffer stays 0, and so does the highest frequency's bin.
        std::copy_n (spectrum, size, data.begin());
        inverseInPlace (data.data());
        std::copy_n (data.begin(), size, samples);
    }

private:
    static void scale (float* data, std::size_t count, float factor)
    {
        std::for_each (data, data + count, [factor] (float& x) { x *= factor; });
    }

    const juce::dsp::FFT engine;
    const std::size_t size;
};

} // namespace

std::unique_ptr<FFT> FFT::create (int order)
{
    return std::make_unique<JuceFFTWrapper> (order);
}

} // namespace Ostrake
