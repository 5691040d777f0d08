#pragma once

#include <cstdint>

namespace fennik
{

/** The LFO of the delays: from 0 to 1 and back over the 32 bits of a phase. */
inline float roundedHump (std::uint32_t phase) noexcept
{
    const float x = (float) (std::int32_t) (phase >> 8) * 0x1p-24f;
    const float hump = 4.0f * x * (1.0f - x);
    return hump * hump;
}

} // namespace fennik
