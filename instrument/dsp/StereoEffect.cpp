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

/** The first sample that is heard, or the number of samples. */
std::size_t findSound (const float* samples, std::size_t numSamples) noexcept
{
    if (countLouder (samples, numSamples, silence) == 0)
        return numSamples;

    std::size_t i = 0;

    while (std::abs (samples[i]) <= silence)
        ++i;

    return i;
}

/** Behind the last sample that is heard, or 0. */
std::size_t findSilence (const float* samples, std::size_t numSamples) noexcept
{
    while (numSamples > 0 && std::abs (samples[numSamples - 1]) <= silence)
        --numSamples;

    return numSamples;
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
    const juce::ScopedNoDenormals noDenormals;

    for (std::size_t position = 0; position < numSamples;)
    {
        if (asleep)
        {
            const auto rest = numSamples - position;
            const auto numSilent = std::min (findSound (in[0] + position, rest), findSound (in[1] + position, rest));
            std::fill_n (out[0] + position, numSilent, 0.0f);
            std::fill_n (out[1] + position, numSilent, 0.0f);
            position += numSilent;
            asleep = numSilent == rest;
        }
        else
        {
            position += processNext (in, out, position, numSamples);
        }
    }
}

/** A step, or less: it wakes and falls asleep at the same samples however the blocks lie, as its LFOs go on only in between. */
std::size_t StereoEffect::processNext (const float* const* in, float* const* out, std::size_t position, std::size_t end)
{
    if (! settled)
    {
        settle();
        settled = true;
        stepPosition = 0;
    }

    const auto memoryLength = getMemoryLength();
    const auto untilAsleep = memoryLength >= silentSamples ? memoryLength - silentSamples + 1 : 1;
    const auto length = std::min ({ stepSize - stepPosition, end - position, untilAsleep });

    Step sound {};
    std::copy_n (in[0] + position, length, sound.left.begin());
    std::copy_n (in[1] + position, length, sound.right.begin());

    if (isLouder (sound, burst))
        removeBadNumbers (sound);

    const auto getEnd = [&] { return std::max (findSilence (sound.left.data(), length), findSilence (sound.right.data(), length)); };
    const auto inputEnd = getEnd();

    processStep (sound, { stepPosition, length });
    stepPosition = (stepPosition + length) % stepSize;
    std::fill (sound.left.begin() + length, sound.left.end(), 0.0f);
    std::fill (sound.right.begin() + length, sound.right.end(), 0.0f);

    if (isLouder (sound, burst))
    {
        removeBadNumbers (sound);
        sound = {};
        reset();
    }

    const auto soundEnd = std::max (inputEnd, getEnd());
    silentSamples = soundEnd > 0 ? length - soundEnd : silentSamples + length;
    std::copy_n (sound.left.begin(), length, out[0] + position);
    std::copy_n (sound.right.begin(), length, out[1] + position);

    if (silentSamples > memoryLength)
    {
        asleep = true;
        reset();
    }

    return length;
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
