#pragma once

#include <cmath>

namespace fennik
{

/** 0 for a state that nobody could hear any more. Left to fade further, it would become so small that the processor calculates
    with it a hundred times as slowly. */
template <class Number>
Number withoutDenormals (Number state) noexcept
{
    return std::abs (state) < (Number) 1.0e-20 ? (Number) 0 : state;
}

} // namespace fennik
