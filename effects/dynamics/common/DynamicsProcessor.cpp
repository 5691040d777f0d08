#include "DynamicsProcessor.h"

#include <cmath>
#include <tuple>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;
constexpr double detectorCutoffHz = 100.0;
constexpr float lowestLevel = 1.0117888e-05f; // -99.9 dB: what silence counts as

float toGain (float db) noexcept
{
    return juce::Decibels::decibelsToGain (db);
}

float getPeakDb (const juce::AudioBuffer<float>& buffer) noexcept
{
    return juce::Decibels::gainToDecibels (buffer.getMagnitude (0, buffer.getNumSamples()));
}

auto allOf (const DynamicsProcessor::Parameters& p) noexcept
{
    return std::tie (p.enabled, p.thresholdDb, p.ratio, p.attackMs, p.holdMs, p.releaseMs, p.inputGainDb, p.makeupGainDb,
                     p.kneeDb, p.clipBlendDb, p.infiniteRatio, p.softClip, p.peakDetection, p.averageChannels,
                     p.autoMakeup);
}

} // namespace

//==============================================================================
void DynamicsProcessor::prepare (double newSampleRate, int latencySamples)
{
    sampleRate = newSampleRate;
    smoothing = 1.0 - std::exp (-juce::MathConstants<double>::twoPi * detectorCutoffHz / sampleRate);

    update();

    for (auto* ramp : { &threshold, &knee, &slope, &makeupGain, &enableAmount, &inputGain, &clipBlend })
        ramp->reset (sampleRate, rampSeconds);

    meanSquare = envelope = 0.0;
    holdCounter = 0;
    gainDelay.prepare (latencySamples);
}

void DynamicsProcessor::setMode (Mode newMode) noexcept
{
    mode = newMode;
    update();
}

void DynamicsProcessor::setParameters (const Parameters& newParameters) noexcept
{
    if (allOf (newParameters) == allOf (parameters))
        return;

    parameters = newParameters;
    update();
}

void DynamicsProcessor::update() noexcept
{
    const auto& p = parameters;

    const auto coefficient = [this] (float ms) { return std::exp (-2.0 / (sampleRate * ms * 0.001)); };
    attack = coefficient (p.attackMs);
    release = coefficient (p.releaseMs);
    holdSamples = (int) (sampleRate * (p.holdMs * 0.001));

    curve = GainCurve ({ mode, p.thresholdDb, p.ratio, p.kneeDb, p.infiniteRatio });
    threshold.setTarget (curve.threshold);
    knee.setTarget (curve.knee);
    slope.setTarget (curve.slope);

    const auto automaticGain = p.autoMakeup ? 1.0f - (1.0f - toGain (p.thresholdDb)) * curve.slope : 1.0f;
    makeupGain.setTarget (toGain (p.makeupGainDb) * automaticGain);
    enableAmount.setTarget (p.enabled ? 1.0f : 0.0f);
    inputGain.setTarget (toGain (p.inputGainDb));
    clipBlend.setTarget (toGain (p.clipBlendDb));
}

bool DynamicsProcessor::isRamping() const noexcept
{
    return threshold.isRamping() || knee.isRamping() || slope.isRamping() || makeupGain.isRamping() || enableAmount.isRamping();
}

