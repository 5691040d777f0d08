/*
 * Adds to each input sample what a delay line holds from 2 / tuning samples back, and writes the
 * input into the line with a share of that echo. Parameter and note calls leave flags, which the
 * next block that isn't empty acts on. Sound is played in steps of 16 samples, at whose start the
 * delay and feedback set out towards their targets.
 */
#include "CombFilter.h"
#include "Denormals.h"
#include "NanReporter.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

// ownMemory is declared before line, so it is ready when line takes its pointer.
CombFilter::CombFilter (float* memory)
    : AudioObject (numParameters), ownMemory (memory == nullptr ? new float[lineLength] : nullptr),
      line (memory == nullptr ? ownMemory.get() : memory)
{
}

void CombFilter::setParameter (std::size_t index, float value)
{
    parameters[index] = value;
    dirty = true;
}

void CombFilter::reset()
{
    updateTargets();
    std::fill_n (line, lineLength, 0.0f);
    writeIndex = 0;
    lastDelayed = 0.0f;
    stepPosition = 0;
    currentDelay = targetDelay;
    currentFeedback = targetFeedback;
    resetPending = false;
}

void CombFilter::updateTargets()
{
    const float previous = targetDelay, amount = 2.0f * parameters[feedback] - 1.0f, rest = 1.0f - std::abs (amount);

    // A tuning of 0.01 gives 200 samples, and 0 gives infinity, which becomes 16383. With 2 or
    // more, the newer sample that is read has already been written.
    targetDelay = std::max (2.0f, std::min ((float) (lineLength - 1), 2.0f / parameters[tuning]));
    delayGlide = std::min (1.0f, (targetDelay - previous) * (targetDelay - previous) + 0.01f); // a sample or more: at once
    targetFeedback = std::max (-1.0f, std::min (1.0f, std::copysign (1.0f - rest * rest * rest * rest, amount)));
    dirty = false;
}

std::complex<float> CombFilter::getResponse (float frequency)
{
    if (dirty)
        updateTargets();

    const auto delayed = std::polar (1.0f, -6.2831853f * std::fmod (frequency * targetDelay, 1.0f));
    return 1.0f + delayed / (1.0f - targetFeedback * delayed);
}

void CombFilter::processChannel (const float* in, float* out, std::size_t numSamples)
{
    if (numSamples == 0)
        return;

    if (resetPending)
        reset();
    else if (dirty)
        updateTargets();

    for (std::size_t position = 0; position < numSamples;)
    {
        // A step may be split between blocks: 10 samples into one, a block of 20 is played as 6
        // and 14.
        const auto length = std::min (stepSize - stepPosition, numSamples - position);
        processStep (in + position, out + position, length);
        stepPosition = (stepPosition + length) % stepSize;
        position += length;
    }
}

/** A step of 16 samples, or a part of one. Within it the delay moves with each sample, without a click. */
void CombFilter::processStep (const float* in, float* out, std::size_t numSamples)
{
    static NanReporter reporter { "CombFilter" };

    if (stepPosition == 0)
    {
        delayChange = (targetDelay - currentDelay) * delayGlide / (float) stepSize;
        feedbackChange = (targetFeedback - currentFeedback) * 0.05f / (float) stepSize;
    }

    const float delayStep = delayChange, feedbackStep = feedbackChange;

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        currentDelay += delayStep;
        currentFeedback += feedbackStep;

        // An all-pass reads between the samples, half a sample to one and a half behind the newer one.
        const auto whole = (std::size_t) (currentDelay - 0.5f);
        const float fraction = currentDelay - (float) whole, between = (1.0f - fraction) / (1.0f + fraction);
        // The unsigned differences may wrap, which the remainder puts right only because
        // lineLength is a power of two. A delay of 10 gives whole 9, fraction 1 and between 0, so
        // just the older sample, 10 back, counts.
        const float newer = line[(writeIndex - whole) % lineLength], older = line[(writeIndex - whole - 1) % lineLength];
        lastDelayed = older + between * newer - between * lastDelayed;

        const float x = reporter.checkValue (in[i]) ? 0.0f : in[i], delayed = std::clamp (lastDelayed, -1.0f, 1.0f);
        // Neither the echo nor the feedback goes beyond 1 in size, so the loop can't grow without
        // end.
        line[writeIndex] = withoutDenormals (x + currentFeedback * delayed);
        writeIndex = (writeIndex + 1) % lineLength;
        out[i] = x + delayed;
    }

    lastDelayed = withoutDenormals (lastDelayed);
}

} // namespace fennik
