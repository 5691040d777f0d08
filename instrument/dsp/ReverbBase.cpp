/*
 * Runs a reverb's network between a pre-delay and the wet mix, in steps of 16 samples that may
 * arrive in several parts. Controls leave targets and flags, which moveControls takes up at the
 * first part of a step; the fades store their progress at the last. A new size waits until the
 * tail has faded to silence before rebuild moves the stages, since sound already in the ring would
 * otherwise be read at the wrong distances.
 */
#include "ReverbBase.h"

#include <cmath>

namespace fennik
{

namespace
{

constexpr float fadesPerSecond = 100.0f;

/** Moves a level towards 0 or 1 by the same distance in each sample. */
GlideCurve::Steps fade (float& level, float change, StepPart part)
{
    GlideCurve::Steps levels;

    // Each part counts from the level at the start of the step. At 48 kHz the change is 1/480, so
    // a part that begins at 4 starts with level + 5/480.
    for (std::size_t i = 0; i < levels.size(); ++i)
        levels[i] = std::clamp (level + (float) (int) (part.begin + i + 1) * change, 0.0f, 1.0f);

    // Storing the level any earlier would make the next part of the same step count the same
    // distance twice.
    if (part.isLast())
        level = levels[part.length - 1];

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

    // Makes room for the largest size, so that rebuild can later move the stages without
    // allocating.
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

    // Without this, sending the same size again would end the tail.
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
    // The places come first, because the gains follow from them. The pre-delay lines keep their
    // sound, so the input runs on through a new size.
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
    networkInput = tail = 1.0f;
    updateLevels();
    leftWet.current = leftWet.target;
    rightWet.current = rightWet.target;
}

void ReverbBase::updateLevels()
{
    // At a pan of 0.5 both sides get 0.75 of the mix; at 0 the left gets all of it and the right
    // stays dry.
    leftWet.target = parameters[mix] * (1.0f - parameters[pan] * parameters[pan]);
    rightWet.target = parameters[mix] * (1.0f - (1.0f - parameters[pan]) * (1.0f - parameters[pan]));
}

/** What moves from step to step. */
void ReverbBase::moveControls()
{
    if (gainsChanged)
        updateCoefficients();

    gainsChanged = false;
    // At 48 kHz a step covers 0.02 of the remaining way. The limit of 1 prevents overshooting at
    // very low rates.
    const float approach = std::min (60.0f * samplePeriod * (float) stepSize, 1.0f);

    for (std::size_t i = 0; i < gains.size(); ++i)
        gains[i] += approach * (targetGains[i] - gains[i]);

    for (auto* filter : { &highCutFilter, &lowCutFilter, &highDampingFilter, &lowDampingFilter })
        filter->glide (approach);

    // A running fade ends before a new target is taken, so a moving control skips the values in
    // between.
    if (preDelaySamples == nextPreDelaySamples && preDelaySamples != getWantedPreDelay())
    {
        nextPreDelaySamples = getWantedPreDelay();
        preDelayFade = 0.0f;
    }

    // After a rebuild the input has to be back at full level before another size may end the tail.
    // This is decided once a step, because fade needs the same direction in all its parts.
    isTailEnding = sizeChanged && networkInput == 1.0f;
    updateLevels();
}

void ReverbBase::delay (Step& sound, StepPart part)
{
    const auto isFading = preDelaySamples != nextPreDelaySamples;
    const auto fades = fade (preDelayFade, fadesPerSecond * samplePeriod, part);

    for (auto [line, samples] : { std::pair (&leftPreDelay, &sound.left), std::pair (&rightPreDelay, &sound.right) })
    {
        // After n samples, what was written at the top stands n places lower, so the distance read
        // below is the delay. A pre-delay of 0 hears what has just been written.
        std::copy_n (samples->begin(), part.length, line->at (ReverbMemory::top));
        line->hasWritten (ReverbMemory::top);
        std::copy_n (line->at (ReverbMemory::top - preDelaySamples), stepSize, samples->begin());

        if (isFading)
        {
            const auto* next = line->at (ReverbMemory::top - nextPreDelaySamples);

            for (std::size_t i = 0; i < stepSize; ++i)
                (*samples)[i] += fades[i] * (next[i] - (*samples)[i]);
        }

        line->advance (part.length);
    }

    // The clamp in fade ends at exactly 1, so the comparison is met.
    if (part.isLast() && preDelayFade == 1.0f)
        preDelaySamples = nextPreDelaySamples;
}

void ReverbBase::processStep (Step& sound, StepPart part)
{
    if (part.isFirst())
        moveControls();

    const float change = fadesPerSecond * samplePeriod;
    const auto inputLevels = fade (networkInput, change, part);
    const auto tailLevels = fade (tail, isTailEnding ? -change : change, part);
    const auto dry = sound;

    delay (sound, part);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        sound.left[i] *= inputLevels[i];
        sound.right[i] *= inputLevels[i];
    }

    processNetwork (sound, part.length);
    memory.advance (part.length);

    const auto leftLevels = levelGlide.advance (leftWet, part), rightLevels = levelGlide.advance (rightWet, part);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        sound.left[i] = dry.left[i] + leftLevels[i] * (tailLevels[i] * sound.left[i] - dry.left[i]);
        sound.right[i] = dry.right[i] + rightLevels[i] * (tailLevels[i] * sound.right[i] - dry.right[i]);
    }

    // The network is silent after rebuild, so the tail can jump back to 1 without a click while
    // the input fades in from 0. At 48 kHz each of the two fades takes about 480 samples.
    if (part.isLast() && sizeChanged && tail == 0.0f)
    {
        rebuild();
        networkInput = 0.0f;
        tail = 1.0f;
    }
}

// Fractions lengthen the delay: from 1000, a length of 20.5 leads to 979. A length of 5 leads to
// 984, because the blocks of 16 at both ends must not overlap.
ReverbBase::DelayStage ReverbBase::makeStage (int write, float length) noexcept
{
    return { write, std::min ((int) ((float) write - length), write - (int) stepSize) };
}

} // namespace fennik
