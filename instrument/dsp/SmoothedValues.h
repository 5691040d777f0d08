#pragma once

#include <algorithm>

namespace fennik
{

/** A value on its way to a target. Whoever wants it to start settled writes the same number to both. */
struct SmoothedValue
{
    float current = 0.0f, target = 0.0f, rate = 0.1f;
};

/** Comes nearer to its target by the same part of the distance (its rate, 0 to 1) in each step. */
struct FilterValue : SmoothedValue
{
    float getNextValue() noexcept { return current += (target - current) * rate; }
};

/** Goes to its target in equal steps of its rate, and stays exactly there. */
struct RampValue : SmoothedValue
{
    float getNextValue() noexcept
    {
        return current = target > current ? std::min (current + rate, target) : std::max (current - rate, target);
    }
};

} // namespace fennik
