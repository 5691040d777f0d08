#pragma once

#include "AudioObject.h"

namespace fennik
{

/** Takes a constant offset out of one channel. */
class DCFilter final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        pole, ///< normalised: the cutoff as a part of the sample rate
        numParameters
    };

    DCFilter() : AudioObject (numParameters) {}

    void reset() override { x1 = y1 = 0.0f; }
    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

private:
    float x1 = 0.0f, y1 = 0.0f;
};

} // namespace fennik
