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

int countLouder (const float* samples, std::size_t numSamples, float level) noexcept
{
    int count = 0;

    // What isn't a number counts as louder than anything.
    for (std::size_t i = 0; i < numSamples; ++i)
        count += std::abs (samples[i]) <= level ? 0 : 1;

    return count;
}

} // namespace

float StereoEffect::feedbackFrom0to1 (float normalised)
{
    const float x = std::clamp (2.0f * normalised - 1.0f, -1.0f, 1.0f);
    return x < 0.0f ? (x + 1.0f) * (x + 1.0f) - 1.0f : 1.0f - (1.0f - x) * (1.0f - x);
}

float StereoEffect::limitResonance (float resonance, float cutoffInHz)
{
    // The filter's damping is 2 - 2 r^(1/4), and a swing of its frequency takes half of that from the logarithm of the level.
    const float leastDamping = 2.2f / (longestRing * std::max (cutoffInHz, 1.0f));
    return std::min (resonance, std::pow (std::max (1.0f - 0.5f * leastDamping, 0.0f), 4.0f));
}

void StereoEffect::process (const float* const* in, float* const* out, std::size_t numSamples)
{
    if (asleep && countLouder (in[0], numSamples, silence) + countLouder (in[1], numSamples, silence) == 0)
    {
        std::fill_n (out[0], numSamples, 0.0f);
        std::fill_n (out[1], numSamples, 0.0f);
        return;
    }

    const juce::ScopedNoDenormals noDenormals;
    asleep = false;

    for (std::size_t position = 0; position < numSamples; position += stepSize)
    {
        const auto length = std::min (stepSize, numSamples - position);
        Step sound {};
        std::copy_n (in[0] + position, length, sound.left.begin());
        std::copy_n (in[1] + position, length, sound.right.begin());

        if (isLouder (sound, burst))
            removeBadNumbers (sound);

        const bool hasInput = isLouder (sound, silence);

        if (! settled)
            settle();

        settled = true;
        processStep (sound, length);
        std::fill (sound.left.begin() + length, sound.left.end(), 0.0f);
        std::fill (sound.right.begin() + length, sound.right.end(), 0.0f);

        if (isLouder (sound, burst))
        {
            removeBadNumbers (sound);
            sound = {};
            reset();
        }

        silentSamples = hasInput || isLouder (sound, silence) ? 0 : silentSamples + length;
        std::copy_n (sound.left.begin(), length, out[0] + position);
        std::copy_n (sound.right.begin(), length, out[1] + position);
    }

    if (silentSamples > getMemoryLength())
    {
        asleep = true;
        reset();
    }
}

bool StereoEffect::isLouder (const Step& sound, float level) noexcept
{
    return countLouder (sound.left.data(), stepSize, level) + countLouder (sound.right.data(), stepSize, level) > 0;
}

void StereoEffect::removeBadNumbers (Step& sound) noexcept
{
    reporter.checkBuffer (sound.left.data(), stepSize);
    reporter.checkBuffer (sound.right.data(), stepSize);
}

} // namespace fennik
