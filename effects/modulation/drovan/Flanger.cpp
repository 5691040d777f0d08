#include "Flanger.h"

#include "effects/modulation/common/SweepMath.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;
constexpr double longestDelay = 0.02;
constexpr float octavesPerDb = 0.16609640f;

} // namespace

void Flanger::prepare (double sampleRate)
{
    length = (int) std::ceil (longestDelay * sampleRate);
    writeIndex = 0;

    // Less than the rate by one, so that the longest delay and the sample behind it lie within the line
    samplesPerSecond = (float) sampleRate - 1.0f;

    for (auto& line : lines)
    {
        line.samples.assign ((size_t) length, 0.0f);
        line.dcBlocker.prepare (sampleRate);
    }

    for (auto* ramp : { &inputDb, &delaySeconds, &depth, &feedback, &wetGain, &dryGain })
        ramp->reset (sampleRate, rampSeconds);
}

void Flanger::set (const Settings& settings) noexcept
{
    inputDb.setTarget (settings.inputDb);
    delaySeconds.setTarget (settings.delaySeconds);
    depth.setTarget (settings.depth);
    feedback.setTarget (settings.feedback);
    wetGain.setTarget (settings.wetGain);
    dryGain.setTarget (settings.dryGain);
}

void Flanger::process (float* const* channels, const float* control, int numSamples) noexcept
{
    for (int start = 0; start < numSamples; start += chunkSize)
    {
        float* const samples[] = { channels[0] + start, channels[1] + start };
        processChunk (samples, control + start, std::min (chunkSize, numSamples - start));
    }
}

void Flanger::processChunk (float* const* channels, const float* control, int numSamples) noexcept
{
    float gains[chunkSize], delays[chunkSize], depths[chunkSize], feedbacks[chunkSize], wet[chunkSize], dry[chunkSize];
    inputDb.fill (gains, numSamples);
    delaySeconds.fill (delays, numSamples);
    depth.fill (depths, numSamples);
    feedback.fill (feedbacks, numSamples);
    wetGain.fill (wet, numSamples);
    dryGain.fill (dry, numSamples);

    for (int i = 0; i < numSamples; ++i)
    {
        gains[i] = fastExp2 (gains[i] * octavesPerDb);

        const auto delay = samplesPerSecond * delays[i] * (1.0f + depths[i] * control[i]);
        delays[i] = limitTo (1.0f, (float) (length - 1), delay);
    }

    for (int i = 0; i < numSamples; ++i)
    {
        const auto wholeDelay = (int) delays[i];
        const auto fraction = delays[i] - (float) wholeDelay;
        const auto nearer = writeIndex - wholeDelay + (writeIndex < wholeDelay ? length : 0);
        const auto further = nearer == 0 ? length - 1 : nearer - 1;

        for (int channel = 0; channel < 2; ++channel)
        {
            auto* line = lines[(size_t) channel].samples.data();
            const auto input = channels[channel][i];
            const auto delayed = line[nearer] + fraction * (line[further] - line[nearer]);
            const auto fedBack = feedbacks[i] * lines[(size_t) channel].dcBlocker.process (delayed);

            line[writeIndex] = limitTo (-1.0f, 1.0f, gains[i] * input + fedBack);
            channels[channel][i] = limitTo (-1.0f, 1.0f, wet[i] * delayed + dry[i] * input);
        }

        writeIndex = writeIndex + 1 < length ? writeIndex + 1 : 0;
    }
}

} // namespace corvane
