#pragma once

#include <cstdint>
#include <cstring>

namespace corvane
{

/** As std::clamp, but by value, which keeps loops over it free of branches. */
inline float limitTo (float lowest, float highest, float value) noexcept
{
    const auto limited = value < highest ? value : highest;
    return limited > lowest ? limited : lowest;
}

/** 2 ^ exponent to 1e-7 of the value, for exponents from -126 to 126. Loops over it run four samples at a time. */
inline float fastExp2 (float exponent) noexcept
{
    // A positive number truncates downwards; 127 is also the bias of a float's exponent.
    const auto biased = (std::int32_t) (exponent + 127.0f);
    const auto x = exponent - (float) (biased - 127);

    const auto bits = biased << 23;
    float power;
    std::memcpy (&power, &bits, sizeof power);

    return power * (0.99999990f + x * (0.69315449f + x * (0.24014182f + x * (0.05586034f + x * (0.00894959f + x * 0.00189375f)))));
}

/** The highest frequency that a swept filter goes to, in cycles per sample: it stays stable whatever the sample rate. */
constexpr float highestSweptFrequency = 0.49f;

/** tan (pi frequency) to 2e-6 of the value, for frequencies in cycles per sample up to the highest. */
inline float fastTanPi (float frequency) noexcept
{
    const auto f = frequency < highestSweptFrequency ? frequency : highestSweptFrequency;
    const auto ff = f * f;
    return f * (0.78539889f + ff * (-0.55783300f + ff * (-0.13279071f + ff * -0.06523609f))) / (0.25f - ff);
}

} // namespace corvane
