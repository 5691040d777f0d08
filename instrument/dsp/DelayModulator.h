/*
 * Reads a step of samples from two places in a memory, shifted in opposite directions by one slow
 * curve, and interpolates between neighbours. The two shifts add up to depth + 1 throughout.
 * Reading leaves the phase alone, so advance has to follow with the number of samples played.
 */
#pragma once

#include "ReverbMemory.h"
#include "RoundedHump.h"

#include <array>

namespace fennik
{

/** Shortens two delays of a reverb in turn, so that its tail doesn't ring. */
class DelayModulator
{
public:
    using Steps = std::array<float, ReverbMemory::stepSize>;

    void set (float humpsPerSecond, float samplePeriod, int newDepth) noexcept
    {
        // A cycle is 2^32, so the phase wraps by itself. The product of the first two has to be
        // from 0 to below 1 to fit.
        increment = (std::uint32_t) (humpsPerSecond * samplePeriod * 0x1p32f);
        depth = (float) newDepth;
    }

    /** What arrives at two places when it is read some samples earlier. */
    void read (const ReverbMemory& memory, int place1, Steps& arriving1, int place2, Steps& arriving2) const noexcept
    {
        const auto earlier = [&] (std::uint32_t i) { return depth * roundedHump (phase + i * increment); };
        const int whole = (int) earlier (0), lastWhole = (int) earlier (ReverbMemory::stepSize - 1), all = (int) depth;

        // Most of the time, the same two neighbours serve the whole step.
        if (whole == lastWhole)
        {
            const auto* first = memory.at (place1 + whole);
            const auto* firstAbove = memory.at (place1 + whole + 1);
            const auto* second = memory.at (place2 + all - whole);
            const auto* secondAbove = memory.at (place2 + all - whole + 1);

            for (std::uint32_t i = 0; i < ReverbMemory::stepSize; ++i)
            {
                const float part = earlier (i) - (float) whole;
                arriving1[i] = first[i] + part * (firstAbove[i] - first[i]);
                // With depth 8 and a shift of 2.25, the first reads at place1 + 2.25 and the
                // second at place2 + 6.75.
                arriving2[i] = secondAbove[i] + part * (second[i] - secondAbove[i]);
            }

            return;
        }

        // Here the shift crosses a whole sample within the step, so each sample picks its own
        // neighbours.
        for (std::uint32_t i = 0; i < ReverbMemory::stepSize; ++i)
        {
            const int wholeNow = (int) earlier (i);
            const float part = earlier (i) - (float) wholeNow;
            const auto between = [&] (int place, float way) { return memory.at (place)[i] + way * (memory.at (place + 1)[i] - memory.at (place)[i]); };
            arriving1[i] = between (place1 + wholeNow, part);
            arriving2[i] = between (place2 + all - wholeNow, 1.0f - part);
        }
    }

    void advance (std::size_t numSamples) noexcept { phase += (std::uint32_t) numSamples * increment; }

private:
    std::uint32_t phase = 0, increment = 0;
    float depth = 0.0f;
};

} // namespace fennik
