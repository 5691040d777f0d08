#pragma once

namespace Dsp
{

inline constexpr double pi = 3.141592653589793;

/** Of a filter design; beyond it, rounding spoils the roots of some polynomials. */
inline constexpr int highestOrder = 24;

} // namespace Dsp
