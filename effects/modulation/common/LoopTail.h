#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace corvane
{

/** How long a sound goes round in a loop before it is 90 dB quieter. */
inline double getLoopTailSeconds (double longestRoundSeconds, double feedback) noexcept
{
    constexpr double silence = 3.16e-5;

    if (feedback >= 1.0)
        return std::numeric_limits<double>::infinity();

    return longestRoundSeconds * (1.0 + std::log (silence) / std::log (std::max (feedback, silence)));
}

} // namespace corvane
