/*
 * Multiplies each sample by the gain and cuts it off at the ceiling and at a floor that
 * setParameter derives from ceiling and asymmetry.
 */
#include "DriveClip.h"

#include <algorithm>

namespace fennik
{

DriveClip::DriveClip() : AudioObject (numParameters)
{
    parameters[gain] = parameters[asymmetry] = 1.0f;
    // This comes last, as it works out the floor from the asymmetry set above.
    setParameter (ceiling, 1.0f);
}

float DriveClip::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);
    return index == gain ? 1.0f + 255.0f * x * x : x;
}

void DriveClip::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    // A ceiling of 0.8 with an asymmetry of 0.5 puts the floor at -0.4.
    if (index == asymmetry || index == ceiling)
        parameters[floor] = -parameters[ceiling] * parameters[asymmetry];
}

void DriveClip::processChannel (const float* in, float* out, std::size_t numSamples)
{
    const float factor = parameters[gain], lower = parameters[floor], upper = parameters[ceiling];

    for (std::size_t i = 0; i < numSamples; ++i)
        out[i] = std::min (std::max (in[i] * factor, lower), upper);

    if (numSamples > 0)
        parameters[lastOutput] = out[numSamples - 1];
}

} // namespace fennik
