#pragma once

namespace Dsp
{

inline constexpr double pi = 3.141592653589793;

/** Up to here a filter is sound, in cycles per sample, and from here on in Hz. */
inline constexpr double highestFrequency = 0.49, lowestFrequencyHz = 10.0;

/** Of a filter design; beyond it, rounding spoils the roots of some polynomials. */
inline constexpr int highestOrder = 24;

} // namespace Dsp
