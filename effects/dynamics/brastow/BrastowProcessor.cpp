/*
 * Declares the compressor's parameters and, for each block, copies their values into the
 * DynamicsProcessor, which then works in place on the buffer. The input is measured before that
 * and the output after it. The same snapshot is also taken while preparing.
 */
#include "BrastowProcessor.h"

#include "PresetData.h"
#include "effects/dynamics/common/RatioText.h"

namespace corvane
{

// The declarations follow the order of the enum Parameter, whose values are the indices that
// getValue() is given.
BusCompressorAudioProcessor::BusCompressorAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    declareParameter ("enable",     "Enable",       "",   { 0.0f, 1.0f, 1.0f },        1.0f);
    declareParameter ("threshold",  "Threshold",    "dB", { -60.0f, 0.0f, 0.001f },    -30.0f, inDecibels());
    // The skew of 0.2 gives the low ratios most of the travel: halfway, the ratio is 1 + 29 *
    // 0.5^5, about 1.9.
    declareParameter ("ratio",      "Ratio",        "",   { 1.0f, 30.0f, 0.0f, 0.2f }, 2.0f,   { getRatioToTextFunction(), getTextToRatioFunction() });
    declareParameter ("attack",     "Attack",       "ms", { 0.1f, 100.0f, 0.001f },    50.0f);
    declareParameter ("release",    "Release",      "ms", { 1.0f, 1000.0f, 0.1f },     500.0f);
    declareParameter ("makeupGain", "Make-up Gain", "dB", { -20.0f, 20.0f, 0.01f },    0.0f,   inDecibels());

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

void BusCompressorAudioProcessor::takeParameterSnapshot() noexcept
{
    DynamicsProcessor::Parameters record;
    record.thresholdDb = getValue (threshold);
    record.ratio = getValue (ratio);
    record.attackMs = getValue (attack);
    // No parameter sets the hold time, so it is fixed here.
    record.holdMs = 0.2f;
    record.releaseMs = getValue (release);
    record.makeupGainDb = getValue (makeupGain);
    dynamics.setParameters (record);
}

void BusCompressorAudioProcessor::prepare (double sampleRate, int)
{
    // Comes first, so that the dynamics are prepared with the present settings already in place.
    takeParameterSnapshot();
    dynamics.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void BusCompressorAudioProcessor::processBlock (RenderContext& context)
{
    // Has to come before the rendering, which overwrites the input in the same buffer.
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    dynamics.isMetering = isEnabled();
    // The buffer is passed twice, as the signal to change and as the one whose level counts.
    renderWithEnable (context, [this] (RenderContext& c) { dynamics.process (c.buffer, c.buffer); });
    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::BusCompressorAudioProcessor();
}
