#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <algorithm>
#include <cmath>

namespace fennik
{

/** The level of a channel as displays show it: full scale is 1, a 1024th of it 0, and it falls by 1 in a second. */
class PeakMeter
{
public:
    void listen (const float* samples, std::size_t numSamples) noexcept
    {
        const auto range = juce::FloatVectorOperations::findMinAndMax (samples, (int) numSamples);
        peak = std::max ({ peak, -range.getStart(), range.getEnd() });
    }

    /** The level since the last call, so many seconds ago. */
    float update (float seconds) noexcept
    {
        const auto level = peak > 0.0001f ? 1.0f + 0.1f * std::log2 (peak) : 0.0f;
        shown = std::max ({ 0.0f, level, shown - seconds });
        peak = 0.0f;
        return shown;
    }

private:
    float peak = 0.0f, shown = 0.0f;
};

} // namespace fennik
