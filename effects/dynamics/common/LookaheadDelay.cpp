/*
 * Delays up to two channels by appending new samples to a straight piece of memory and reading the
 * latency behind them. When a run no longer fits, the last stretch of that length moves to the
 * front, and writing goes on after it.
 */
#include "LookaheadDelay.h"

namespace corvane
{

void LookaheadDelay::prepare (double sampleRate)
{
    rate = sampleRate;
    latency = (int) (sampleRate * longestMs / 1000.0);
    end = latency;

    for (auto& samples : history)
        samples.assign ((size_t) (latency + std::max (latency, longestRun)), 0.0f);
}

int LookaheadDelay::getSamplesFor (float lookaheadMs) const noexcept
{
    constexpr double blur = 0.001; // of a lookahead in single precision, in samples
    // Rounds up: 0.1 ms at 48 kHz are 4.8 samples and give 5. Without the blur, a product just
    // above a whole number would cost one more.
    return juce::jlimit (0, latency, (int) std::ceil (rate * lookaheadMs / 1000.0 - blur));
}

void LookaheadDelay::process (juce::AudioBuffer<float>& buffer) noexcept
{
    const auto numChannels = std::min ((int) history.size(), buffer.getNumChannels());

    for (int start = 0; start < buffer.getNumSamples(); start += longestRun)
    {
        const auto count = std::min (longestRun, buffer.getNumSamples() - start);
        const auto isFull = end + count > (int) history[0].size();

        for (int channel = 0; channel < numChannels; ++channel)
        {
            auto* const past = history[(size_t) channel].data();

            if (isFull)
                std::copy (past + end - latency, past + end, past);

            auto* const newest = past + (isFull ? latency : end);
            // Stored before it is read, as a run longer than the latency plays some of its own
            // samples.
            std::copy_n (buffer.getReadPointer (channel, start), count, newest);
            buffer.copyFrom (channel, start, newest - latency, count);
        }

        end = (isFull ? latency : end) + count;
    }
}

} // namespace corvane
