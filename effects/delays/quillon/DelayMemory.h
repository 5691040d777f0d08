#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace corvane
{

/** The stereo signal of the last seconds, which all taps read. A frame is a left and a right sample, side by side. */
class DelayMemory
{
public:
    /** The most frames that are read or written at a time. */
    static constexpr int maxRun = 256;

    /** Makes room for the longest delay, in frames, and fills it with silence. */
    void prepare (int longestDelay);

    void write (const float* frames, int count) noexcept;

    /** Fades the last frames over to those of another memory, so that what comes after them there can follow here. */
    void fadeInto (const DelayMemory&, int count) noexcept;

    /** Writes some silence, and forgets what was there before it. */
    void forget (int numSilentFrames) noexcept;

    /** The time of the next frame to be written. */
    std::int64_t getTime() const noexcept { return time; }

    /** The first frame that is there with the one before it. */
    std::int64_t getOldestTime() const noexcept { return std::max (beginning, time - size) + 1; }

    /** The frame at this time, with the one before it and up to maxRun - 1 later ones beside it. */
    const float* getFrames (std::int64_t frameTime) const noexcept
    {
        return samples.data() + 2 * ((frameTime - 1) % size + 1);
    }

private:
    /** The first frames stand a second time behind the last ones, so that no run has to wrap. */
    std::vector<float> samples;
    std::int64_t size = 0, time = 0;
    std::int64_t beginning = 0; ///< the first frame that is not forgotten
};

} // namespace corvane
