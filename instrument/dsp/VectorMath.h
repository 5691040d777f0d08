#pragma once

#include <cstdint>
#include <cstring>

namespace fennik
{

// Functions that the compiler can calculate for four samples at once. They are off by no more than the last bit or two.

inline std::uint32_t bitsOf (float x) noexcept
{
    std::uint32_t bits;
    std::memcpy (&bits, &x, sizeof (bits));
    return bits;
}

inline float fromBits (std::uint32_t bits) noexcept
{
    float x;
    std::memcpy (&x, &bits, sizeof (x));
    return x;
}

/** For x from -126 to 127. */
inline float fastExp2 (float x) noexcept
{
    constexpr float roundToInteger = 0x1.8p23f;
    const float shifted = x + roundToInteger;
    const float f = x - (shifted - roundToInteger);
    const float power = 1.0f + f * (0.69314697f + f * (0.2402212f + f * (0.05550713f + f * (0.00967554f + f * 0.00132765f))));

    return fromBits (bitsOf (power) + (bitsOf (shifted) << 23));
}

/** For x above 0 that isn't denormal. */
inline float fastLog2 (float x) noexcept
{
    constexpr std::uint32_t bitsOfSqrtHalf = 0x3f3504f3;
    const auto exponent = (std::int32_t) (bitsOf (x) - bitsOfSqrtHalf) >> 23;
    const float mantissa = fromBits (bitsOf (x) - ((std::uint32_t) exponent << 23));
    const float s = (mantissa - 1.0f) / (mantissa + 1.0f);
    const float s2 = s * s;

    return (float) exponent + s * (2.8853904f + s2 * (0.9615883f + s2 * 0.5957807f));
}

} // namespace fennik
