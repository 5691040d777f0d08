#include "BrastowProcessor.h"

#include "PresetData.h"
#include "effects/dynamics/common/RatioText.h"

namespace corvane
{

namespace
{

constexpr const char* parameterIDs[] = { "enable", "threshold", "ratio", "attack", "release", "makeupGain" };

} // namespace

BusCompressorAudioProcessor::BusCompressorAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toDb = getDecibelsToTextFunction (-100.0f);
    const auto fromDb = getTextToDecibelsFunction (-100.0f);

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Threshold", "dB", { -60.0f, 0.0f, 0.001f }, toDb, fromDb, -30.0f);
    declareParameter ("Ratio", "", { 1.0f, 30.0f, 0.0f, 0.2f }, getRatioToTextFunction(), getTextToRatioFunction(), 2.0f);
    declareParameter ("Attack", "ms", { 0.1f, 100.0f, 0.001f }, {}, {}, 50.0f);
    declareParameter ("Release", "ms", { 1.0f, 1000.0f, 0.1f }, {}, {}, 500.0f);
    declareParameter ("Make-up Gain", "dB", { -20.0f, 20.0f, 0.01f }, toDb, fromDb, 0.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String BusCompressorAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

void BusCompressorAudioProcessor::takeParameterSnapshot() noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    DynamicsProcessor::Parameters record;
    record.thresholdDb = value (threshold);
    record.ratio = value (ratio);
    record.attackMs = value (attack);
    record.holdMs = 0.2f;
    record.releaseMs = value (release);
    record.makeupGainDb = value (makeupGain);
    dynamics.setParameters (record);
}

void BusCompressorAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();
    dynamics.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void BusCompressorAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    dynamics.isMetering = isEnabled();
    renderWithEnable (context, [this] (RenderContext& c) { dynamics.process (c.buffer, c.buffer); });
    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::BusCompressorAudioProcessor();
}
