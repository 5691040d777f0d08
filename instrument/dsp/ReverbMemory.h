#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace fennik
{

/** The one ring in which a reverb's whole network lives.

    Sound enters at the top and moves down by a place a sample. A delay is nothing but the distance of two places, and an
    all-pass works on what stands at its ends. As all distances are 16 or more, each stage does 16 samples at once.
*/
class ReverbMemory
{
public:
    static constexpr int top = 262143;
    static constexpr std::size_t stepSize = 16;

    /** Makes room for a network from the top to this place and clears it. */
    void setLowestPlace (int place)
    {
        size = 1024;

        while (size < (std::size_t) (top - place) + 2 * stepSize)
            size *= 2;

        samples.assign (size + stepSize, 0.0f);
        isClear = true;
    }

    std::size_t getSize() const noexcept { return size; }

    /** Takes its time, but only after something has sounded. */
    void clear() noexcept
    {
        if (! std::exchange (isClear, true))
            std::fill (samples.begin(), samples.end(), 0.0f);
    }

    /** What passes a place during the next 16 samples. Whoever writes there calls hasWritten afterwards. */
    const float* at (int place) const noexcept { return &samples[indexOf (place)]; }
    float* at (int place) noexcept { return &samples[indexOf (place)]; }

    /** The first 16 samples stand at the end once more, so that nobody who reads or writes has to look out for it. */
    void hasWritten (int place) noexcept
    {
        const auto begin = indexOf (place);

        if (begin < stepSize)
            std::copy (samples.begin() + (std::ptrdiff_t) begin, samples.begin() + stepSize, samples.begin() + (std::ptrdiff_t) (size + begin));
        else if (begin + stepSize > size)
            std::copy (samples.begin() + (std::ptrdiff_t) size, samples.begin() + (std::ptrdiff_t) (begin + stepSize), samples.begin());
    }

    void advance (std::size_t numSamples) noexcept
    {
        position += numSamples;
        isClear = false;
    }

private:
    std::size_t indexOf (int place) const noexcept { return (position + (std::size_t) place) & (size - 1); }

    std::vector<float> samples;
    std::size_t size = 0, position = 0;
    bool isClear = true;
};

} // namespace fennik
