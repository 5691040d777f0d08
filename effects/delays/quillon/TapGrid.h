#pragma once

#include <algorithm>
#include <cmath>

namespace corvane
{

/** The times that taps can have while they follow the tempo. */
struct TapGrid
{
    static constexpr int lastStep = 2000;

    double stepSeconds; ///< always positive
    double swing;       ///< where an odd step lies between its even neighbours: 0.5 is straight

    double getSeconds (int step) const noexcept
    {
        return step % 2 == 0 ? step * stepSeconds : (step - 1 + 2.0 * swing) * stepSeconds;
    }

    /** Counts from 1. Steps beyond the longest delay sound, and count, as that delay. */
    int getNearestStep (double seconds, double longestSeconds) const noexcept
    {
        const auto getDistance = [&] (int step) { return std::abs (std::min (getSeconds (step), longestSeconds) - seconds); };
        const auto evenStepBefore = 2 * (int) std::clamp (seconds / stepSeconds / 2.0, 0.0, lastStep / 2.0);
        auto nearest = evenStepBefore;

        for (const auto step : { evenStepBefore + 1, evenStepBefore + 2 })
            if (getDistance (step) < getDistance (nearest))
                nearest = step;

        return std::clamp (nearest, 1, lastStep);
    }

    bool operator== (const TapGrid& other) const noexcept { return stepSeconds == other.stepSeconds && swing == other.swing; }
    bool operator!= (const TapGrid& other) const noexcept { return ! operator== (other); }
};

} // namespace corvane
