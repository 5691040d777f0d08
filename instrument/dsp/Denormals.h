#pragma once

#include <cmath>

namespace fennik
{

/** 0 for a state that nobody could hear any more. Left to fade further, it would become so small that the processor calculates
    with it a hundred times as slowly. */
inline float withoutDenormals (float state) noexcept { return std::abs (state) < 1.0e-20f ? 0.0f : state; }

} // namespace fennik
