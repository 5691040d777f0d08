#pragma once

#include "AudioObject.h"
#include "instrument/common/ValueMeanings.h"

#include <algorithm>

namespace fennik
{

/** Falls from 1 at a note's start to 0, one step in each call. */
class RampDown final : public AudioObject
{
public:
    enum Parameter : std::size_t
    {
        step, ///< added in each call, below 0
        current,
        numParameters
    };

    RampDown() : AudioObject (numParameters) {}

    bool wantsNoteEvents() const override { return true; }
    void noteOn (std::int64_t, int, int, int, int, float, float) override { parameters[current] = 1.0f; }

    float convertFrom0to1 (std::size_t index, float normalised) const override
    {
        if (index != step)
            return normalised;

        const double seconds = longestGlide * fourthPower ((double) normalised);
        return normalised > 0.0f ? (float) (-1.0 / (seconds * blockRate)) : -1.0f;
    }

    float processSample (float) override { return parameters[current] = std::max (0.0f, parameters[current] + parameters[step]); }
};

} // namespace fennik
