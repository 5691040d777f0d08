#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** Gaussian noise with a standard deviation of 1, independent on both channels. */
class TapeHiss
{
public:
    struct Frame
    {
        float left, right;
    };

    /** A random point inside the unit circle gives two independent values at once. */
    Frame next() noexcept
    {
        float x, y, square;

        do
        {
            x = 2.0f * random.nextFloat() - 1.0f;
            y = 2.0f * random.nextFloat() - 1.0f;
            square = x * x + y * y;
        }
        while (square >= 1.0f || square == 0.0f);

        const auto scale = std::sqrt (-2.0f * std::log (square) / square);
        return { x * scale, y * scale };
    }

private:
    juce::Random random;
};

} // namespace corvane
