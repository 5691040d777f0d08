#pragma once

namespace corvane
{

/** The times that taps can have while they follow the tempo. */
struct TapGrid
{
    double stepSeconds; ///< always positive
    double swing;       ///< where an odd step lies between its even neighbours: 0.5 is straight

    double getSeconds (int step) const noexcept
    {
        return step % 2 == 0 ? step * stepSeconds : (step - 1 + 2.0 * swing) * stepSeconds;
    }
};

} // namespace corvane
