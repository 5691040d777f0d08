/*
 * Limits each sample, bends it with a cubic curve and multiplies the result by a gain that grows
 * with k.
 */
#include "Drive3rdOrder.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

Drive3rdOrder::Drive3rdOrder() : AudioObject (numParameters) { setParameter (asymmetry, 1.0f); }

float Drive3rdOrder::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);
    return index == k ? 256.0f * x * x * x : x;
}

void Drive3rdOrder::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    if (index == k || index == asymmetry)
    {
        // The slope 1 - 3 k x^2 is 0 here: k = 3 gives 1/3, where the curve reaches 2/9.
        parameters[upperBound] = 1.0f / std::sqrt (3.0f * parameters[k]);
        parameters[lowerBound] = -parameters[upperBound] * parameters[asymmetry];
    }
}

void Drive3rdOrder::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const float curve = parameters[k], lower = parameters[lowerBound], upper = parameters[upperBound];
    // Both formulas give 2 at k = 1, so the gain doesn't jump. From there on the top stays at
    // about 0.77, such as 2/9 * 3.46 for k = 3.
    const float makeUp = curve < 1.0f ? 1.0f + curve : 2.0f * std::sqrt (curve);

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        const float x = std::min (std::max (in[i], lower), upper);
        out[i] = (x - curve * x * x * x) * makeUp;
    }

    if (numSamples > 0)
        parameters[lastOutput] = out[numSamples - 1];
}

} // namespace fennik
