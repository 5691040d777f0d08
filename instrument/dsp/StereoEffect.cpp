#include "StereoEffect.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <algorithm>
#include <cmath>

namespace fennik
{

namespace
{

constexpr float silence = 1e-8f; ///< 160 dB below full scale
constexpr float burst = 1e4f;    ///< 80 dB above: nothing that plays is as loud

template <class Step>
float peakOf (const Step& sound)
{
    float peak = 0.0f;

    for (std::size_t i = 0; i < sound.left.size(); ++i)
        peak = std::max (peak, std::max (std::abs (sound.left[i]), std::abs (sound.right[i])));

    return peak;
}

} // namespace

float StereoEffect::feedbackFrom0to1 (float normalised)
{
    const float x = std::clamp (2.0f * normalised - 1.0f, -1.0f, 1.0f);
    return x < 0.0f ? (x + 1.0f) * (x + 1.0f) - 1.0f : 1.0f - (1.0f - x) * (1.0f - x);
}

void StereoEffect::process (const float* const* in, float* const* out, std::size_t numSamples)
{
    const juce::ScopedNoDenormals noDenormals;

    for (std::size_t position = 0; position < numSamples; position += stepSize)
    {
        const auto length = std::min (stepSize, numSamples - position);
        Step sound {};
        std::copy_n (in[0] + position, length, sound.left.begin());
        std::copy_n (in[1] + position, length, sound.right.begin());
        reporter.checkBuffer (sound.left.data(), length);
        reporter.checkBuffer (sound.right.data(), length);

        const float inputPeak = peakOf (sound);
        asleep = asleep && inputPeak == 0.0f;

        if (! asleep)
        {
            if (! settled)
                settle();

            settled = true;
            processStep (sound, length);

            const bool leftIsBad = reporter.checkBuffer (sound.left.data(), length);
            const bool rightIsBad = reporter.checkBuffer (sound.right.data(), length);
            const float outputPeak = peakOf (sound);
            silentSamples = std::max (inputPeak, outputPeak) < silence ? silentSamples + length : 0;
            asleep = silentSamples > getMemoryLength();

            if (asleep || leftIsBad || rightIsBad || outputPeak > burst)
            {
                sound = {};
                reset();
            }
        }

        std::copy_n (sound.left.begin(), length, out[0] + position);
        std::copy_n (sound.right.begin(), length, out[1] + position);
    }
}

} // namespace fennik
