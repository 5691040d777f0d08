#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <vector>

namespace corvane
{

/** Lets a processor hear its input before it has to play it. The sound always comes out later by the longest lookahead,
    so that the latency never changes.
*/
class LookaheadDelay
{
public:
    static constexpr float longestMs = 10.0f;

    void prepare (double sampleRate);

    void setLookahead (float milliseconds) noexcept    { lookaheadMs = milliseconds; }
    int getLatencySamples() const noexcept             { return latency; }

    /** Delays the buffer's first two channels. The key gets the same sound, earlier by the lookahead. */
    void process (juce::AudioBuffer<float>& buffer, juce::AudioBuffer<float>& key) noexcept;

private:
    static constexpr int longestRun = 1024;

    double rate = 44100.0;
    float lookaheadMs = 0.0f;
    int latency = 0;

    /** Each channel's past in one piece, followed by room for new samples. */
    std::array<std::vector<float>, 2> history;
    int end = 0;
};

} // namespace corvane
