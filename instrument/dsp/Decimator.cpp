/*
 * Adds step to a phase for each sample, takes and rounds a new input sample when the phase reaches
 * 1, and repeats the held one in between. Phase and held value live among the parameters, so the
 * next block carries on from them.
 */
#include "Decimator.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

namespace
{

constexpr float allLevels = 65536.0f;

} // namespace

Decimator::Decimator() : AudioObject (numParameters)
{
    parameters[step] = 1.0f;
    setParameter (levels, allLevels);
}

float Decimator::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);

    switch (index)
    {
        case step: return std::max (x, samplePeriod);
        case levels: return std::exp2 (16.0f * x * x);
        default: return x;
    }
}

void Decimator::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    if (index == levels)
        parameters[inverseLevels] = 1.0f / value;
}

float Decimator::getGain (float frequency) const
{
    const float angle = 3.1415927f * frequency, length = 1.0f / parameters[step];
    // At frequency 0 the quotient would be 0 / 0, though its limit is 1.
    return angle > 0.0f ? std::abs (std::sin (angle * length) / (length * std::sin (angle))) : 1.0f;
}

void Decimator::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const float increment = parameters[step], number = parameters[levels], size = parameters[inverseLevels];
    // With 4 levels, 0.3 becomes ceil (1.2) / 4, or 0.5.
    const auto quantise = [number, size] (float x) { return number < allLevels ? std::ceil (number * x) * size : x; };

    if (increment == 1.0f)
    {
        std::transform (in, in + numSamples, out, quantise);
        return;
    }

    float position = parameters[phase], value = parameters[held];

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        position += increment;

        if (position >= 1.0f)
        {
            // Keeping the remainder holds the average rate: a step of 0.75 takes three samples in
            // four.
            position -= 1.0f;
            value = quantise (in[i]);
        }

        out[i] = value;
    }

    parameters[phase] = position;
    parameters[held] = value;
}

} // namespace fennik
