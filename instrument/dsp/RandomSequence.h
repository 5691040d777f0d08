#pragma once

#include "instrument/common/NumberFunctions.h"

#include <cstdint>

namespace fennik
{

/** Random numbers for the inner loop of one unit. */
class RandomSequence
{
public:
    /** Another one each time, or always the same one if the seed is given: 0 to 1. */
    explicit RandomSequence (float seed = randomUnipolar()) noexcept : state ((std::uint32_t) (seed * 0x1p32f)) {}

    /** 0 to just below 1. */
    float nextUnipolar() noexcept { return (float) (std::int32_t) (next() >> 8) * 0x1p-24f; }

    /** -1 to just below 1. */
    float nextBipolar() noexcept { return (float) ((std::int32_t) next() >> 8) * 0x1p-23f; }

private:
    std::uint32_t next() noexcept { return state = state * 1664525u + 1013904223u; }

    std::uint32_t state;
};

} // namespace fennik
