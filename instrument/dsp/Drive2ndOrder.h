#pragma once

#include "AudioObject.h"

namespace fennik
{

/** A soft limit: x - k x |x| up to its top, and flat from there on. */
class Drive2ndOrder final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        k, ///< normalised 0 to 1: up to 256, and more and more slowly
        asymmetry, ///< the part of the top that negative samples reach
        lowerBound,
        upperBound,
        lastOutput,
        numParameters
    };

    Drive2ndOrder();

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;
};

} // namespace fennik
