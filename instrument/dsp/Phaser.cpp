/*
 * Sends both channels through a chain of all-pass pairs whose frequencies a triangle sweeps, feeds
 * the end of the chain back to its input and mixes it with the dry sound. For each part of a step,
 * processStep first has sweep work out the coefficients, with left and right interleaved, then
 * runs sample by sample, because the feedback needs the sample before. Parameters reach the sound
 * through gliding values: updateTargets sets where they go, settle puts them there at once.
 */
#include "Phaser.h"
#include "platform/FastMath.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

namespace
{

NanReporter badNumbers { "Phaser" };

constexpr float fadesPerSecond = 50.0f;

// Has a period of 2, with -1 at phase 0 and 1 at phase 1. Adding and subtracting the large
// constant rounds to an integer, as floats of that size have no fraction; the two operations
// mustn't be folded together. For 1.5, 0.75 rounds to 1, wrapped is -0.5 and the result 0.
float triangle (float phase) noexcept
{
    constexpr float roundToInteger = 0x1.8p23f;
    const float wrapped = phase - 2.0f * ((0.5f * phase + roundToInteger) - roundToInteger);
    return 2.0f * std::abs (wrapped) - 1.0f;
}

} // namespace

Phaser::Phaser() : StereoEffect (9, badNumbers)
{
    setParameter (wetLevel, 0.0f);
    setParameter (rate, 0.001f);
    setParameter (depth, 0.1f);
    setParameter (centre, 0.5f);
}

void Phaser::reset()
{
    pairs.fill ({});
    fedBack = Stereo {};
    StereoEffect::reset();
}

void Phaser::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StereoEffect::prepare (newBlockSize, newSampleRate);
    // The sweep glides far more slowly than the levels: at 44100 Hz the rates are 0.0001 and about
    // 0.014.
    sweepGlide.setRate (4.41f * samplePeriod);
    levelGlide.setRate (1.0f - std::exp (-628.31854f * samplePeriod));
    reset();
}

float Phaser::convertFrom0to1 (std::size_t index, float normalised) const
{
    switch (index)
    {
        case stageCount: return std::clamp (6.0f * normalised, 0.0f, 5.0f);
        case spacing:    return std::clamp (0.1f + 0.9f * normalised, 0.1f, 1.0f);
        case spread:     return std::clamp (2.0f * normalised, 0.0f, 2.0f);
        case feedback:   return feedbackFrom0to1 (normalised);
        default:         return std::clamp (normalised, 0.0f, 1.0f);
    }
}

void Phaser::setParameter (std::size_t index, float value)
{
    parameters[index] = std::isfinite (value) ? value : 0.0f;

    // Setting the wet level overwrites the dry level, so a dry level of its own has to be set
    // afterwards.
    if (index == wetLevel)
        parameters[dryLevel] = 1.0f - parameters[wetLevel];
}

std::size_t Phaser::getWantedPairs() const
{
    // The fraction is dropped, so 2.9 gives 3 pairs. The result is 1 to 6, which keeps the index
    // of the last pair from falling below 0.
    return (std::size_t) std::clamp (parameters[stageCount], 0.0f, 5.0f) + 1;
}

/** Each all-pass is a state-variable filter: unlike a direct form, it doesn't hum at low notes. Its memories are scaled so that
    their energy is always what has come in and not yet gone out. However it is swept, it can't burst.

    With the frequency w and t = w * (2 - w) * spacing, its poles are those of 1 - (2 - w^2 - t) / z + (1 - t) / z^2.
*/
Phaser::Coefficients Phaser::sweep (StepPart part)
{
    const auto centres = sweepGlide.advance (centreValue, part);
    const auto depths = sweepGlide.advance (depthValue, part);
    const auto distances = sweepGlide.advance (spreadValue, part);
    const auto widths = levelGlide.advance (widthValue, part);
    const float firstPhase = (float) phase, increment = parameters[rate];

    phase += (double) increment * (double) part.length;
    // Wraps into -1 to 1, the triangle's period: 1.2 becomes -0.8, where the triangle has the same
    // value.
    phase -= 2.0 * std::floor (0.5 * phase + 0.5);

    Coefficients::Values octaves, widthOfBoth;

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        constexpr float range = 128.0f / 12.0f;
        const float left = firstPhase + (float) (int) i * increment;
        octaves[2 * i] = range * (centres[i] + depths[i] * triangle (left));
        // The spread shifts the right channel's phase. At 1 it is half a period away, so right is
        // at the top when left is at the bottom.
        octaves[2 * i + 1] = range * (centres[i] + depths[i] * triangle (left + distances[i]));
        widthOfBoth[2 * i] = widthOfBoth[2 * i + 1] = widths[i];
    }

    Coefficients c;
    // The frequency of note 0. The range of 128 semitones is 10.67 octaves, so a centre of 0.5
    // without depth lies 5.33 octaves above it, at about 330 Hz.
    const float lowestNote = 8.1757989f * samplePeriod;

    for (std::size_t i = 0; i < octaves.size(); ++i)
    {
        const float width = widthOfBoth[i], w = std::min (lowestNote * corvane::fastExp2 (octaves[i]), 1.0f);
        const float t = w * (2.0f - w) * width;
        // With w and width from 0 to 1, t is at most 1 and q at least 1, so both square roots and
        // the inverse are defined. The limit on w above is needed for this. At w = 1 and width =
        // 1, both t and q are 1 and direct is 0.
        const float q = 4.0f - w * w - 2.0f * t;
        const float root = std::sqrt (q), inverse = 1.0f / root;

        c.frequency[i] = w * inverse;
        c.bandFromBand[i] = 0.5f * q;
        c.bandFromLow[i] = 0.5f * w * root;
        c.direct[i] = 1.0f - t;

        const float coupling = std::sqrt (2.0f * t);
        c.bandFromInput[i] = 0.5f * coupling * root;
        c.damping[i] = coupling * inverse;
    }

    return c;
}