//==============================================================================
void DynamicsProcessor::process (juce::AudioBuffer<float>& buffer, const juce::AudioBuffer<float>& key) noexcept
{
    const auto numChannels = std::min (2, buffer.getNumChannels());
    const auto numKeys = std::min (2, key.getNumChannels());

    if (numChannels == 0 || numKeys == 0 || buffer.getNumSamples() == 0)
        return;

    if (isMetering)
        inputLevel.addLevel (getPeakDb (buffer));

    auto largestGain = 0.0f;

    for (int start = 0; start < buffer.getNumSamples(); start += chunkSize)
    {
        const auto count = std::min (chunkSize, buffer.getNumSamples() - start);

        float gains[chunkSize]; // first the key's magnitudes, then its level
        findMagnitudes (key.getReadPointer (0, start), numKeys > 1 ? key.getReadPointer (1, start) : nullptr, gains, count);
        followLevel (gains, count);
        findGains (gains, count);
        gainDelay.process (gains, count);
        largestGain = std::max (largestGain, juce::FloatVectorOperations::findMaximum (gains, count));

        for (int channel = 0; channel < numChannels; ++channel)
            applyGains (buffer.getWritePointer (channel, start), gains, count);

        inputGain.advance (count);
        clipBlend.advance (count);
    }

    if (isMetering)
    {
        gainLevel.addLevel (juce::Decibels::gainToDecibels (largestGain));
        outputLevel.addLevel (getPeakDb (buffer));
    }
}

void DynamicsProcessor::findMagnitudes (const float* left, const float* right, float* magnitudes, int count) const noexcept
{
    if (right == nullptr)
        for (int i = 0; i < count; ++i)
            magnitudes[i] = std::abs (left[i]);
    else if (parameters.averageChannels)
        for (int i = 0; i < count; ++i)
            magnitudes[i] = 0.5f * (std::abs (left[i]) + std::abs (right[i]));
    else
        for (int i = 0; i < count; ++i)
            magnitudes[i] = std::max (std::abs (left[i]), std::abs (right[i]));
}

void DynamicsProcessor::followLevel (float* samples, int count) noexcept
{
    // In double precision: at 192 kHz a release of a second moves a float by less than its last digit.
    auto square = meanSquare, level = envelope;
    auto hold = holdCounter;

    for (int i = 0; i < count; ++i)
    {
        const double magnitude = samples[i];
        square += (magnitude * magnitude - square) * smoothing;
        const auto detected = parameters.peakDetection ? magnitude : std::sqrt (square);

        if (detected > level)
        {
            level = std::min (detected + (level - detected) * attack, 1.0);
            hold = holdSamples;
        }
        else if (hold > 0)
        {
            --hold;
        }
        else
        {
            level = detected + (level - detected) * release;
        }

        samples[i] = (float) level;
    }

    meanSquare = square;
    envelope = level;
    holdCounter = hold;
}

void DynamicsProcessor::findGains (float* samples, int count) noexcept
{
    const auto findGain = [] (float level, const GainCurve& c, float makeup, float amount)
    {
        return c.getGain (std::max (level, lowestLevel)) * makeup * amount + (1.0f - amount);
    };

    if (isRamping())
    {
        for (int i = 0; i < count; ++i)
        {
            const GainCurve current (threshold.next(), knee.next(), slope.next(), curve.direction);
            const auto makeup = makeupGain.next();
            samples[i] = findGain (samples[i], current, makeup, enableAmount.next());
        }

        return;
    }

    const auto steady = curve;
    const auto makeup = makeupGain.getTarget(), amount = enableAmount.getTarget();

    for (int i = 0; i < count; ++i)
        samples[i] = findGain (samples[i], steady, makeup, amount);
}

void DynamicsProcessor::applyGains (float* samples, const float* gains, int count) const noexcept
{
    // Both channels start from the same point of each ramp
    auto input = inputGain, hardness = clipBlend;

    juce::FloatVectorOperations::multiply (samples, gains, count);

    if (input.isRamping() || input.getTarget() != 1.0f)
        for (int i = 0; i < count; ++i)
            samples[i] *= input.next();

    if (! parameters.softClip)
        return;

    if (! hardness.isRamping() && hardness.getTarget() == 1.0f)
    {
        juce::FloatVectorOperations::clip (samples, samples, -1.0f, 1.0f, count);
        return;
    }

    for (int i = 0; i < count; ++i)
    {
        const auto hard = hardness.next();
        samples[i] = juce::jlimit (-1.0f, 1.0f, samples[i]) * hard + std::tanh (samples[i]) * (1.0f - hard);
    }
}

} // namespace corvane
