#pragma once

#include "effects/framework/LinearRamp.h"

#include <array>

namespace corvane
{

/** Pan -> spread -> flip -> gain of stereo frames, as one mixture of both sides that moves to new settings in 10 ms. */
class SidePlacement
{
public:
    struct Settings
    {
        float pan = 0.0f;        ///< -1 folds the right side into the left one, 1 the left side into the right one
        float spread = 1.0f;     ///< 0 is mono, 1 leaves the sides as they are, 2 is wide
        bool isFlipped = false;
        float gain = 1.0f;
    };

    /** Jumps to the last settings. */
    void prepare (double sampleRate) noexcept;

    void set (const Settings&) noexcept;
    void process (float* frames, int count) noexcept;

    /** Until the last settings are reached. */
    int getFramesLeft() const noexcept;

private:
    /** Left to left, right to left, left to right, right to right */
    std::array<LinearRamp, 4> gains;
};

} // namespace corvane
