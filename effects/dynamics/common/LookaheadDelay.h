#pragma once

#include <algorithm>
#include <vector>

namespace corvane
{

/** Remembers one channel's past in one piece, so that a run of samples can be read at any delay. */
class LookaheadDelay
{
public:
    void prepare (int longestDelay)
    {
        kept = longestDelay;
        end = kept;
        samples.assign ((size_t) (kept + std::max (kept, longestRun)), 0.0f);
    }

    /** Takes up to longestRun samples and returns where they are now: what lies before them came before them. The
        place is good until the next call.
    */
    const float* push (const float* source, int count) noexcept
    {
        auto* const start = samples.data();

        if (end + count > (int) samples.size())
        {
            std::copy (start + end - kept, start + end, start);
            end = kept;
        }

        auto* const place = start + end;
        std::copy (source, source + count, place);
        end += count;
        return place;
    }

    static constexpr int longestRun = 1024;

private:
    std::vector<float> samples;
    int kept = 0, end = 0;
};

} // namespace corvane
