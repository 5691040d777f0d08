#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace fennik
{

/** The phase of an oscillator that a master of another pitch restarts with each of its cycles (hard sync).

    The 32 bits of a phase span a cycle. Modulation is added to the steps of both, in half cycles a sample.
*/
class SyncedPhase
{
public:
    static constexpr std::size_t numSteps = 16;
    using Steps = std::array<std::uint32_t, numSteps>;

    /** What a master that runs backwards does to the other. */
    enum class Backwards
    {
        restartsPerCycle,
        restartsPerSample
    };

    /** 1 is half the sample rate. */
    void setIncrements (float master, float slave) noexcept
    {
        masterIncrement = toPhase (0.5 * master);
        slaveIncrement = toPhase (0.5 * slave);
        ratio = masterIncrement == slaveIncrement ? 1.0 : masterIncrement > 0 ? (double) slaveIncrement / masterIncrement : 0.0;
    }

    /** Puts the master at a place in its cycle, 0 to 1, and the other where it is by then. */
    void start (double cycles) noexcept
    {
        masterPhase = toPhase (cycles);
        synchronise();
    }

    void synchronise() noexcept { slavePhase = (std::uint32_t) (std::int64_t) (ratio * masterPhase); }

    std::uint32_t getMasterPhase() const noexcept { return masterPhase; }
    std::uint32_t getSlavePhase() const noexcept { return slavePhase; }

    /** Writes the phases of the next samples and moves past as many of them as are used, 16 at most. */
    void advance (Steps& phases, std::size_t numUsed) noexcept
    {
        if (isUnison())
        {
            const auto first = slavePhase, increment = slaveIncrement;

            for (std::uint32_t i = 0; i < numSteps; ++i)
                phases[i] = first + i * increment;

            masterPhase = slavePhase = first + (std::uint32_t) numUsed * increment;
            return;
        }

        for (std::size_t i = 0; i < numUsed; ++i)
        {
            phases[i] = slavePhase;
            masterPhase += masterIncrement;
            slavePhase += slaveIncrement;

            if (masterPhase < masterIncrement)
                synchronise();
        }
    }

    template <Backwards backwards>
    void advanceModulated (Steps& phases, std::size_t numUsed, const float* modulation, float depth) noexcept
    {
        if (isUnison())
        {
            for (std::size_t i = 0; i < numUsed; ++i)
            {
                phases[i] = slavePhase;
                slavePhase += slaveIncrement + (std::uint32_t) toModulation (modulation[i] * depth);
            }

            masterPhase = slavePhase;
            return;
        }

        for (std::size_t i = 0; i < numUsed; ++i)
        {
            const auto modulated = toModulation (modulation[i] * depth);
            const auto step = masterIncrement + modulated;
            const auto position = masterPhase + (backwards == Backwards::restartsPerSample ? (std::int64_t) (std::uint32_t) step : step);

            phases[i] = slavePhase;
            masterPhase = (std::uint32_t) position;
            slavePhase += slaveIncrement + (std::uint32_t) modulated;

            if (position >> 32 != 0)
                synchronise();
        }
    }

private:
    bool isUnison() const noexcept { return masterIncrement == slaveIncrement && masterPhase == slavePhase; }

    static std::uint32_t toPhase (double cycles) noexcept { return (std::uint32_t) (std::int64_t) (cycles * 0x1p32); }

    /** Whatever can't be a step, because it isn't finite, counts as 0. */
    static std::int64_t toModulation (float halfCycles) noexcept
    {
        return halfCycles > -0x1p31f && halfCycles < 0x1p31f ? (std::int64_t) (halfCycles * 0x1p31f) : 0;
    }

    std::uint32_t masterPhase = 0, slavePhase = 0;
    std::uint32_t masterIncrement = 0, slaveIncrement = 0;
    double ratio = 0.0;
};

} // namespace fennik
