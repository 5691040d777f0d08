#include "StereoDelay.h"

namespace corvane
{

void StereoDelay::prepare (double newSampleRate)
{
    constexpr double rampSeconds = 0.01;

    sampleRate = newSampleRate;
    hasRun = false;
    lines.prepare (sampleRate, longestSeconds);

    for (auto& channel : channels)
    {
        for (auto* ramp : { &channel.fromLeft, &channel.fromRight, &channel.pan })
            ramp->reset (sampleRate, rampSeconds);

        channel.lowCut.reset();
        channel.highCut.reset();
    }

    wet.reset (sampleRate, rampSeconds);
    dry.reset (sampleRate, rampSeconds);
}

void StereoDelay::set (const Settings& settings) noexcept
{
    constexpr float takenFromLeft[] = { 0.0f, 1.0f, 0.0f, 1.0f, 1.0f }, takenFromRight[] = { 0.0f, 0.0f, 1.0f, 1.0f, -1.0f };
    constexpr double order = 2.0;

    const auto move = [this] (LinearRamp& ramp, float value)
    {
        hasRun ? ramp.setTarget (value) : ramp.jumpTo (value);
    };

    for (size_t i = 0; i < channels.size(); ++i)
    {
        auto& channel = channels[i];
        const auto& side = settings.sides[i];

        move (channel.fromLeft, settings.inputGain * takenFromLeft[(int) side.source]);
        move (channel.fromRight, settings.inputGain * takenFromRight[(int) side.source]);
        move (channel.pan, side.pan);
        channel.lowCut.setParams ({ sampleRate, order, side.lowCutHz });
        channel.highCut.setParams ({ sampleRate, order, side.highCutHz });
    }

    lines.set ({ settings.sides[0].line, settings.sides[1].line });
    move (wet, settings.wetGain);
    move (dry, settings.dryGain);
}

void StereoDelay::process (float* left, float* right, int numSamples) noexcept
{
    hasRun = true;

    for (int start = 0; start < numSamples; start += maxChunk)
        processChunk (left + start, right + start, std::min (maxChunk, numSamples - start));
}

void StereoDelay::processChunk (float* left, float* right, int count) noexcept
{
    float echoes[2][maxChunk], pans[2][maxChunk], first[maxChunk], second[maxChunk];

    for (size_t side = 0; side < 2; ++side)
    {
        channels[side].fromLeft.fill (first, count);
        channels[side].fromRight.fill (second, count);
        channels[side].pan.fill (pans[side], count);

        for (int i = 0; i < count; ++i)
            echoes[side][i] = first[i] * left[i] + second[i] * right[i];
    }

    lines.process (echoes[0], echoes[1], nullptr, count);

    for (int i = 0; i < count; ++i)
    {
        const auto leftEcho = echoes[0][i], rightEcho = echoes[1][i];
        echoes[0][i] = std::min (1.0f, 1.0f - pans[0][i]) * leftEcho + std::min (1.0f, 1.0f - pans[1][i]) * rightEcho;
        echoes[1][i] = std::min (1.0f, 1.0f + pans[0][i]) * leftEcho + std::min (1.0f, 1.0f + pans[1][i]) * rightEcho;
    }

    dry.fill (first, count);
    wet.fill (second, count);

    for (size_t side = 0; side < 2; ++side)
    {
        channels[side].highCut.process (echoes[side], nullptr, count);
        channels[side].lowCut.process (echoes[side], nullptr, count);
        auto* output = side == 0 ? left : right;

        for (int i = 0; i < count; ++i)
            output[i] = first[i] * output[i] + second[i] * echoes[side][i];
    }
}

} // namespace corvane
