#pragma once

#include "AudioObject.h"

namespace fennik
{

/** Lowers the sample rate and the number of levels. */
class Decimator final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        step, ///< the new rate as a part of the sample rate
        levels, ///< in each direction; normalised 0 to 1: 1 to 65536, which is all
        phase,
        inverseLevels,
        held,
        numParameters
    };

    Decimator();

    float convertFrom0to1 (std::size_t index, float normalised) const override;
    void setParameter (std::size_t index, float value) override;
    void processChannel (const float* in, float* out, std::size_t numSamples) override;

    /** What is left of a sine of this part of the sample rate, beside the new ones that it turns into. */
    float getGain (float frequency) const;
};

} // namespace fennik
