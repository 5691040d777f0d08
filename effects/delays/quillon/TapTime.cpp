/*
 * Turns a time in seconds into a value for one of two parameters, milliseconds or a grid step, and
 * writes it only if it differs from the present one. Both public ways in meet in the private
 * set(), whose flag picks the parameter. Writes join a gesture that stays open until endGesture().
 */
#include "TapTime.h"

namespace corvane
{

TapTime::TapTime (MultiTapAudioProcessor& p, int tapIndex)
    : processor (p), tap (tapIndex),
      milliseconds (p, p.getIndex (tap, MultiTapAudioProcessor::delayMs), [] {}),
      step (p, p.getIndex (tap, MultiTapAudioProcessor::delayIndex), [] {})
{
}

void TapTime::set (double seconds)
{
    set (seconds, processor.followsTempo());
}

void TapTime::copyToOtherMode()
{
    // The flag is the opposite of the mode in use, so this writes the parameter that doesn't count
    // yet. It has to run before the mode changes.
    set (processor.getTapDelaySeconds (tap), ! processor.followsTempo());
}

void TapTime::set (double seconds, bool onGrid)
{
    constexpr auto shortest = MultiTapAudioProcessor::shortestDelaySeconds, longest = TapEngine::longestDelaySeconds;
    seconds = juce::jlimit (shortest, longest, seconds);

    auto& parameter = onGrid ? step : milliseconds;
    // On the grid the value is a step's index, otherwise milliseconds: 0.5 s becomes 500.
    const auto value = onGrid ? (float) processor.getTapGrid().getNearestStep (seconds, longest)
                              : (float) (seconds * 1000.0);

    // The host's automation is spared what stays as it was.
    if (std::abs (value - parameter.get()) > 0.5f * parameter.range.interval)
        parameter.setWithinGesture (value);
}

void TapTime::endGesture()
{
    milliseconds.endGesture();
    step.endGesture();
}

} // namespace corvane
