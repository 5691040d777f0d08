/*
 * Compresses a stereo signal with one common gain, so that the balance between the channels stays
 * as it was. Each step smooths the squares of both channels, lets an envelope follow the louder
 * one and turns its level into a gain by way of a curve in octaves. Setters store values, which
 * become glide targets at the first part of a step; attack and release take effect at once. The
 * display's curve comes from the same getCurve and reductionOf as the sound.
 */
#include "StereoCompressor.h"
#include "instrument/common/ValueMeanings.h"
#include "platform/FastMath.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

using corvane::fastExp2, corvane::fastLog2;

namespace
{

NanReporter badNumbers { "Compressor" };

constexpr float lowestLevel = 1e-15f;

float fromDecibels (float decibels) noexcept { return std::pow (10.0f, 0.05f * decibels); }

/** By how many octaves the level is lowered. The knee is a parabola that meets both straight parts. */
float reductionOf (float octaves, float threshold, float slope, float knee) noexcept
{
    const float over = octaves - threshold;
    const float fromKneeStart = over + knee;
    // At over = knee this gives (2 knee)² / 4 * slope / knee = knee * slope, just what the
    // straight part gives there. With a knee of 0 the division may yield infinity or NaN, but then
    // over is above 0 and the next line takes the straight part.
    const float inKnee = fromKneeStart > 0.0f ? fromKneeStart * fromKneeStart * 0.25f * slope / knee : 0.0f;
    return over >= knee ? over * slope : inKnee;
}

} // namespace

StereoCompressor::StereoCompressor() : StereoEffect (9, badNumbers)
{
    // In the order of the enum, without the two meters at its end. A ratio of 1 makes the slope 0,
    // so nothing is reduced until it is raised.
    const float defaults[] { 0.25118866f, 1.0f, 0.1f, 3.9810717f, 1.0f, 1.0f, 0.0f };

    for (std::size_t i = 0; i < std::size (defaults); ++i)
        parameters[i] = defaults[i];

    prepare (blockSize, sampleRate);
}

void StereoCompressor::reset()
{
    // The envelope is a meter and also the state from which the next step goes on, so it has to be
    // cleared with the powers.
    leftPower = rightPower = parameters[envelope] = 0.0f;
    StereoEffect::reset();
}

void StereoCompressor::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StereoEffect::prepare (newBlockSize, newSampleRate);
    powerRate = 1.0f - std::exp (-628.31854f * samplePeriod);
    glide.setRate (powerRate);
    updateTimes();
    reset();
}

float StereoCompressor::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);

    switch (index)
    {
        case threshold:  return fromDecibels (toThresholdDecibels (x));
        case ratio:      return toCompressionRatio (x);
        case attack:     return toAttackMilliseconds (x);
        case release:    return toReleaseMilliseconds (x);
        case inputGain:
        case makeUpGain: return fromDecibels (toCompressorDecibels (x));
        case softKnee:   return toKneeDecibels (x);
        default:         return x;
    }
}

void StereoCompressor::setParameter (std::size_t index, float value)
{
    // A value that isn't finite would stay in the envelope or the gliding values; 0 is caught by
    // the lower limits in getCurve and updateTimes.
    parameters[index] = std::isfinite (value) ? value : 0.0f;

    if (index == attack || index == release)
        updateTimes();
}

void StereoCompressor::updateTimes()
{
    // The share of the remaining way that is covered per sample: after the given time, 63 % is
    // done. 1 ms at 48 kHz gives 1 - exp (-1 / 48) = 0.021. The lower limit keeps a time of 0 from
    // dividing by 0 and makes the rate practically 1.
    const auto rateOf = [this] (float milliseconds) { return 1.0f - std::exp (-1000.0f * samplePeriod / std::max (milliseconds, 1e-3f)); };
    attackRate = rateOf (parameters[attack]);
    releaseRate = rateOf (parameters[release]);
}

