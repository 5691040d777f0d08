#include "ReverbBase.h"

#include <cmath>

namespace fennik
{

namespace
{

constexpr float fadesPerSecond = 100.0f;

/** Moves a level towards 0 or 1 in equal steps. */
GlideCurve::Steps fade (float& level, float change, std::size_t numSamples)
{
    GlideCurve::Steps levels;

    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = std::clamp (level + (float) (int) (i + 1) * change, 0.0f, 1.0f);

    level = levels[numSamples - 1];
    return levels;
}

} // namespace

ReverbBase::ReverbBase (std::size_t indexOfCutoffs, NanReporter& badNumbers)
    : StereoEffect (indexOfCutoffs + 5, badNumbers), cutoffs (indexOfCutoffs), pan (indexOfCutoffs + 4)
{
    parameters[mix] = 0.2f;
    parameters[size] = 1.0f;
    parameters[pan] = 0.5f;
    setParameter (cutoffs, 0.5f);
    setParameter (cutoffs + 2, 0.5f);
}

/** Clears the network, too, which the next sound would otherwise have to wait for. */
void ReverbBase::reset()
{
    memory.clear();
    leftPreDelay.clear();
    rightPreDelay.clear();
    StereoEffect::reset();
}

void ReverbBase::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StereoEffect::prepare (newBlockSize, newSampleRate);
    levelGlide.setRate (1.0f - std::exp (-628.31854f * samplePeriod));

    for (auto* line : { &leftPreDelay, &rightPreDelay })
        line->setLowestPlace (ReverbMemory::top - (int) sampleRate);

    memory.setLowestPlace (updateDelayLengths (1.0f));
    reset();
}

float ReverbBase::convertFrom0to1 (std::size_t index, float normalised) const
{
    return index == preDelay ? normalised : std::clamp (normalised, 0.0f, 1.0f);
}

void ReverbBase::setParameter (std::size_t index, float value)
{
    const float finite = std::isfinite (value) ? value : 0.0f;

    if (finite == parameters[index])
        return;

    parameters[index] = finite;
    gainsChanged = true;

    if (index == size)
        sizeChanged = true;
    else if (index == cutoffs)
        highCutFilter.setLowPass (finite);
    else if (index == cutoffs + 1)
        lowCutFilter.setHighPass (finite);
    else if (index == cutoffs + 2)
        highDampingFilter.setLowPass (finite);
    else if (index == cutoffs + 3)
        lowDampingFilter.setHighPass (finite);
}

int ReverbBase::getWantedPreDelay() const
{
    return (int) (std::clamp (parameters[preDelay], 0.0f, 1.0f) * sampleRate);
}

void ReverbBase::rebuild()
{
    updateDelayLengths (parameters[size]);
    updateCoefficients();
    gains = targetGains;
    sizeChanged = gainsChanged = false;
    memory.clear();

    for (auto* filter : { &highCutFilter, &lowCutFilter, &highDampingFilter, &lowDampingFilter })
    {
        filter->glide (1.0f);
        filter->reset();
    }
}

void ReverbBase::settle()
{
    rebuild();
    preDelaySamples = nextPreDelaySamples = getWantedPreDelay();
    leftWet.current = parameters[mix] * (1.0f - parameters[pan] * parameters[pan]);
    rightWet.current = parameters[mix] * (1.0f - (1.0f - parameters[pan]) * (1.0f - parameters[pan]));
    networkInput = tail = 1.0f;
}

void ReverbBase::delay (Step& sound, std::size_t numSamples)
{
    if (preDelaySamples == nextPreDelaySamples && preDelaySamples != getWantedPreDelay())
    {
        nextPreDelaySamples = getWantedPreDelay();
        preDelayFade = 0.0f;
    }

    const auto isFading = preDelaySamples != nextPreDelaySamples;
    const auto fades = fade (preDelayFade, fadesPerSecond * samplePeriod, numSamples);

    for (auto [line, samples] : { std::pair (&leftPreDelay, &sound.left), std::pair (&rightPreDelay, &sound.right) })
    {
        std::copy_n (samples->begin(), numSamples, line->at (ReverbMemory::top));
        line->hasWritten (ReverbMemory::top);
        std::copy_n (line->at (ReverbMemory::top - preDelaySamples), stepSize, samples->begin());

        if (isFading)
        {
            const auto* next = line->at (ReverbMemory::top - nextPreDelaySamples);

            for (std::size_t i = 0; i < stepSize; ++i)
                (*samples)[i] += fades[i] * (next[i] - (*samples)[i]);
        }

        line->advance (numSamples);
    }

    if (preDelayFade == 1.0f)
        preDelaySamples = nextPreDelaySamples;
}

void ReverbBase::processStep (Step& sound, std::size_t numSamples)
{
    if (gainsChanged)
        updateCoefficients();

    gainsChanged = false;
    const float approach = std::min (60.0f * samplePeriod * (float) (int) numSamples, 1.0f);

    for (std::size_t i = 0; i < gains.size(); ++i)
        gains[i] += approach * (targetGains[i] - gains[i]);

    for (auto* filter : { &highCutFilter, &lowCutFilter, &highDampingFilter, &lowDampingFilter })
        filter->glide (approach);

    const float change = fadesPerSecond * samplePeriod;
    const auto inputLevels = fade (networkInput, change, numSamples);
    const auto tailLevels = fade (tail, sizeChanged && networkInput == 1.0f ? -change : change, numSamples);
    const auto dry = sound;

    delay (sound, numSamples);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        sound.left[i] *= inputLevels[i];
        sound.right[i] *= inputLevels[i];
    }

    processNetwork (sound, numSamples);
    memory.advance (numSamples);

    leftWet.target = parameters[mix] * (1.0f - parameters[pan] * parameters[pan]);
    rightWet.target = parameters[mix] * (1.0f - (1.0f - parameters[pan]) * (1.0f - parameters[pan]));
    const auto leftLevels = levelGlide.advance (leftWet, numSamples), rightLevels = levelGlide.advance (rightWet, numSamples);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        sound.left[i] = dry.left[i] + leftLevels[i] * (tailLevels[i] * sound.left[i] - dry.left[i]);
        sound.right[i] = dry.right[i] + rightLevels[i] * (tailLevels[i] * sound.right[i] - dry.right[i]);
    }

    if (sizeChanged && tail == 0.0f)
    {
        rebuild();
        networkInput = 0.0f;
        tail = 1.0f;
    }
}

ReverbBase::DelayStage ReverbBase::makeStage (int write, float length) noexcept
{
    return { write, std::min ((int) ((float) write - length), write - (int) stepSize) };
}

} // namespace fennik
