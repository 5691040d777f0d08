#pragma once

#include <algorithm>
#include <vector>

namespace corvane
{

/** A delay line that is written in blocks and keeps its past in one piece of memory, so that whole blocks can be read
    and combined without wrapping: the sample written d samples before block[i] is block[i - d].
*/
class DelayHistory
{
public:
    void prepare (int longestDelay, int longestBlock)
    {
        kept = longestDelay;
        samples.resize ((size_t) (2 * kept + longestBlock));
        clear();
    }

    void clear() noexcept
    {
        position = kept;
        std::fill_n (samples.begin(), kept, 0.0f);
    }

    /** Where the next `count` samples belong. The caller writes all of them. */
    float* next (int count) noexcept
    {
        if (position + count > (int) samples.size())
        {
            std::copy_n (samples.begin() + (position - kept), kept, samples.begin());
            position = kept;
        }

        auto* block = samples.data() + position;
        position += count;
        return block;
    }

    /** What lies `delay` samples before the next sample. */
    const float* past (int delay) const noexcept { return samples.data() + (position - delay); }

private:
    std::vector<float> samples;
    int position = 0, kept = 0;
};

} // namespace corvane
