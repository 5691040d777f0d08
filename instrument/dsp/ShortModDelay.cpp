/*
 * Delays each channel by its own time, lets one LFO shorten both, and feeds both lines back at the
 * longer of the two delays. setParameter keeps finite values and hands the cutoffs to the filters.
 * At the first part of a step, updateTargets turns the other controls into samples and levels,
 * towards which processStep glides, slowly for the delays and faster for the levels. The lines,
 * filters and LFO phase carry on from part to part, so the parts must come in order.
 */
#include "ShortModDelay.h"
#include "RoundedHump.h"

#include <cmath>

namespace fennik
{

namespace
{

NanReporter badNumbers { "ShortModDelay" };

// In samples: added to both delay times, and the floor while the LFO shortens them.
constexpr float shortestDelay = 2.0f;

} // namespace

ShortModDelay::ShortModDelay() : StereoEffect (12, badNumbers)
{
    parameters[rate] = 0.001f;
    parameters[modulation] = 5e-5f;
    parameters[wetBalance] = 0.5f;
    setParameter (inputLowPass, 1.0f);
    setParameter (feedbackLowPass, 1.0f);
    prepare (blockSize, sampleRate);
}

void ShortModDelay::reset()
{
    leftLine.clear();
    rightLine.clear();
    taps = {};

    for (auto* filter : { &inputLow, &inputHigh, &feedbackLow, &feedbackHigh })
        filter->reset();

    StereoEffect::reset();
}

void ShortModDelay::prepare (std::size_t newBlockSize, float newSampleRate)
{
    StereoEffect::prepare (newBlockSize, newSampleRate);

    // One second at most, the two samples of shortestDelay, and two more.
    const auto longest = (std::size_t) sampleRate + 4;
    leftLine.setMaxDelay (longest);
    rightLine.setMaxDelay (longest);

    // This is 1e-4 at 44.1 kHz, and scales with the sample period so that a glide takes the same
    // time at other rates.
    slowGlide.setRate (4.41f * samplePeriod);
    levelGlide.setRate (1.0f - std::exp (-628.31854f * samplePeriod));
    reset();
}

float ShortModDelay::convertFrom0to1 (std::size_t index, float normalised) const
{
    const float x = std::clamp (normalised, 0.0f, 1.0f);

    switch (index)
    {
        // Passed on as it is, because updateTargets clamps it.
        case time:       return normalised;
        case feedback:   return feedbackFrom0to1 (x);
        case modulation: return 0.05f * x * x * x;
        default:         return x;
    }
}

void ShortModDelay::setParameter (std::size_t index, float value)
{
    parameters[index] = std::isfinite (value) ? value : 0.0f;

    switch (index)
    {
        case inputHighPass:    return inputHigh.setHighPass (parameters[index]);
        case inputLowPass:     return inputLow.setLowPass (parameters[index]);
        case feedbackHighPass: return feedbackHigh.setHighPass (parameters[index]);
        case feedbackLowPass:  return feedbackLow.setLowPass (parameters[index]);
        default:               return;
    }
}

void ShortModDelay::updateTargets()
{
    const float longer = std::clamp (parameters[time], 0.0f, 1.0f) * sampleRate;
    // At 48 kHz, a time of 1 s and a ratio of 0.75 give the left 24000 samples and the right
    // 48000. The ratio can only shorten a side, never lengthen it.
    const float left = longer * std::min (2.0f - 2.0f * parameters[stereoRatio], 1.0f);
    const float right = longer * std::min (2.0f * parameters[stereoRatio], 1.0f);
    // Samples a sample, divided by cycles a sample, gives samples a cycle: the constructor's
    // values make 5e-5 / 0.001 = 0.05. A faster LFO therefore sweeps less far. A rate of 0 must
    // not divide.
    const float change = parameters[rate] > 0.0f ? parameters[modulation] / parameters[rate] : parameters[modulation];
    const float level = parameters[wetLevel], balance = parameters[wetBalance];

    leftDelay.target = std::max (left, 0.0f) + shortestDelay;
    rightDelay.target = std::max (right, 0.0f) + shortestDelay;
    // The sweep may take no more than the shorter delay has above two samples, so a time of 0
    // leaves no modulation.
    depth.target = std::min (change, std::min (leftDelay.target, rightDelay.target) - shortestDelay);
    leftWet.target = level * (1.0f - balance * balance);
    rightWet.target = level * (1.0f - (1.0f - balance) * (1.0f - balance));
    feedbackLevel.target = std::clamp (parameters[feedback], -maxFeedback, maxFeedback);
}

void ShortModDelay::settle()
{
    updateTargets();

    // Starts at the targets, so that nothing glides in from older values.
    for (auto* value : { &leftDelay, &rightDelay, &depth, &leftWet, &rightWet, &feedbackLevel })
        value->current = value->target;

    for (auto* filter : { &inputLow, &inputHigh, &feedbackLow, &feedbackHigh })
        filter->glide (1.0f);
}

void ShortModDelay::processStep (Step& sound, StepPart part)
{
    if (part.isFirst())
    {
        updateTargets();

        for (auto* filter : { &inputLow, &inputHigh, &feedbackLow, &feedbackHigh })
            filter->glide (std::min (60.0f * samplePeriod * (float) stepSize, 1.0f));
    }

    const auto leftDelays = slowGlide.advance (leftDelay, part), rightDelays = slowGlide.advance (rightDelay, part);
    const auto depths = slowGlide.advance (depth, part);
    // A rate of 0.001 becomes about 4294967, and 1000 such steps wrap the phase once. The detour
    // through 64 bits lets a rate of 1, which is 2^32, wrap to 0; a direct conversion would be out
    // of range.
    const auto increment = (std::uint32_t) (std::int64_t) (std::clamp (parameters[rate], 0.0f, 1.0f) * 0x1p32f);

    std::array<ModulatedDelayLine::Tap, stepSize> left, right, longer;

    for (std::uint32_t i = 0; i < stepSize; ++i)
    {
        const float change = depths[i] * roundedHump (phase + i * increment);
        // The floor holds even while delay and depth are still gliding.
        const float leftNow = std::max (leftDelays[i] - change, shortestDelay), rightNow = std::max (rightDelays[i] - change, shortestDelay);
        left[i] = ModulatedDelayLine::tapAt (leftNow);
        right[i] = ModulatedDelayLine::tapAt (rightNow);
        longer[i] = ModulatedDelayLine::tapAt (std::max (leftNow, rightNow));
    }

    // Moves on by the part alone, although 16 taps were worked out, so that the next part
    // continues the LFO without a jump.
    phase += (std::uint32_t) part.length * increment;

    const auto leftWets = levelGlide.advance (leftWet, part), rightWets = levelGlide.advance (rightWet, part);
    const auto feedbacks = levelGlide.advance (feedbackLevel, part);

    // Goes sample by sample, because with a delay of a few samples the feedback is heard again
    // within the same step. All four reads come before the feedback is added.
    for (std::size_t i = 0; i < part.length; ++i)
    {
        const Stereo dry { sound.left[i], sound.right[i] };
        const auto toned = inputHigh.highPass (inputLow.lowPass (dry));
        leftLine.push (toned[0]);
        rightLine.push (toned[1]);

        const Stereo wet { leftLine.read (left[i], taps.left), rightLine.read (right[i], taps.right) };
        const Stereo back { leftLine.read (longer[i], taps.leftBack), rightLine.read (longer[i], taps.rightBack) };
        const auto fedBack = feedbackHigh.highPass (feedbackLow.lowPass (feedbacks[i] * back));
        leftLine.add (fedBack[0]);
        rightLine.add (fedBack[1]);

        const auto output = dry + Stereo { leftWets[i], rightWets[i] } * (wet - dry);
        sound.left[i] = output[0];
        sound.right[i] = output[1];
    }
}

} // namespace fennik
