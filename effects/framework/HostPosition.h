#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace corvane
{

/** Nothing when the host doesn't say. */
using HostPosition = juce::Optional<juce::AudioPlayHead::PositionInfo>;

inline HostPosition getHostPosition (juce::AudioPlayHead* playHead)
{
    return playHead != nullptr ? playHead->getPosition() : HostPosition();
}

/** The song's tempo and metre. What a host leaves out, or gives as nonsense, counts as 120 beats a minute and 4/4. */
struct SongTempo
{
    SongTempo() = default;

    SongTempo (const HostPosition& hostPosition) noexcept
    {
        const auto position = hostPosition.orFallback (juce::AudioPlayHead::PositionInfo());
        constexpr double lowestBpm = 0.1, highestBpm = 100000.0;
        const auto givenBpm = position.getBpm().orFallback (0.0);
        const auto metre = position.getTimeSignature().orFallback (juce::AudioPlayHead::TimeSignature());

        if (givenBpm >= lowestBpm && givenBpm <= highestBpm)
            bpm = givenBpm;

        if (metre.numerator > 0)
            numerator = metre.numerator;

        if (metre.denominator > 0)
            denominator = metre.denominator;
    }

    double bpm = 120.0;
    int numerator = 4, denominator = 4;
};

} // namespace corvane
