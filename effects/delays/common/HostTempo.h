#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <atomic>

namespace corvane
{

/** The tempo and time signature that the host last gave. The audio thread updates it at the start of each block; any
    thread may read it.
*/
class HostTempo
{
public:
    /** What the host leaves out, or gives as nonsense, counts as 120 beats a minute and 4/4. */
    void update (juce::AudioPlayHead* playHead) noexcept
    {
        juce::AudioPlayHead::PositionInfo position;

        if (playHead != nullptr)
            position = playHead->getPosition().orFallback (position);

        const auto tempo = position.getBpm().orFallback (0.0);
        const auto signature = position.getTimeSignature().orFallback (juce::AudioPlayHead::TimeSignature());

        bpm = tempo >= lowestBpm && tempo <= highestBpm ? tempo : 120.0;
        numerator = signature.numerator > 0 ? signature.numerator : 4;
        denominator = signature.denominator > 0 ? signature.denominator : 4;
    }

    double getBpm() const noexcept                 { return bpm; }
    int getTimeSigNumerator() const noexcept       { return numerator; }
    int getTimeSigDenominator() const noexcept     { return denominator; }

    /** As many beats as the time signature's lower number, each of the length that the tempo gives. */
    double getWholeNoteSeconds() const noexcept    { return 60.0 / bpm * denominator; }

private:
    static constexpr double lowestBpm = 0.1, highestBpm = 100000.0;

    std::atomic<double> bpm { 120.0 };
    std::atomic<int> numerator { 4 }, denominator { 4 };
};

} // namespace corvane
