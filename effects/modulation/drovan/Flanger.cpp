/*
 * Runs both channels as one frame through a circular delay line whose reading point follows the
 * control signal. A block is cut into chunks, for which ramps and delays are first written to
 * small arrays on the stack. The loop after that goes frame by frame, because a delay of one
 * sample reads what was written just before. The line, its write index and the DC blocker carry
 * over between chunks, and prepare() must have given the line its length.
 */
#include "Flanger.h"

#include "effects/modulation/common/SweepMath.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;
// Twice the longest setting of 0.01 s, which full depth reaches.
constexpr double longestDelay = 0.02;
// log2 (10) / 20, so 20 dB make 3.32 octaves, a gain of 10.
constexpr float octavesPerDb = 0.16609640f;

} // namespace

void Flanger::prepare (double sampleRate)
{
    line.assign ((size_t) std::ceil (longestDelay * sampleRate), Dsp::Frame {});
    writeIndex = 0;
    dcBlocker.prepare (sampleRate);

    // Less than the rate by one, so that the longest delay and the sample behind it lie within the line
    samplesPerSecond = (float) sampleRate - 1.0f;

    for (auto* ramp : { &inputDb, &delaySeconds, &depth, &feedback, &wetGain, &dryGain })
        ramp->prepareToStart (sampleRate, rampSeconds);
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

    const auto length = (int) line.size();
    // Just below the length, so at 960 frames the whole delay is at most 959, and the frame behind
    // it is the oldest, at `position`, not yet overwritten.
    const auto longest = std::nextafter ((float) length, 0.0f);

    for (int i = 0; i < numSamples; ++i)
    {
        // Converted after the ramp, which therefore moves evenly in dB.
        gains[i] = fastExp2 (gains[i] * octavesPerDb);

        const auto delay = samplesPerSecond * delays[i] * (1.0f + depths[i] * control[i]);
        // Below one sample, the nearer frame would be the one at `position`, which still holds the
        // oldest sound.
        delays[i] = limitTo (1.0f, longest, delay);
    }

    auto* const frames = line.data();
    auto position = writeIndex;

    for (int i = 0; i < numSamples; ++i)
    {
        const auto wholeDelay = (int) delays[i];
        const auto fraction = delays[i] - (float) wholeDelay;
        // Wraps round: at position 3 with a delay of 10 in 960 frames, this gives 953, and the
        // further one is 952.
        const auto nearer = position - wholeDelay + (position < wholeDelay ? length : 0);
        const auto further = nearer == 0 ? length - 1 : nearer - 1;

        const Dsp::Frame input { channels[0][i], channels[1][i] };
        const auto delayed = frames[nearer] + fraction * (frames[further] - frames[nearer]);

        // The limit keeps the loop bounded even at full feedback. It must follow the read, which
        // may need the old frame here.
        frames[position] = Dsp::limit (gains[i] * input + feedbacks[i] * dcBlocker.process (delayed), 1.0f);
        position = position + 1 < length ? position + 1 : 0;

        const auto mixed = Dsp::limit (wet[i] * delayed + dry[i] * input, 1.0f);
        channels[0][i] = (float) mixed[0];
        channels[1][i] = (float) mixed[1];
    }

    writeIndex = position;
}

} // namespace corvane
