#pragma once

#include "SmoothedValues.h"

#include <array>
#include <cstddef>

namespace fennik
{

/** What is played at once of a step of 16 samples. When a block ends in its middle, the rest follows with the next one. */
struct StepPart
{
    static constexpr std::size_t stepSize = 16;

    std::size_t begin, length;

    static constexpr StepPart whole() noexcept { return { 0, stepSize }; }
    bool isFirst() const noexcept { return begin == 0; }
    bool isLast() const noexcept { return begin + length == stepSize; }
};

/** The way of a FilterValue through a step, all at once instead of one sample after the other. */
class GlideCurve
{
public:
    static constexpr auto stepSize = StepPart::stepSize;
    using Steps = std::array<float, stepSize>;

    explicit GlideCurve (float rate) noexcept { setRate (rate); }

    /** The part of the distance that each sample takes. */
    void setRate (float rate) noexcept
    {
        float distance = 1.0f;

        for (auto& d : distances)
            d = distance *= 1.0f - rate;
    }

    /** Answers with the way from the first sample of the part on. The value itself moves at the end of the step. Its target may only
        change between steps. */
    Steps advance (FilterValue& value, StepPart part) const noexcept
    {
        Steps steps;
        const float target = value.target, distance = value.current - target;

        for (std::size_t i = 0; i < stepSize; ++i)
            steps[i] = target + distance * distances[part.begin + i];

        if (part.isLast())
            value.current = steps[part.length - 1];

        return steps;
    }

private:
    std::array<float, 2 * stepSize> distances;
};

} // namespace fennik
