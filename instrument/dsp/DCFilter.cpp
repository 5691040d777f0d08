/*
 * Passes on the change between input samples plus r times the last output, so with r below 1 a
 * constant input fades away.
 */
#include "DCFilter.h"
#include "Denormals.h"

#include <cmath>

namespace fennik
{

float DCFilter::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == pole ? std::exp (-6.2831853f * normalised) : normalised;
}

void DCFilter::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const float r = parameters[pole];
    float previous = x1, y = y1;

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        const float x = in[i];
        y = x - previous + r * y;
        previous = x;
        out[i] = y;
    }

    x1 = previous;
    y1 = withoutDenormals (y);

    // Infinity or NaN would stay in y1 for good.
    if (! std::isfinite (y))
        reset();
}

} // namespace fennik
