#pragma once

#include <algorithm>
#include <cmath>

namespace corvane
{

/** A value that moves to its target over a fixed time, and neither begins nor ends with a corner: a loud bass makes one heard as a
    tick. On a new way it sets out as fast as it moves.
*/
class SoftRamp
{
public:
    /** Sets the length of later ramps to floor (seconds x sampleRate) samples and jumps to the target. */
    void reset (double sampleRate, double seconds) noexcept
    {
        length = std::max (1, (int) std::floor (seconds * sampleRate));
        jumpTo (target);
    }

    void jumpTo (float value) noexcept
    {
        start = target = value;
        momentum = 0.0f;
        position = length;
    }

    /** The target that is already set changes nothing. */
    void setTarget (float value) noexcept
    {
        if (value != target)
            move (getCurrent(), value);
    }

    /** Leads from another value than the one that is reached. */
    void move (float from, float to) noexcept
    {
        const auto x = getPart();
        momentum = isRamping() ? 6.0f * (target - start) * x * (1.0f - x) + momentum * (1.0f - x) * (1.0f - 3.0f * x) : 0.0f;
        start = from;
        target = to;
        position = 0;
    }

    /** Moves one sample on and returns the new value. */
    float next() noexcept
    {
        position += isRamping() ? 1 : 0;
        return getCurrent();
    }

    float getCurrent() const noexcept
    {
        if (! isRamping())
            return target;

        const auto x = getPart();
        return start + (target - start) * x * x * (3.0f - 2.0f * x) + momentum * x * (1.0f - x) * (1.0f - x);
    }

    bool isRamping() const noexcept    { return position < length; }
    int samplesLeft() const noexcept   { return length - position; }

private:
    float getPart() const noexcept     { return (float) position / (float) length; }

    float start = 0.0f, target = 0.0f;
    float momentum = 0.0f; ///< how far the value would come in a whole ramp at the speed that it set out with
    int position = 1, length = 1;
};

} // namespace corvane
