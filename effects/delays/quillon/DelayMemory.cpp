/*
 * Keeps the recent signal in a ring, addressed by a running frame count modulo its size, and
 * renews the copy behind the end whenever the first frames may have changed.
 */
#include "DelayMemory.h"

namespace corvane
{

void DelayMemory::prepare (int longestDelay)
{
    // A reader may come after the write, up to maxRun frames late, and interpolates with one frame
    // more.
    size = longestDelay + maxRun + 1;
    // Starting at `size` makes the whole ring count as past silence.
    time = size;
    beginning = 0;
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

void DelayMemory::forget (int numSilentFrames) noexcept
{
    constexpr float silence[2 * maxRun] = {};
    beginning = time;

    for (int left = numSilentFrames; left > 0; left -= maxRun)
        write (silence, std::min (left, maxRun));
}

void DelayMemory::fadeInto (const DelayMemory& other, int count) noexcept
{
    for (int framesBack = count; framesBack > 0; --framesBack)
    {
        auto* const frame = samples.data() + 2 * ((time - framesBack) % size);
        const auto* const otherFrame = other.getFrames (other.time - framesBack);
        // A count of 3 gives 0.25, 0.5 and 0.75; the frame after them would be the other's in
        // full.
        const auto part = 1.0f - (float) framesBack / (float) (count + 1);

        for (int side : { 0, 1 })
            frame[side] += part * (otherFrame[side] - frame[side]);
    }

    std::copy_n (samples.data(), 2 * maxRun, samples.data() + 2 * size);
}

} // namespace corvane
