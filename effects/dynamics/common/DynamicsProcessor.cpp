/*
 * Turns the level of a key into one gain for each sample and puts it on up to two channels of a
 * buffer. A chunk of at most 256 samples goes through a single array, which holds in turn the
 * key's magnitudes, the followed level, the gain and the delayed gain. Settings become
 * coefficients and ramp targets in update, which also raises hasNewSettings; the next chunk takes
 * that flag and leads over from the last gain. prepare fits ramps, detector and delay to the
 * sample rate, so it comes before process.
 */
#include "DynamicsProcessor.h"

#include <cmath>
#include <tuple>
#include <utility>

namespace corvane
{

namespace
{

constexpr double rampSeconds = 0.01;
constexpr double detectorCutoffHz = 100.0;
constexpr float lowestLevel = 1.0117888e-05f; // -99.9 dB: what silence counts as

// JUCE gives 0 at -100 dB and below, which is how a clip blend of -100 dB leaves saturation alone.
float toGain (float db) noexcept
{
    return juce::Decibels::decibelsToGain (db);
}

float getPeakDb (const juce::AudioBuffer<float>& buffer, float gain = 1.0f) noexcept
{
    return juce::Decibels::gainToDecibels (gain * buffer.getMagnitude (0, buffer.getNumSamples()));
}

// A setting that is missing here could change without setParameters noticing. The tie holds
// references, so compare it while the parameters live.
auto allOf (const DynamicsProcessor::Parameters& p) noexcept
{
    return std::tie (p.enabled, p.thresholdDb, p.ratio, p.attackMs, p.holdMs, p.releaseMs, p.trimDb, p.inputGainDb, p.makeupGainDb,
                     p.kneeDb, p.clipBlendDb, p.infiniteRatio, p.softClip, p.peakDetection, p.averageChannels,
                     p.autoMakeup);
}

} // namespace

//==============================================================================
void DynamicsProcessor::prepare (double newSampleRate, int latencySamples)
{
    sampleRate = newSampleRate;
    // A one-pole filter: at 48 kHz the mean square covers 1 - exp (-0.0131), or 1.3 %, of its
    // distance per sample.
    smoothing = 1.0 - std::exp (-juce::MathConstants<double>::twoPi * detectorCutoffHz / sampleRate);

    // Before the ramps are reset, as it gives them their targets.
    update();

    for (auto* ramp : { &inputGain, &clipBlend })
        ramp->reset (sampleRate, rampSeconds);

    for (auto* ramp : { &octavesToGo, &gainToGo })
        ramp->reset (sampleRate, rampSeconds);

    // update has raised it; left standing, the first chunk would ramp from a gain of before.
    hasNewSettings = false;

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
    // The effects call this for each block, and an update without a change would start the gain's
    // ramp anew each time.
    if (allOf (newParameters) == allOf (parameters))
        return;

    parameters = newParameters;
    update();
}

void DynamicsProcessor::update() noexcept
{
    const auto& p = parameters;

    // What is left of a step after one sample: 10 ms at 48 kHz are 480 samples, and exp (-2 / 480)
    // to the power of 480 leaves 13.5 %.
    const auto coefficient = [this] (float ms) { return std::exp (-2.0 / (sampleRate * ms * 0.001)); };
    attack = coefficient (p.attackMs);
    release = coefficient (p.releaseMs);
    holdSamples = (int) (sampleRate * (p.holdMs * 0.001));

    curve = GainCurve ({ mode, p.thresholdDb, p.ratio, p.kneeDb, p.infiniteRatio });

    // The slope is negative in a compressor, so this raises the gain: -30 dB at 2:1 gives 1 +
    // 0.968 * 0.5 = 1.48, or 3.4 dB.
    const auto automaticGain = p.autoMakeup ? 1.0f - (1.0f - toGain (p.thresholdDb)) * curve.slope : 1.0f;
    makeupGain = toGain (p.makeupGainDb) * automaticGain;
    setTrim (toGain (p.trimDb));
    inputGain.setTarget (toGain (p.inputGainDb));
    clipBlend.setTarget (toGain (p.clipBlendDb));
    hasNewSettings = true;
}

/** The trim moves the end of the detected levels. A level that stood there goes on as if the new end had always been there: on its
    own way, it would take the gain with it in less than a millisecond.
*/
void DynamicsProcessor::setTrim (float newTrim) noexcept
{
    // When the trim goes from 1 to 2, the end falls from 1 to 0.5 and cuts an envelope of 1 to
    // 0.5. On the way back the mean square lifts it again.
    if (std::exchange (trim, newTrim) != newTrim)
        envelope = std::min (std::max (envelope, std::sqrt (meanSquare)), getLoudestLevel());
}

//==============================================================================
void DynamicsProcessor::process (juce::AudioBuffer<float>& buffer, const juce::AudioBuffer<float>& key) noexcept
{
    const auto numChannels = std::min (2, buffer.getNumChannels());
    const auto numKeys = std::min (2, key.getNumChannels());

    if (numChannels == 0 || numKeys == 0 || buffer.getNumSamples() == 0)
        return;

    if (isMetering)
        inputLevel.addLevel (getPeakDb (buffer, trim));

    auto largestGain = 0.0f;

    // A chunk of the key is read before the same chunk of the buffer is written, which lets both
    // be one buffer. The key needs at least as many samples as the buffer.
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

        // applyGains moves only copies of the ramps, so they go on here, once for both channels.
        inputGain.advance (count);
        clipBlend.advance (count);
    }

