#pragma once

#include "SmoothedValues.h"

#include <array>
#include <cstddef>

namespace fennik
{

/** The way of a FilterValue through a step of 16 samples, all at once instead of one after the other. */
class GlideCurve
{
public:
    static constexpr std::size_t stepSize = 16;
    using Steps = std::array<float, stepSize>;

    explicit GlideCurve (float rate) noexcept { setRate (rate); }

    /** The part of the distance that each sample takes. */
    void setRate (float rate) noexcept
    {
        float distance = 1.0f;

        for (auto& d : distances)
            d = distance *= 1.0f - rate;
    }

    /** Moves the value on by as many samples as are used. */
    Steps advance (FilterValue& value, std::size_t numUsed) const noexcept
    {
        Steps steps;
        const float target = value.target, distance = value.current - target;

        for (std::size_t i = 0; i < stepSize; ++i)
            steps[i] = target + distance * distances[i];

        value.current = steps[numUsed - 1];
        return steps;
    }

private:
    Steps distances;
};

} // namespace fennik
