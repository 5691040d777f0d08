/*
 * Runs the taps on a shared memory of interleaved frames and mixes their sum with the dry signal.
 * A block is cut into runs, and in each run the taps that feed back are rendered first, then the
 * input with their feedback is written, and then the other taps are rendered. Without a sounding
 * tap the input goes to a short side memory instead, from which the main one is faded in later.
 * After prepare or restart, the first call of process makes the settings given until then hold at
 * once.
 */
#include "TapEngine.h"

#include <utility>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;

/** Feedback above 0 dB grows up to here, 12 dB above full scale. */
constexpr float loudestSample = 4.0f;

/** Keeps the frames within reason; one that isn't a number becomes silence and never comes back. */
void bound (float* frames, int count) noexcept
{
    for (int i = 0; i < 2 * count; ++i)
    {
        const auto sample = frames[i] == frames[i] ? frames[i] : 0.0f;
        frames[i] = std::min (loudestSample, std::max (-loudestSample, sample));
    }
}

} // namespace

void TapEngine::prepare (double sampleRate)
{
    memory.prepare ((int) std::ceil (longestDelaySeconds * sampleRate));

    fadeLength = (int) (rampSeconds * sampleRate);
    missedInput.prepare (fadeLength);
    rate = sampleRate;

    for (auto& tap : taps)
        tap.prepare (rate);

    // Comes last, as it uses the fade length and the rate set above.
    restart();
}

void TapEngine::restart() noexcept
{
    memory.forget (fadeLength);
    numMissedFrames = 0;

    for (auto& tap : taps)
        tap.switchOff (memory.getTime());

    isStarting = true;
    wet.prepareToStart (rate, rampSeconds);
    dry.prepareToStart (rate, rampSeconds);
}

void TapEngine::switchTapOn (int tap, const DelayTap::Settings& settings) noexcept
{
    taps[(size_t) tap].switchOn (settings, memory.getTime());
}

void TapEngine::switchTapOff (int tap) noexcept
{
    taps[(size_t) tap].switchOff (memory.getTime());
}

void TapEngine::setGains (float wetGain, float dryGain) noexcept
{
    wet.setTarget (wetGain);
    dry.setTarget (dryGain);
}

void TapEngine::process (float* left, float* right, int numSamples) noexcept
{
    if (std::exchange (isStarting, false))
        for (auto& tap : taps)
            tap.prepare (rate); // allocates nothing at the rate that it has already

    while (numSamples > 0)
    {
        auto count = std::min (numSamples, DelayMemory::maxRun);

        // Taps that feed back read before the run is written, so a run mustn't be longer than
        // their shortest delay, or they would need frames that aren't there yet. That delay must
        // be at least one frame for the loop to advance.
        for (const auto& tap : taps)
            if (tap.feedsBack())
                count = std::min (count, tap.getShortestDelay());

        processRun (left, right, count);

        left += count;
        right += count;
        numSamples -= count;
    }
}

void TapEngine::processRun (float* left, float* right, int count) noexcept
{
    std::array<DelayTap*, numTaps> feeding, others;
    int numFeeding = 0, numOthers = 0;

    for (auto& tap : taps)
    {
        if (tap.feedsBack())
            feeding[(size_t) numFeeding++] = &tap;
        else if (! tap.isSilent())
            others[(size_t) numOthers++] = &tap;
    }

    float input[2 * DelayMemory::maxRun], sum[2 * DelayMemory::maxRun] = {};

    for (int i = 0; i < count; ++i)
    {
        // A copy, because feedback is added to it while mix still needs the dry signal in left and
        // right.
        input[2 * i] = left[i];
        input[2 * i + 1] = right[i];
    }

    if (numFeeding + numOthers == 0)
    {
        missedInput.write (input, count);
        numMissedFrames = std::min (fadeLength, numMissedFrames + count);
    }
    else
    {
        // The exchange clears the count, so the missed input is faded in once, by the first run
        // with a sounding tap.
        memory.fadeInto (missedInput, std::exchange (numMissedFrames, 0));
        // Taken once, before the write, so that both groups of taps are rendered for the same
        // moment.
        const auto now = memory.getTime();

        for (int i = 0; i < numFeeding; ++i)
            feeding[(size_t) i]->render (memory, now, count, sum, input);

        // Must come before the write: a bad value in the memory would go round with the feedback.
        bound (input, count);
        memory.write (input, count);

        for (int i = 0; i < numOthers; ++i)
            others[(size_t) i]->render (memory, now, count, sum, input);
    }

    // Called for silent runs too, so the dry signal passes and the gain ramps move on.
    mix (left, right, sum, count);
}

void TapEngine::mix (float* left, float* right, const float* sum, int count) noexcept
{
    float wetGains[DelayMemory::maxRun], dryGains[DelayMemory::maxRun];
    wet.fill (wetGains, count);
    dry.fill (dryGains, count);

    for (int i = 0; i < count; ++i)
    {
        left[i] = dryGains[i] * left[i] + wetGains[i] * sum[2 * i];
        right[i] = dryGains[i] * right[i] + wetGains[i] * sum[2 * i + 1];
    }
}

} // namespace corvane