std::size_t StereoCompressor::getMemoryLength() const
{
    // Twenty release times and a tenth of a second: 100 ms at 48 kHz give 48000 * 2.1 = 100800
    // samples.
    return (std::size_t) (sampleRate * (0.1f + 0.02f * parameters[release]));
}

StereoCompressor::Curve StereoCompressor::getCurve() const
{
    constexpr float decibelsPerOctave = 6.0206f;

    // A ratio of 4 gives the slope 1 / 4 - 1 = -0.75: of 2 octaves above the threshold, 1.5 are
    // taken away. Ratios below 1 count as 1, so the slope is never positive and the curve never
    // amplifies.
    return { std::log2 (std::max (parameters[threshold], lowestLevel)),
             1.0f / std::max (parameters[ratio], 1.0f) - 1.0f,
             std::max (parameters[softKnee], 0.0f) / decibelsPerOctave };
}

float StereoCompressor::getTransferValue (float level) const
{
    constexpr float range = 9.965784f; // 60 dB in octaves

    const auto curve = getCurve();
    // Level 1 is 0 octaves, level 0 is -60 dB. With a threshold of -12 dB, ratio 4 and no knee,
    // level 1 loses 9 dB and returns 0.85. Input and make-up gain are left out.
    const float octaves = range * (level - 1.0f);
    return level + reductionOf (octaves, curve.threshold, curve.slope, curve.knee) / range;
}

void StereoCompressor::updateTargets()
{
    const auto curve = getCurve();
    thresholdValue.target = curve.threshold;
    slopeValue.target = curve.slope;
    kneeValue.target = curve.knee;
    inputGainValue.target = parameters[inputGain];
    makeUpGainValue.target = parameters[makeUpGain];
}

void StereoCompressor::settle()
{
    updateTargets();

    for (auto* value : { &thresholdValue, &slopeValue, &kneeValue, &inputGainValue, &makeUpGainValue })
        value->current = value->target;
}

void StereoCompressor::processStep (Step& sound, StepPart part)
{
    const auto numSamples = part.length;

    // Targets change only where a step begins, so a step that is cut by a block's end glides as a
    // whole one does.
    if (part.isFirst())
        updateTargets();

    const auto inputGains = glide.advance (inputGainValue, part);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        sound.left[i] *= inputGains[i];
        sound.right[i] *= inputGains[i];
    }

    GlideCurve::Steps levels;
    float left = leftPower, right = rightPower, level = parameters[envelope];

    for (std::size_t i = 0; i < numSamples; ++i)
    {
        left += (sound.left[i] * sound.left[i] - left) * powerRate;
        right += (sound.right[i] * sound.right[i] - right) * powerRate;

        const float detected = std::sqrt (std::max (left, right));
        level += (detected - level) * (detected > level ? attackRate : releaseRate);
        levels[i] = level;
    }

    // The loop below runs over the full step, so the places behind the part need a valid level,
    // too.
    std::fill (levels.begin() + numSamples, levels.end(), level);
    leftPower = left;
    rightPower = right;
    parameters[envelope] = level;

    const auto thresholds = glide.advance (thresholdValue, part);
    const auto slopes = glide.advance (slopeValue, part);
    const auto knees = glide.advance (kneeValue, part);
    const auto makeUpGains = glide.advance (makeUpGainValue, part);

    for (std::size_t i = 0; i < stepSize; ++i)
    {
        const float octaves = fastLog2 (std::max (levels[i], lowestLevel));
        // From here on, the array holds gains instead of levels. The lower limit above keeps
        // silence away from the logarithm of 0.
        levels[i] = fastExp2 (reductionOf (octaves, thresholds[i], slopes[i], knees[i]));
        sound.left[i] *= levels[i] * makeUpGains[i];
        sound.right[i] *= levels[i] * makeUpGains[i];
    }

    // The meter shows the reduction at the last sample played, without make-up gain; 1 means none.
    parameters[gain] = levels[numSamples - 1];
}

} // namespace fennik