    if (isMetering)
    {
        // The input's level includes the trim already; divided by it, the gain shows just the
        // curve and the makeup.
        gainLevel.addLevel (juce::Decibels::gainToDecibels (largestGain / trim));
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
    const auto loudest = getLoudestLevel();

    for (int i = 0; i < count; ++i)
    {
        const double magnitude = samples[i];
        // Runs on in peak detection too, so that a switch to RMS finds a current value.
        square += (magnitude * magnitude - square) * smoothing;
        const auto detected = parameters.peakDetection ? magnitude : std::sqrt (square);

        if (detected > level)
        {
            // Each rise starts the hold again, even one that is stopped at the loudest level. The
            // release begins once the hold has counted down to 0.
            level = std::min (detected + (level - detected) * attack, loudest);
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
    if (parameters.enabled)
    {
        const auto steady = curve;
        const auto keyGain = trim, outputGain = trim * makeupGain;

        // The floor keeps the logarithm in the curve away from 0.
        for (int i = 0; i < count; ++i)
            samples[i] = steady.getGain (std::max (keyGain * samples[i], lowestLevel)) * outputGain;
    }
    else
    {
        std::fill_n (samples, count, trim);
    }

    // Also when disabled, so that switching on or off ramps like other settings.
    moveGains (samples, count);
}

/** Settings that make up for each other, as a low threshold and a high gain, would each take its own way otherwise, and
    meet at a gain that neither the old nor the new ones have.
*/
void DynamicsProcessor::moveGains (float* gains, int count) noexcept
{
    constexpr auto faintest = 1.0e-6f;

    if (std::exchange (hasNewSettings, false))
    {
        // From 1 to 0.5 this is 1 octave, and the factor falls from 2 to 1. The floor on both
        // sides makes 0 to 0 no distance.
        const auto octaves = std::log2 (std::max (lastGain, faintest) / std::max (gains[0], faintest));

        // 3.32 octaves are 20 dB: from 1 to 0.01 are 6.6, so that a difference of 0.99 shrinks to
        // 0 instead. The last gain holds what remained of either ramp, hence the other one jumps
        // to 0.
        if (std::abs (octaves) > 3.32f)
        {
            octavesToGo.jumpTo (0.0f);
            gainToGo.move (lastGain - gains[0], 0.0f);
        }
        else
        {
            octavesToGo.move (octaves, 0.0f);
            gainToGo.jumpTo (0.0f);
        }

        gainBefore = lastGain;
    }

    for (int i = 0; i < count && (octavesToGo.isRamping() || gainToGo.isRamping()); ++i)
    {
        const auto onTheWay = gains[i] * fastExp2 (octavesToGo.next()) + gainToGo.next();
        // A ramp that sets out with momentum can overshoot; the limits keep the gain from passing
        // the larger of its two ends.
        gains[i] = juce::jlimit (0.0f, std::max (gains[i], gainBefore), onTheWay);
    }

    lastGain = gains[count - 1];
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
        // Both parts stay within -1 and 1, and so does their mix: 2 at half hardness gives 0.5 +
        // 0.964 * 0.5 = 0.98.
        samples[i] = juce::jlimit (-1.0f, 1.0f, samples[i]) * hard + std::tanh (samples[i]) * (1.0f - hard);
    }
}

} // namespace corvane
