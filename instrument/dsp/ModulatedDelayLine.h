#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace fennik
{

/** A line whose taps may lie between samples and move: a first-order all-pass fills the gap without dulling the sound. */
class ModulatedDelayLine
{
public:
    /** A tap's memory belongs to whoever reads it. */
    struct Tap
    {
        std::uint32_t delay; ///< whole samples to the older of the two that it lies between
        float coefficient;
    };

    /** For delays from 2 samples. */
    static Tap tapAt (float delay) noexcept
    {
        // The gap stays between half a sample and one and a half, where the all-pass settles quickly.
        const auto whole = (std::int32_t) (delay + 0.5f);
        const float gap = delay + 1.0f - (float) whole;
        return { (std::uint32_t) whole, (1.0f - gap) / (1.0f + gap) };
    }

    /** Makes room for this delay and clears the line. */
    void setMaxDelay (std::size_t numSamples)
    {
        std::size_t size = 4;

        while (size < numSamples + 3)
            size *= 2;

        samples.assign (size, 0.0f);
        mask = (std::uint32_t) size - 1;
    }

    std::size_t getMaxDelay() const noexcept { return samples.size() - 3; }
    void clear() noexcept { std::fill (samples.begin(), samples.end(), 0.0f); }

    void push (float sample) noexcept
    {
        position = (position + 1) & mask;
        samples[position] = sample;
    }

    /** Adds to the sample that was pushed last. */
    void add (float sample) noexcept { samples[position] += sample; }

    float read (Tap tap, float& memory) const noexcept
    {
        const float newer = samples[(position - tap.delay + 1) & mask], older = samples[(position - tap.delay) & mask];
        return memory = tap.coefficient * newer + older - tap.coefficient * memory;
    }

private:
    std::vector<float> samples;
    std::uint32_t mask = 0, position = 0;
};

} // namespace fennik
