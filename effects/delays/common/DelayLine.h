#pragma once

#include <algorithm>
#include <vector>

namespace corvane
{

/** A mono delay line that is read and written in short runs. Between two samples its signal is a straight line. */
class DelayLine
{
public:
    static constexpr int maxRun = 64;

    /** Makes room for the longest delay, in samples, and fills it with silence. */
    void prepare (int longestDelay)
    {
        size = longestDelay + 2;
        writeIndex = 0;
        numWritten = size;
        samples.assign ((size_t) (size + maxRun + 1), 0.0f);
        samples.shrink_to_fit();
    }

    /** From here on, all that was written before reads as silence. */
    void forget() noexcept
    {
        constexpr float silence = 0.0f; // beside the next sample
        numWritten = 0;
        write (&silence, 1);
    }

    /** Reads what was written `delay` samples before each of the next `count` ones; the delay is no shorter than the run. */
    void read (double delay, float* destination, int count) const noexcept
    {
        const auto whole = (int) delay;
        const auto fraction = (float) (delay - whole);
        const auto* source = getOlderNeighbour (whole);

        for (int i = 0; i < count; ++i)
            destination[i] = source[i + 1] + fraction * (source[i] - source[i + 1]);

        if (whole >= numWritten)
            std::fill_n (destination, std::min (count, whole + 1 - numWritten), 0.0f);
    }

    /** The same with a delay for each sample. */
    void read (const double* delays, float* destination, int count) const noexcept
    {
        for (int i = 0; i < count; ++i)
        {
            const auto whole = (int) delays[i];
            const auto fraction = (float) (delays[i] - whole);
            const auto* source = getOlderNeighbour (whole - i);
            destination[i] = whole - i < numWritten ? source[1] + fraction * (source[0] - source[1]) : 0.0f;
        }
    }

    void write (const float* source, int count) noexcept
    {
        const auto beforeEnd = std::min (count, size - writeIndex);
        std::copy_n (source, beforeEnd, samples.begin() + writeIndex);
        std::copy_n (source + beforeEnd, count - beforeEnd, samples.begin());

        if (writeIndex <= maxRun || beforeEnd < count)
            std::copy_n (samples.begin(), maxRun + 1, samples.begin() + size);

        writeIndex = beforeEnd < count ? count - beforeEnd : (writeIndex + count) % size;
        numWritten = std::min (size, numWritten + count);
    }

private:
    const float* getOlderNeighbour (int delay) const noexcept
    {
        const auto index = writeIndex - delay - 1;
        return samples.data() + (index < 0 ? index + size : index);
    }

    /** The first samples stand a second time behind the last ones, so that no run has to wrap. */
    std::vector<float> samples;
    int size = 0, writeIndex = 0;
    int numWritten = 0; ///< since the last time that all was forgotten
};

} // namespace corvane
