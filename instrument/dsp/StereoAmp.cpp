/*
 * Shapes a signal by an amplitude and gives each output its own gain, which follows from level,
 * factor and position. Setters start a ramp from the gains reached so far, and processStereo
 * carries it on over as many calls as it takes. All ramp values but the count of samples left are
 * kept among the parameters.
 */
#include "StereoAmp.h"
#include "NanReporter.h"
#include "instrument/common/ValueMeanings.h"

#include <algorithm>

namespace fennik
{

namespace
{

/** What is not a number counts as 0. */
float limitTo1 (float gain) { return std::min (std::max (0.0f, gain), 1.0f); }

} // namespace

StereoAmp::StereoAmp() : AudioObject (numParameters)
{
    numOutputChannels = 2;
    parameters[level] = parameters[factor] = 1.0f;
    startRamp();
}

float StereoAmp::convertFrom0to1 (std::size_t index, float normalised) const
{
    switch (index)
    {
        case level: return levelToGain (normalised);
        case pan: return std::clamp (normalised, 0.0f, 1.0f);
        default: return normalised;
    }
}

void StereoAmp::setParameter (std::size_t index, float value)
{
    parameters[index] = value;

    if (index == level || index == factor || index == pan)
        startRamp();
}

void StereoAmp::startRamp()
{
    // The middle, 0.5, gives both sides 1 - 0.25 = 0.75 of the gain; at either end one side has
    // all of it and the other nothing.
    const float gain = parameters[level] * parameters[factor], right = parameters[pan], left = 1.0f - right;
    parameters[leftTarget] = limitTo1 ((1.0f - right * right) * gain);
    parameters[rightTarget] = limitTo1 ((1.0f - left * left) * gain);

    // A ramp has its full length, 480 samples at 48 kHz, wherever the last one was interrupted.
    const auto length = (std::size_t) (0.01f * sampleRate);
    parameters[leftIncrement] = (parameters[leftTarget] - parameters[leftCurrent]) / (float) length;
    parameters[rightIncrement] = (parameters[rightTarget] - parameters[rightCurrent]) / (float) length;
    rampSamplesLeft = parameters[leftIncrement] == 0.0f && parameters[rightIncrement] == 0.0f ? 0 : length;
}

void StereoAmp::process (const float* const* in, float* const* out, std::size_t numSamples)
{
    // The same pointer for both sides tells processStereo to shape the signal just once.
    processStereo (in[0], in[0], in[1], out, numSamples);
}

void StereoAmp::processStereo (const float* leftIn, const float* rightIn, const float* amplitude, float* const* out, std::size_t numSamples)
{
    static NanReporter reporter { "StereoAmp" };

    if (numSamples == 0)
        return;

    // Waits until here so that settings made after noteOn are jumped to as well. With no samples
    // left to ramp, the increments aren't used and the targets become the current gains below.
    if (snapRequested)
    {
        rampSamplesLeft = 0;
        snapRequested = false;
    }

    float* const left = out[0];
    float* const right = out[1];

    const auto shape = [&] (const float* in, float* result)
    {
        for (std::size_t i = 0; i < numSamples; ++i)
            result[i] = in[i] * amplitude[i];

        reporter.checkBuffer (result, numSamples);
        return result;
    };

    const auto numRamped = std::min (numSamples, rampSamplesLeft);
    const float leftStart = parameters[leftCurrent], leftStep = parameters[leftIncrement], leftEnd = parameters[leftTarget];
    const float rightStart = parameters[rightCurrent], rightStep = parameters[rightIncrement], rightEnd = parameters[rightTarget];

    const auto scale = [&] (const float* in, float* result, float start, float step, float end)
    {
        // The first sample has the start gain, and the target comes with the first sample after
        // the ramp.
        for (std::size_t i = 0; i < numRamped; ++i)
            result[i] = in[i] * (start + (float) i * step);

        for (std::size_t i = numRamped; i < numSamples; ++i)
            result[i] = in[i] * end;
    };

    // For two sides the amplitude is read again after the right output is written, so they must
    // not share a buffer.
    const auto* const toRight = rightIn != leftIn ? shape (rightIn, right) : nullptr;
    shape (leftIn, left);
    // The right side goes first: for a single signal it reads the shaped samples from the left
    // buffer, which the next line overwrites with the left gain.
    scale (toRight != nullptr ? toRight : left, right, rightStart, rightStep, rightEnd);
    scale (left, left, leftStart, leftStep, leftEnd);

    rampSamplesLeft -= numRamped;
    // At the end the target itself is stored, so no rounding error remains to start another ramp.
    parameters[leftCurrent] = rampSamplesLeft == 0 ? leftEnd : leftStart + (float) numRamped * leftStep;
    parameters[rightCurrent] = rampSamplesLeft == 0 ? rightEnd : rightStart + (float) numRamped * rightStep;
    parameters[lastLeft] = left[numSamples - 1];
    parameters[lastRight] = right[numSamples - 1];
}

} // namespace fennik
