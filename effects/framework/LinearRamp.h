#pragma once

#include <algorithm>
#include <cmath>

namespace corvane
{

/** A value that moves to its target in equal steps, over the same time in any block size. */
class LinearRamp
{
public:
    LinearRamp() = default;
    explicit LinearRamp (float value) noexcept : current (value), target (value) {}

    /** Sets the length of later ramps to floor (seconds x sampleRate) samples and jumps to the target. */
    void reset (double sampleRate, double seconds) noexcept
    {
        length = std::max (0, (int) std::floor (seconds * sampleRate));
        jumpTo (target);
    }

    /** As reset(), for a sound that hasn't begun: until the first value is taken, or start() says so, new targets hold at once. */
    void prepareToStart (double sampleRate, double seconds) noexcept
    {
        reset (sampleRate, seconds);
        isWaiting = true;
    }

    void start() noexcept                    { isWaiting = false; }

    void jumpTo (float value) noexcept
    {
        current = target = value;
        step = 0.0f;
        remaining = 0;
    }

    /** Starts a ramp of full length from the current value; the target that is already set changes nothing. */
    void setTarget (float value) noexcept
    {
        if (value == target)
            return;

        if (length == 0 || isWaiting)
        {
            jumpTo (value);
            return;
        }

        target = value;
        step = (target - current) / (float) length;
        remaining = length;
    }

    /** Moves one sample on and returns the new value. */
    float next() noexcept
    {
        return advance (1);
    }

    /** Moves some samples on and returns the value that is then reached. */
    float advance (int samples) noexcept
    {
        start();

        if (remaining > 0)
        {
            // Counted from the target, so that nothing adds up on the way and block sizes don't matter.
            remaining = std::max (0, remaining - samples);
            current = target - (float) remaining * step;
        }

        return current;
    }

    /** Writes the next values. */
    void fill (float* values, int count) noexcept
    {
        start();

        for (; count > 0 && remaining > 0; --count)
            *values++ = next();

        std::fill_n (values, count, current);
    }

    /** Multiplies two channels by the next values; `right` may be null. */
    void apply (float* left, float* right, int count) noexcept
    {
        start();
        int i = 0;

        for (; i < count && remaining > 0; ++i)
        {
            const auto gain = next();
            left[i] *= gain;

            if (right != nullptr)
                right[i] *= gain;
        }

        if (current != 1.0f)
            for (auto* channel : { left, right })
                if (channel != nullptr)
                    std::for_each (channel + i, channel + count, [gain = current] (float& sample) { sample *= gain; });
    }

    bool hasStarted() const noexcept         { return ! isWaiting; }
    bool isRamping() const noexcept          { return remaining > 0; }
    int samplesLeft() const noexcept         { return remaining; }
    float getCurrent() const noexcept        { return current; }
    float getTarget() const noexcept         { return target; }

private:
    float current = 0.0f, target = 0.0f, step = 0.0f;
    int remaining = 0, length = 0;
    bool isWaiting = false;
};

} // namespace corvane
