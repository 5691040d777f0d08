/*
 * Limits each sample to two bounds and bends it with a curve whose slope is 0 at the upper one.
 * setParameter works out the bounds, so k and asymmetry have to be set through it.
 */
#include "Drive2ndOrder.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

Drive2ndOrder::Drive2ndOrder() : AudioObject (numParameters) { setParameter (asymmetry, 1.0f); }

float Drive2ndOrder::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);
    return index == k ? 256.0f * x * x * x : x;
}

void Drive2ndOrder::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    if (index == k || index == asymmetry)
    {
        // With k = 2 the limit is 0.25, where the curve reaches 0.125. k = 0 gives infinity, so no
        // positive sample is limited.
        parameters[upperBound] = 0.5f / parameters[k];
        parameters[lowerBound] = -parameters[upperBound] * parameters[asymmetry];
    }
}

void Drive2ndOrder::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const float curve = parameters[k], lower = parameters[lowerBound], upper = parameters[upperBound];

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        const float x = std::min (std::max (in[i], lower), upper);
        out[i] = x - curve * x * std::abs (x);
    }

    if (numSamples > 0)
        parameters[lastOutput] = out[numSamples - 1];
}

} // namespace fennik
