#include "TapeDelay.h"

namespace corvane
{

void TapeDelay::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    hasRun = false;
    lines.prepare (sampleRate, longestSeconds);
    lowCut.reset();
    highCut.reset();

    for (auto* ramp : { &input, &hissLevel, &wet, &dry })
        ramp->reset (sampleRate, 0.01);
}

void TapeDelay::set (const Settings& settings) noexcept
{
    constexpr double order = 2.0;

    const auto move = [this] (LinearRamp& ramp, float value)
    {
        hasRun ? ramp.setTarget (value) : ramp.jumpTo (value);
    };

    move (input, settings.inputGain);
    move (hissLevel, settings.hissLevel);
    move (wet, settings.wetGain);
    move (dry, settings.dryGain);

    lines.set ({ EchoLines::Side { settings.leftSeconds, 0.0f, settings.feedback },
                 EchoLines::Side { settings.rightSeconds, 0.0f, settings.feedback } });
    lowCut.setParams ({ sampleRate, order, settings.lowCutHz });
    highCut.setParams ({ sampleRate, order, settings.highCutHz });
}

void TapeDelay::process (float* left, float* right, const float* extraSeconds, int numSamples) noexcept
{
    hasRun = true;

    for (int start = 0; start < numSamples; start += maxChunk)
        processChunk (left + start, right + start, extraSeconds != nullptr ? extraSeconds + start : nullptr,
                      std::min (maxChunk, numSamples - start));
}

void TapeDelay::processChunk (float* left, float* right, const float* extraSeconds, int count) noexcept
{
    float leftEchoes[maxChunk], rightEchoes[maxChunk], gains[maxChunk], dryGains[maxChunk];

    input.fill (gains, count);

    for (int i = 0; i < count; ++i)
    {
        leftEchoes[i] = gains[i] * left[i];
        rightEchoes[i] = gains[i] * right[i];
    }

    lines.process (leftEchoes, rightEchoes, extraSeconds, count);

    if (hissLevel.isRamping() || hissLevel.getTarget() > 0.0f)
    {
        for (int i = 0; i < count; ++i)
        {
            const auto level = hissLevel.next();
            const auto noise = hiss.next();
            leftEchoes[i] += level * noise.left;
            rightEchoes[i] += level * noise.right;
        }
    }

    highCut.process (leftEchoes, rightEchoes, count);
    lowCut.process (leftEchoes, rightEchoes, count);

    wet.fill (gains, count);
    dry.fill (dryGains, count);

    for (int i = 0; i < count; ++i)
    {
        left[i] = dryGains[i] * left[i] + gains[i] * leftEchoes[i];
        right[i] = dryGains[i] * right[i] + gains[i] * rightEchoes[i];
    }
}

} // namespace corvane
