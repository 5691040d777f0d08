/*
 * Makes noise by drawing a random value and holding it until a sum of random steps reaches 1. A
 * change of pitch marks the density dirty, and the next block works it out again before it plays.
 * The subclasses pass in what happens to the held value: one hands it on, the other sends it
 * through three filters whose states it carries from block to block.
 */
#include "BurstNoise.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

BurstNoise::BurstNoise() : AudioObject (6)
{
    parameters[frequencyScale] = 880.0f;
}

void BurstNoise::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);
    dirty = true;
}

float BurstNoise::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == density ? std::clamp (normalised, samplePeriod, 1.0f) : normalised;
}

void BurstNoise::setParameter (std::size_t index, float value)
{
    parameters[index] = std::isfinite (value) ? value : 0.0f;
    dirty = dirty || index <= density;
}

void BurstNoise::start (float firstValue) noexcept
{
    random = RandomSequence();
    parameters[heldValue] = firstValue;
}

template <class Output>
void BurstNoise::processWith (float* out, std::size_t numSamples, float level, Output&& output)
{
    if (dirty)
    {
        const float reference = parameters[frequencyScale] * samplePeriod;
        // Capped at 1, so sum stays below 2 and one subtraction is enough. An exact 1 also picks
        // the loop that renews every sample.
        parameters[density] = std::min (noteToFrequency (parameters[densityPitch], reference), 1.0f);
        dirty = false;
    }

    auto sequence = random;
    const float growth = parameters[density];
    float held = parameters[heldValue], sum = parameters[accumulator];

    if (growth == 1.0f)
    {
        for (std::size_t i = 0; i < numSamples; ++i)
        {
            out[i] = output (held);
            held = level * sequence.nextBipolar();
        }
    }
    else
    {
        for (std::size_t i = 0; i < numSamples; ++i)
        {
            out[i] = output (held);
            // At a density of 0.02 a step is at most 0.02, so a value lasts about 50 samples or
            // more.
            sum += growth * sequence.nextUnipolar();

            if (sum >= 1.0f)
            {
                sum -= 1.0f;
                held = level * sequence.nextBipolar();
            }
        }
    }

    // Without this, the next block would repeat the random values of this one.
    random = sequence;
    parameters[heldValue] = held;
    parameters[accumulator] = sum;
}

void WhiteBurstNoise::processChannel (const float*, float* out, std::size_t numSamples)
{
    processWith (out, numSamples, 1.0f, [] (float value) { return value; });
}

void PinkBurstNoise::prepare (std::size_t newBlockSize, float newSampleRate)
{
    BurstNoise::prepare (newBlockSize, newSampleRate);

    // The corner stays where it is, and so does what lies below it.
    const auto atThisRate = [newSampleRate] (OnePole filter)
    {
        // At 88200 Hz the exponent is 0.5: 0.99765 becomes 0.99882, and the gain halves to about
        // 0.0496, so that gain / (1 - pole) stays at 42.1.
        const float pole = std::pow (filter.pole, 44100.0f / newSampleRate);
        return OnePole { pole, filter.gain * (1.0f - pole) / (1.0f - filter.pole) };
    };

    // Starts from the constants, so that a second prepare() doesn't build on the first.
    lowFilter = atThisRate (lowAt44100);
    middleFilter = atThisRate (middleAt44100);
    highFilter = atThisRate (highAt44100);
}

void PinkBurstNoise::noteOn (std::int64_t, int, int, int, int, float, float)
{
    low = middle = high = 0.0f;
    start (level);
}

void PinkBurstNoise::processChannel (const float*, float* out, std::size_t numSamples)
{
    const auto forLow = lowFilter, forMiddle = middleFilter, forHigh = highFilter;
    float l = low, m = middle, h = high;

    processWith (out, numSamples, level, [&] (float value)
    {
        l = forLow.pole * l + forLow.gain * value;
        m = forMiddle.pole * m + forMiddle.gain * value;
        h = forHigh.pole * h + forHigh.gain * value;
        return l + m + h + 0.1848f * value;
    });

    low = l;
    middle = m;
    high = h;
}

} // namespace fennik
