#pragma once

namespace corvane
{

/** The same moment of the left and the right channel, for loops that can't look ahead; half of it is spare. */
using StereoFrame = float __attribute__ ((vector_size (16)));

inline StereoFrame limit (StereoFrame frame, float size) noexcept
{
    const auto highest = StereoFrame {} + size, lowest = StereoFrame {} - size;
    const StereoFrame limited = frame < highest ? frame : highest;
    return limited > lowest ? limited : lowest;
}

} // namespace corvane