// Skips all glides and ends a crossfade between two pair counts.
void Phaser::settle()
{
    numPairs = nextNumPairs = getWantedPairs();
    centreValue.current = parameters[centre];
    depthValue.current = parameters[depth];
    spreadValue.current = parameters[spread];
    widthValue.current = std::max (parameters[spacing], 0.1f);
    wet.current = parameters[wetLevel];
    dry.current = parameters[dryLevel];
    feedbackValue.current = parameters[feedback];
}

void Phaser::updateTargets()
{
    centreValue.target = parameters[centre];
    depthValue.target = parameters[depth];
    spreadValue.target = parameters[spread];
    widthValue.target = std::max (parameters[spacing], 0.1f);
    wet.target = parameters[wetLevel];
    dry.target = parameters[dryLevel];
    feedbackValue.target = std::clamp (parameters[feedback], -maxFeedback, maxFeedback);
}

void Phaser::processStep (Step& sound, StepPart part)
{
    // A new count is taken up only when no crossfade runs, so a change during one waits for its
    // end. The pairs beyond the current ones are cleared, or they would bring in old sound from
    // when they last ran.
    if (numPairs == nextNumPairs && numPairs != getWantedPairs())
    {
        nextNumPairs = getWantedPairs();
        fade = 0.0f;
        std::fill (pairs.begin() + numPairs, pairs.end(), StagePair());
    }

    if (part.isFirst())
        updateTargets();

    const auto c = sweep (part);
    const auto wets = levelGlide.advance (wet, part);
    const auto dries = levelGlide.advance (dry, part);
    const auto feedbacks = levelGlide.advance (feedbackValue, part);
    // During a crossfade the longer chain runs, and the shorter one is simply an earlier output of
    // it.
    const auto numRunning = std::max (numPairs, nextNumPairs);

    for (std::size_t i = 0; i < part.length; ++i)
    {
        const auto at = [i] (const Coefficients::Values& values) { return Stereo { values[2 * i], values[2 * i + 1] }; };
        const auto frequency = at (c.frequency), bandFromBand = at (c.bandFromBand), bandFromLow = at (c.bandFromLow);
        const auto bandFromInput = at (c.bandFromInput), damping = at (c.damping);
        const auto direct = at (c.direct), directTwice = direct * direct;

        const Stereo drySound { sound.left[i], sound.right[i] };
        Stereo x = drySound + feedbacks[i] * fedBack;
        std::array<Stereo, maxPairs> outputs;

        for (std::size_t j = 0; j < numRunning; ++j)
        {
            // What the memories add to both outputs is known beforehand: only one product waits for the input.
            auto& s = pairs[j];
            const auto band1 = bandFromBand * s.band1 - bandFromLow * s.low1;
            const auto band2 = bandFromBand * s.band2 - bandFromLow * s.low2;
            const auto damped = damping * band1;
            const auto between = direct * x - damped;
            // This is direct * between - damping * band2, multiplied out.
            outputs[j] = directTwice * x - (direct * damped + damping * band2);

            // Each change is the sum of the old and the new band memory. Subtracting the old one
            // leaves the new one, and the low memory adds up the sum, scaled by the frequency.
            const auto change1 = band1 + bandFromInput * x;
            const auto change2 = band2 + bandFromInput * between;
            s.band1 = change1 - s.band1;
            s.band2 = change2 - s.band2;
            s.low1 += frequency * change1;
            s.low2 += frequency * change2;
            x = outputs[j];
        }

        // This is both the wet sound and what the next sample feeds back, so the crossfade below
        // applies to the loop as well.
        fedBack = outputs[numPairs - 1];

        if (numPairs != nextNumPairs)
        {
            // A crossfade lasts a fiftieth of a second, 882 samples at 44100 Hz. The limit makes
            // fade end at exactly 1, which the comparison after the loop relies on.
            fade = std::min (fade + fadesPerSecond * samplePeriod, 1.0f);
            fedBack += fade * (outputs[nextNumPairs - 1] - fedBack);
        }

        const auto output = wets[i] * fedBack + dries[i] * drySound;
        sound.left[i] = output[0];
        sound.right[i] = output[1];
    }

    if (fade == 1.0f)
        numPairs = nextNumPairs;
}

} // namespace fennik
