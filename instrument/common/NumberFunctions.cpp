#include "instrument/common/NumberFunctions.h"

#include <atomic>
#include <cstdint>

namespace fennik
{

namespace
{

/** A counter with large odd steps, whose every value is mixed into 24 random bits: no thread ever waits for another. */
uint32_t nextRandomBits() noexcept
{
    static std::atomic<uint64_t> counter { 0 };
    uint64_t bits = counter.fetch_add (0x9e3779b97f4a7c15u, std::memory_order_relaxed);
    bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9u;
    bits = (bits ^ (bits >> 27)) * 0x94d049bb133111ebu;
    return (uint32_t) (bits >> 40);
}

} // namespace

float randomUnipolar() noexcept
{
    return (float) nextRandomBits() * 0x1p-24f;
}

float randomBipolar() noexcept
{
    return (float) nextRandomBits() * 0x1p-23f - 1.0f;
}

} // namespace fennik
