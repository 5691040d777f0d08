/*
 * Renders the tape echo in place. process() splits a block into chunks that fit the arrays on the
 * stack, and processChunk() takes each through input gain, delay lines, hiss, cuts and mix. set()
 * only moves targets, which the ramps then approach sample by sample. prepare() has to come first,
 * as it gives the lines their memory and stores the rate that restart() uses again.
 */
#include "TapeDelay.h"

namespace corvane
{

void TapeDelay::prepare (double sampleRate)
{
    rate = sampleRate;
    lines.prepare (rate, longestSeconds);
    restart();
}

void TapeDelay::restart() noexcept
{
    lines.restart();
    cuts.prepare (rate);

    for (auto* ramp : { &input, &hissLevel, &wet, &dry })
        ramp->prepareToStart (rate, 0.01);
}

void TapeDelay::set (const Settings& settings) noexcept
{
    input.setTarget (settings.inputGain);
    hissLevel.setTarget (settings.hissLevel);
    wet.setTarget (settings.wetGain);
    dry.setTarget (settings.dryGain);

    // No side feeds itself: the whole feedback goes into the cross feedback, so an echo alternates
    // between left and right.
    lines.set ({ EchoLines::Side { settings.leftSeconds, 0.0f, settings.feedback },
                 EchoLines::Side { settings.rightSeconds, 0.0f, settings.feedback } });
    cuts.set (settings.lowCutHz, settings.highCutHz, CutFilters::flattest);
}

void TapeDelay::process (float* left, float* right, const float* extraSeconds, int numSamples) noexcept
{
    hissLevel.start(); // the only one that rests while it is 0

    // A block of 150 samples becomes chunks of 64, 64 and 22. A null offset pointer has to stay
    // null, so it isn't advanced.
    for (int start = 0; start < numSamples; start += maxChunk)
        processChunk (left + start, right + start, extraSeconds != nullptr ? extraSeconds + start : nullptr,
                      std::min (maxChunk, numSamples - start));
}

void TapeDelay::processChunk (float* left, float* right, const float* extraSeconds, int count) noexcept
{
    float leftEchoes[maxChunk], rightEchoes[maxChunk], frames[2 * maxChunk], gains[maxChunk], dryGains[maxChunk];

    input.fill (gains, count);

    for (int i = 0; i < count; ++i)
    {
        // The gain goes into copies, because the mix at the end still needs the untouched input as
        // its dry part.
        leftEchoes[i] = gains[i] * left[i];
        rightEchoes[i] = gains[i] * right[i];
    }

    lines.process (leftEchoes, rightEchoes, extraSeconds, count);

    for (int i = 0; i < count; ++i)
    {
        frames[2 * i] = leftEchoes[i];
        frames[2 * i + 1] = rightEchoes[i];
    }

    // The ramp is checked as well as the target, so that hiss turned down to 0 fades out. It joins
    // after the lines and thus never enters the feedback.
    if (hissLevel.isRamping() || hissLevel.getTarget() > 0.0f)
        addHiss (frames, count);

    cuts.process (frames, count);
    // The input gains have been used by now, so their array is free for the wet gains.
    wet.fill (gains, count);
    dry.fill (dryGains, count);

    for (int i = 0; i < count; ++i)
    {
        left[i] = dryGains[i] * left[i] + gains[i] * frames[2 * i];
        right[i] = dryGains[i] * right[i] + gains[i] * frames[2 * i + 1];
    }
}

void TapeDelay::addHiss (float* frames, int count) noexcept
{
    float levels[maxChunk];
    hissLevel.fill (levels, count);

    for (int i = 0; i < count; ++i)
    {
        const auto noise = hiss.next();
        frames[2 * i] += levels[i] * noise.left;
        frames[2 * i + 1] += levels[i] * noise.right;
    }
}

} // namespace corvane
