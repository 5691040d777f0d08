/*
 * Mixes each sample with a bent one, which is the sample times a slope plus an offset with its
 * sign. setParameter derives mix and slope from k, while a follower of the level, kept from block
 * to block, decides whether the sound is loud enough to be bent.
 */
#include "DriveFuzz.h"
#include "Denormals.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

DriveFuzz::DriveFuzz() : AudioObject (numParameters)
{
    setParameter (k, 0.0f);
    prepare (blockSize, sampleRate);
}

void DriveFuzz::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);
    parameters[followerCoefficient] = 0.01f * sampleRate / 44100.0f;
}

float DriveFuzz::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);
    return index == k ? 0.25f * x * x : x;
}

void DriveFuzz::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    if (index == k)
    {
        // k = 0.25 gives mix 1 and slope -0.25, so 0.5 becomes -0.125 + 0.25 = 0.125. k = 0 gives
        // mix 0, which leaves the input as it is.
        parameters[mix] = 4.0f * value;
        parameters[slope] = 0.25f - 2.0f * value;
    }
}

void DriveFuzz::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const float offset = parameters[k], fuzz = parameters[mix], gain = parameters[slope], coefficient = parameters[followerCoefficient];
    float level = parameters[follower];

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        const float x = in[i];
        level += (std::abs (x) - level) * coefficient;

        // The faintest sound, 80 dB below full scale, fades with the offset: a jump at the end of a note would click.
        const float sign = std::clamp (x * 1.0e4f, -1.0f, 1.0f);
        const float bent = level > 1.0e-6f ? gain * x + sign * offset : x;
        out[i] = x + (bent - x) * fuzz;
    }

    // A single NaN would otherwise stay in the follower from block to block.
    parameters[follower] = std::isfinite (level) ? withoutDenormals (level) : 0.0f;

    if (numSamples > 0)
        parameters[lastOutput] = out[numSamples - 1];
}

} // namespace fennik
