#include "DelayMemory.h"

#include <algorithm>

namespace corvane
{

void DelayMemory::prepare (int longestDelay)
{
    size = longestDelay + maxRun + 1;
    time = size;
    samples.assign (2 * (size_t) (size + maxRun), 0.0f);
    samples.shrink_to_fit();
}

void DelayMemory::write (const float* frames, int count) noexcept
{
    const auto start = time % size;
    const auto beforeEnd = std::min<std::int64_t> (count, size - start);
    auto* const ring = samples.data();

    std::copy_n (frames, 2 * beforeEnd, ring + 2 * start);
    std::copy_n (frames + 2 * beforeEnd, 2 * (count - beforeEnd), ring);

    if (start < maxRun || beforeEnd < count)
        std::copy_n (ring, 2 * maxRun, ring + 2 * size);

    time += count;
}

} // namespace corvane
