/*
 * Derives the coefficients anew at each parameter change and runs blocks with the state in local
 * variables.
 */
#include "OnePole.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

void OnePole::setParameter (std::size_t index, float value)
{
    parameters[index] = value;
    pole = std::exp (-6.2831853f * std::clamp (parameters[cutoff], 0.0f, 0.5f));

    if (std::floor (parameters[mode] + 0.5f) == 1.0f)
    {
        // This passes half the sample rate at gain 1 and blocks a constant input.
        b0 = (1.0f + pole) / 2.0f;
        b1 = -b0;
    }
    else
    {
        b0 = 1.0f - pole;
        b1 = 0.0f;
    }
}

void OnePole::processChannel (const float* in, float* out, std::size_t numSamples)
{
    float previous = x1, y = y1;

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        const float x = in[i];
        y = b0 * x + b1 * previous + pole * y;
        previous = x;
        out[i] = y;
    }

    x1 = previous;
    y1 = withoutDenormals (y);

    // The pole is at least 0.043, so a bad number stays in y until the block ends and one check
    // finds it.
    if (reporter.checkValue (y))
        reset();
}

} // namespace fennik
