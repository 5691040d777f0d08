#pragma once

namespace Dsp
{

inline constexpr double pi = 3.141592653589793;

} // namespace Dsp
