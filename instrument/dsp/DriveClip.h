#pragma once

#include "AudioObject.h"

namespace fennik
{

/** A gain into a hard limit. */
class DriveClip final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        gain, ///< normalised 0 to 1: 1 to 256
        asymmetry, ///< how far down the limit is, as a part of the ceiling
        ceiling,
        floor,
        lastOutput,
        numParameters
    };

    DriveClip();

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;
};

} // namespace fennik
