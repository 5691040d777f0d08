/*
 * Renders two delay lines with a choice of source and a pan for each, in place. set() turns the
 * settings into targets, and process() works through the block in chunks that fit the arrays on
 * the stack. A chunk is first mixed into the line inputs, then echoed, panned into stereo frames,
 * filtered and mixed with the dry signal. prepare() has to come before the rest, as it gives the
 * lines their memory and stores the rate for restart().
 */
#include "StereoDelay.h"

namespace corvane
{

void StereoDelay::prepare (double sampleRate)
{
    rate = sampleRate;
    lines.prepare (rate, longestSeconds);
    restart();
}

void StereoDelay::restart() noexcept
{
    constexpr double rampSeconds = 0.01;

    lines.restart();
    cuts.prepare (rate);

    for (auto& channel : channels)
        for (auto* ramp : { &channel.fromLeft, &channel.fromRight, &channel.pan })
            ramp->prepareToStart (rate, rampSeconds);

    wet.prepareToStart (rate, rampSeconds);
    dry.prepareToStart (rate, rampSeconds);
}

void StereoDelay::set (const Settings& settings) noexcept
{
    // Indexed by Source, in the order off, left, right, sum and difference. The last takes 1 and
    // -1, so a signal equal on both channels cancels out.
    constexpr float takenFromLeft[] = { 0.0f, 1.0f, 0.0f, 1.0f, 1.0f }, takenFromRight[] = { 0.0f, 0.0f, 1.0f, 1.0f, -1.0f };

    const auto& [left, right] = settings.sides;

    for (size_t i = 0; i < channels.size(); ++i)
    {
        const auto& side = settings.sides[i];
        // The input gain is folded into the source gains, so one ramp smooths a change of either:
        // at a gain of 2 the difference aims for 2 and -2.
        channels[i].fromLeft.setTarget (settings.inputGain * takenFromLeft[(int) side.source]);
        channels[i].fromRight.setTarget (settings.inputGain * takenFromRight[(int) side.source]);
        channels[i].pan.setTarget (side.pan);
    }

    lines.set ({ left.line, right.line });
    cuts.set (left.cuts, right.cuts, CutFilters::flattest);
    wet.setTarget (settings.wetGain);
    dry.setTarget (settings.dryGain);
}

void StereoDelay::process (float* left, float* right, int numSamples) noexcept
{
    for (int start = 0; start < numSamples; start += maxChunk)
        processChunk (left + start, right + start, std::min (maxChunk, numSamples - start));
}

void StereoDelay::processChunk (float* left, float* right, int count) noexcept
{
    float echoes[2][maxChunk], pans[2][maxChunk], frames[2 * maxChunk], first[maxChunk], second[maxChunk];

    for (size_t side = 0; side < 2; ++side)
    {
        channels[side].fromLeft.fill (first, count);
        channels[side].fromRight.fill (second, count);
        channels[side].pan.fill (pans[side], count);

        // Mixed into a separate array, because the second side and the dry mix still need the
        // unchanged input.
        for (int i = 0; i < count; ++i)
            echoes[side][i] = first[i] * left[i] + second[i] * right[i];
    }

    lines.process (echoes[0], echoes[1], nullptr, count);

    for (int i = 0; i < count; ++i)
    {
        const auto leftEcho = echoes[0][i], rightEcho = echoes[1][i];
        // Pan only turns down the far channel: at 0 both get the full echo, at 0.5 the left gets
        // 0.5 and the right 1, and at -1 the right gets none.
        frames[2 * i] = std::min (1.0f, 1.0f - pans[0][i]) * leftEcho + std::min (1.0f, 1.0f - pans[1][i]) * rightEcho;
        frames[2 * i + 1] = std::min (1.0f, 1.0f + pans[0][i]) * leftEcho + std::min (1.0f, 1.0f + pans[1][i]) * rightEcho;
    }

    cuts.process (frames, count);
    // The source gains are used up by now, so the two arrays are taken again for the dry and wet
    // gains.
    dry.fill (first, count);
    wet.fill (second, count);

    for (int i = 0; i < count; ++i)
    {
        left[i] = first[i] * left[i] + second[i] * frames[2 * i];
        right[i] = first[i] * right[i] + second[i] * frames[2 * i + 1];
    }
}

} // namespace corvane
