/*
 * Converts between a scaled note and its increment per sample in equal temperament, with a linear
 * scale for the tuning and the other parameters passed through.
 */
#include "NoteToPitch.h"

#include <cmath>

namespace fennik
{

NoteToPitch::NoteToPitch (float rangeInSemitones, float offsetInSemitones) : AudioObject (numParameters)
{
    parameters[range] = rangeInSemitones;
    parameters[offset] = offsetInSemitones;
    parameters[tuning] = 440.0f;
}

float NoteToPitch::convertFrom0to1 (std::size_t index, float normalised) const
{
    if (index == tuning)
        return 100.0f * normalised + 400.0f;

    if (index != pitch)
        return normalised;

    const float note = (std::isfinite (normalised) ? normalised : 0.0f) * parameters[range] - parameters[offset];
    // With range 128, offset 0 and tuning 440, 0.5 is note 64: 329.6 Hz times the sample period.
    return parameters[tuning] * samplePeriod * std::exp2 ((note - 69.0f) / 12.0f);
}

float NoteToPitch::convertTo0to1 (std::size_t index, float value) const
{
    if (index == tuning)
        return (value - 400.0f) / 100.0f;

    if (index != pitch)
        return value;

    // Needs a value above 0 and a range other than 0, which is the constructor's default.
    return (12.0f * std::log2 (value * sampleRate / parameters[tuning]) + 69.0f + parameters[offset]) / parameters[range];
}

} // namespace fennik
