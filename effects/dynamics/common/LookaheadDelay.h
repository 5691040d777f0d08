#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <vector>

namespace corvane
{

/** Plays the first two channels later by the longest lookahead, so that the latency never changes. */
class LookaheadDelay
{
public:
    static constexpr float longestMs = 10.0f;

    void prepare (double sampleRate);
    int getLatencySamples() const noexcept    { return latency; }

    /** So many samples, and never less than was asked for. */
    int getSamplesFor (float lookaheadMs) const noexcept;

    void process (juce::AudioBuffer<float>&) noexcept;

private:
    static constexpr int longestRun = 1024;

    double rate = 44100.0;
    int latency = 0;

    /** Each channel's past in one piece, followed by room for new samples. */
    std::array<std::vector<float>, 2> history;
    int end = 0;
};

} // namespace corvane
