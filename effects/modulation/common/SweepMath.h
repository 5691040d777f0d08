#pragma once

#include "effects/framework/dsp/Constants.h"
#include "platform/FastMath.h"

namespace corvane
{

/** As std::clamp, but by value, which keeps loops over it free of branches. */
inline float limitTo (float lowest, float highest, float value) noexcept
{
    const auto limited = value < highest ? value : highest;
    return limited > lowest ? limited : lowest;
}

/** tan (pi frequency) to 2e-6 of the value, for frequencies in cycles per sample up to the highest. */
inline float fastTanPi (float frequency) noexcept
{
    constexpr auto highest = (float) Dsp::highestFrequency;
    const auto f = frequency < highest ? frequency : highest;
    const auto ff = f * f;
    return f * (0.78539889f + ff * (-0.55783300f + ff * (-0.13279071f + ff * -0.06523609f))) / (0.25f - ff);
}

} // namespace corvane
