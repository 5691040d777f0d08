#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace corvane
{

/** Makes an old sound give way to the new one where both together would be louder than what was heard before: under a held bass, the
    echoes of both would add up.
*/
class GivingWay
{
public:
    void prepare (double sampleRate) noexcept
    {
        heard.prepare (0.5 * sampleRate / stride);
        samplesToNext = 0;

        for (auto* levels : { &oldLevels, &newLevels })
            for (auto& level : *levels)
                level.prepare (0.01 * sampleRate); // half a cycle of a bass

        gainStep = (float) (1.0 - std::exp (-1.0 / (0.002 * sampleRate)));
    }

    /** Takes note of how loud it is. A few samples tell enough. */
    void listen (const float* left, const float* right, int numSamples) noexcept
    {
        for (; samplesToNext < numSamples; samplesToNext += stride)
            heard.add (std::max (std::abs (left[samplesToNext]), std::abs (right[samplesToNext])));

        samplesToNext -= numSamples;
    }

    /** What was heard up to now is the old sound. */
    void begin() noexcept
    {
        loudest = heard.get();
        gain = nextGain = 1.0f;

        for (auto* levels : { &oldLevels, &newLevels })
            for (auto& level : *levels)
                level.forget();
    }

    void process (std::array<float*, 2> oldSides, std::array<const float*, 2> newSides, int count) noexcept
    {
        for (int i = 0; i < count; ++i)
        {
            auto wanted = 1.0f;

            for (size_t side = 0; side < 2; ++side)
            {
                oldLevels[side].add (std::abs (oldSides[side][i]));
                newLevels[side].add (std::abs (newSides[side][i]));

                const auto oldLevel = oldLevels[side].get(), newLevel = newLevels[side].get();
                loudest = std::max (loudest, newLevel);

                if (oldLevel + newLevel > loudest)
                    wanted = std::min (wanted, (loudest - newLevel) / oldLevel);
            }

            // Twice, so that it moves without corners, which would be heard as ticks
            nextGain += gainStep * (wanted - nextGain);
            gain += gainStep * (nextGain - gain);

            for (auto* side : oldSides)
                side[i] *= gain;
        }
    }

    float getGain() const noexcept { return gain; }

    /** How loud the old sound was before it ended. */
    float getLoudness() const noexcept { return heard.get(); }

private:
    /** The highest value of the last one or two stretches of time. */
    class RecentPeak
    {
    public:
        void prepare (double numValues) noexcept
        {
            length = (int) numValues;
            forget();
        }

        void forget() noexcept
        {
            now = before = 0.0f;
            left = length;
        }

        void add (float value) noexcept
        {
            now = std::max (now, value);

            if (--left <= 0)
            {
                before = std::exchange (now, 0.0f);
                left = length;
            }
        }

        float get() const noexcept { return std::max (now, before); }

    private:
        float now = 0.0f, before = 0.0f;
        int left = 0, length = 0;
    };

    static constexpr int stride = 16;
    RecentPeak heard;
    int samplesToNext = 0;

    std::array<RecentPeak, 2> oldLevels, newLevels;
    float loudest = 0.0f;               ///< of what was heard before and of the new sound
    float gain = 1.0f, nextGain = 1.0f; ///< of the old sound
    float gainStep = 0.0f;
};

} // namespace corvane
