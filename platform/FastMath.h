#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

/*  Logarithm and power without a branch or a call, so that the compiler turns loops over them into vector code. Both
    are exact at 1 and 0.
*/
namespace corvane
{

template <typename To, typename From>
To sameBits (From from) noexcept
{
    static_assert (sizeof (To) == sizeof (From));
    To to;
    std::memcpy (&to, &from, sizeof (to));
    return to;
}

/** For positive numbers that are not denormal; right to a thousandth of a decibel over the whole range of levels. */
inline float fastLog2 (float x) noexcept
{
    // x = mantissa * 2 ^ exponent, with the mantissa between sqrt (1/2) and sqrt (2)
    constexpr std::int32_t lowestMantissa = 0x3f3504f3, fraction = 0x007fffff;
    const auto offset = sameBits<std::int32_t> (x) - lowestMantissa;
    const auto exponent = (float) (offset >> 23);
    const auto mantissa = sameBits<float> ((offset & fraction) + lowestMantissa);

    // ln m = 2 (s + s^3 / 3 + s^5 / 5 + ...)
    constexpr auto scale = 2.88539008f; // 2 / ln 2
    const auto s = (mantissa - 1.0f) / (mantissa + 1.0f), square = s * s;
    return exponent + s * (scale + square * (scale / 3.0f + square * (scale / 5.0f + square * (scale / 7.0f))));
}

/** To 2e-7 of the value, for numbers up to 127; 2 ^ -126 is the smallest result. */
inline float fastExp2 (float x) noexcept
{
    x = std::max (x, -126.0f);

    // At this size a float has no room for a fraction, and its lowest bits count in ones
    constexpr auto rounding = 12582912.0f; // 1.5 * 2 ^ 23
    const auto rounded = x + rounding;
    const auto power = sameBits<float> ((sameBits<std::uint32_t> (rounded) << 23) + 0x3f800000u);

    const auto r = x - (rounded - rounding); // from -0.5 to 0.5
    return power * (1.0f + r * (0.69314698f + r * (0.24022242f + r * (0.055507338f + r * (0.0096715128f + r * 0.0013264712f)))));
}

} // namespace corvane
