#pragma once

#include <algorithm>
#include <cmath>

namespace corvane
{

/** A value that moves to its target along half a cosine, within 200 ms. */
class CosineGlide
{
public:
    void prepare (double sampleRate) noexcept
    {
        length = (int) (0.2 * sampleRate);
        jumpTo (target);
    }

    void jumpTo (double value) noexcept
    {
        start = target = value;
        position = length;
    }

    /** Starts from the value that is reached; the target that is already set changes nothing. */
    void setTarget (double value) noexcept
    {
        if (value == target)
            return;

        start = getCurrent();
        target = value;
        position = 0;
    }

    /** Writes the next values. */
    void fill (double* values, int count) noexcept
    {
        for (; count > 0 && position < length; --count)
        {
            ++position;
            *values++ = getCurrent();
        }

        std::fill_n (values, count, target);
    }

    bool isGliding() const noexcept     { return position < length; }
    double getTarget() const noexcept   { return target; }

private:
    double getCurrent() const noexcept
    {
        return isGliding() ? start + (target - start) * (0.5 - 0.5 * std::cos (pi * position / length)) : target;
    }

    static constexpr double pi = 3.14159265358979323846;

    double start = 0.0, target = 0.0;
    int position = 0, length = 0;
};

} // namespace corvane
