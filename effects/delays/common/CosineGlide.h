#pragma once

#include <algorithm>
#include <cmath>

namespace corvane
{

/** A value that moves to its target along half a cosine, within 200 ms. A target that keeps moving is followed at its own
    speed, however often it is set. One that is set before the first value is taken holds at once.
*/
class CosineGlide
{
public:
    void prepare (double sampleRate) noexcept
    {
        length = (int) (0.2 * sampleRate);
        jumpTo (target);
        isWaiting = true;
    }

    /** Starts from the value that is reached, and as fast as it moves; the target that is already set changes nothing. */
    void setTarget (double value) noexcept
    {
        if (value == target)
            return;

        if (isWaiting)
        {
            jumpTo (value);
            return;
        }

        const auto reached = getCurrent();
        momentum = getMomentum();
        start = reached;
        target = value;
        position = 0;
    }

    /** Writes the next values. */
    void fill (double* values, int count) noexcept
    {
        isWaiting = false;

        for (; count > 0 && position < length; --count)
        {
            ++position;
            *values++ = getCurrent();
        }

        std::fill_n (values, count, target);
    }

    bool isGliding() const noexcept     { return position < length; }

private:
    void jumpTo (double value) noexcept
    {
        start = target = value;
        momentum = 0.0;
        position = length;
    }

    double getPart() const noexcept     { return (double) position / length; }

    double getCurrent() const noexcept
    {
        if (! isGliding())
            return target;

        const auto x = getPart();
        return start + (target - start) * (0.5 - 0.5 * std::cos (pi * x)) + momentum * x * (1.0 - x) * (1.0 - x);
    }

    /** How far the value would come in 200 ms at its present speed. */
    double getMomentum() const noexcept
    {
        if (! isGliding())
            return 0.0;

        const auto x = getPart();
        return (target - start) * 0.5 * pi * std::sin (pi * x) + momentum * (1.0 - x) * (1.0 - 3.0 * x);
    }

    static constexpr double pi = 3.14159265358979323846;

    double start = 0.0, target = 0.0, momentum = 0.0;
    int position = 0, length = 0;
    bool isWaiting = true;
};

} // namespace corvane
