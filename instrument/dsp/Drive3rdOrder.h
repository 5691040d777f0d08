#pragma once

#include "AudioObject.h"

namespace fennik
{

/** A softer limit: x - k x^3 up to its top, and flat from there on, brought back to an even level. */
class Drive3rdOrder final : public AudioObject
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

    Drive3rdOrder();

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;
};

} // namespace fennik
