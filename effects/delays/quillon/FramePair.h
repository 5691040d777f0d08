#pragma once

#include <cstring>

namespace corvane
{

/** Two stereo frames (left, right, left, right) that are calculated side by side. */
using FramePair = float __attribute__ ((vector_size (16)));

inline FramePair loadFrames (const float* first, const float* second) noexcept
{
    double halves[2]; // a frame fits into one
    std::memcpy (halves, first, sizeof (double));
    std::memcpy (halves + 1, second, sizeof (double));

    using Halves = double __attribute__ ((vector_size (16)));
    return (FramePair) Halves { halves[0], halves[1] };
}

inline void storeFrames (FramePair pair, float* first, float* second) noexcept
{
    std::memcpy (first, &pair, sizeof (double));
    std::memcpy (second, reinterpret_cast<const char*> (&pair) + sizeof (double), sizeof (double));
}

} // namespace corvane
