#pragma once

#include <algorithm>
#include <vector>

namespace corvane
{

/** Holds gains back until the sound that they were found for arrives, or a lookahead earlier.

    A new lookahead moves the place that is read by a sample each sample: the gains run faster or stand for a moment, and
    never jump.
*/
class GainDelay
{
public:
    /** Starts at the lookahead that was set, with gains of 1. */
    void prepare (int latencySamples)
    {
        latency = latencySamples;
        gains.assign ((size_t) latency + 1, 1.0f);
        newest = 0;
        wait = getTarget();
    }

    /** At most the latency counts. */
    void setLookahead (int samples) noexcept    { lookahead = samples; }

    void process (float* samples, int count) noexcept
    {
        const auto size = (int) gains.size(), target = getTarget();

        for (int i = 0; i < count; ++i)
        {
            newest = newest + 1 < size ? newest + 1 : 0;
            gains[(size_t) newest] = samples[i];

            wait += wait < target ? 1 : wait > target ? -1 : 0;
            samples[i] = gains[(size_t) (newest >= wait ? newest - wait : newest - wait + size)];
        }
    }

private:
    int getTarget() const noexcept    { return std::max (0, latency - lookahead); }

    std::vector<float> gains { 1.0f };
    int latency = 0, lookahead = 0, newest = 0, wait = 0;
};

} // namespace corvane
