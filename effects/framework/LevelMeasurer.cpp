/*
 * Keeps one peak with its time and works out the fall only when a meter asks, so nothing has to
 * run between two levels. addLevel() replaces the pair; getLevel() takes off what has been lost
 * since then and changes nothing. The bipolar class does the same towards 0 dB from both sides.
 */
#include "LevelMeasurer.h"

#include <juce_core/juce_core.h>

namespace corvane
{

namespace
{
constexpr float silence = -100.0f;
constexpr float fallPerMs = 0.048f;
constexpr int holdMs = 50;

std::uint32_t nowMs() noexcept
{
    return juce::Time::getApproximateMillisecondCounter();
}
} // namespace

LevelMeasurer::LevelMeasurer() noexcept : LevelMeasurer (fallPerMs, silence, 0.0f) {}

LevelMeasurer::LevelMeasurer (float fall, float lowest, float highest) noexcept
    : peak (Peak { silence, nowMs() }), decayPerMs (fall), minimum (lowest), maximum (highest)
{
    // With a hidden lock in the atomic, the audio thread could have to wait for a meter.
    static_assert (std::atomic<Peak>::is_always_lock_free);
}

float LevelMeasurer::clamped (float level) const noexcept
{
    // Not a number passes through, but then fails the comparison in addLevel() and isn't stored.
    return level < minimum ? minimum : std::min (level, maximum);
}

float LevelMeasurer::millisecondsFallen (const Peak& held, std::uint32_t now) noexcept
{
    // The unsigned difference stays right when the counter wraps. 150 ms after a peak, 100 ms
    // count: 4.8 dB.
    return (float) std::max (0, (int) (now - held.timeMs) - holdMs);
}

void LevelMeasurer::addLevel (float level) noexcept
{
    const auto value = clamped (level);
    const auto now = nowMs();
    const auto held = peak.load (std::memory_order_relaxed);

    if (value > held.level - (float) (now - held.timeMs) * decayPerMs)
        peak.store ({ value, now }, std::memory_order_relaxed);
}

float LevelMeasurer::getLevel() const noexcept
{
    const auto held = peak.load (std::memory_order_relaxed);
    return held.level - millisecondsFallen (held, nowMs()) * decayPerMs;
}

//==============================================================================
BipolarLevelMeasurer::BipolarLevelMeasurer() noexcept : LevelMeasurer (fallPerMs, -30.0f, 0.0f)
{
    // The base starts at -100 dB, which would read here as a deep cut.
    peak.store ({ centre, nowMs() }, std::memory_order_relaxed);
}

void BipolarLevelMeasurer::addLevel (float level) noexcept
{
    const auto value = clamped (level);
    const auto now = nowMs();
    const auto held = peak.load (std::memory_order_relaxed);
    const auto fallen = (float) (now - held.timeMs) * decayPerMs;

    if (value > centre ? value > held.level - fallen : value < held.level + fallen)
        peak.store ({ value, now }, std::memory_order_relaxed);
}

float BipolarLevelMeasurer::getLevel() const noexcept
{
    const auto held = peak.load (std::memory_order_relaxed);
    const auto fallen = millisecondsFallen (held, nowMs()) * decayPerMs;

    // Stops at the centre: 150 ms after -3 dB, -3 + 4.8 gives 0, not 1.8.
    return held.level > centre ? std::max (held.level - fallen, centre)
                               : std::min (held.level + fallen, centre);
}

} // namespace corvane
