#include "OrlecProcessor.h"

#include "PresetData.h"
#include "effects/dynamics/common/RatioText.h"

namespace corvane
{

namespace
{

constexpr const char* parameterIDs[] = { "enable", "threshold", "ratio", "attack", "hold", "release", "knee", "lookahead" };

} // namespace

GateExpanderAudioProcessor::GateExpanderAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toDb = getDecibelsToTextFunction (-100.0f);
    const auto fromDb = getTextToDecibelsFunction (-100.0f);

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Threshold", "dB", { -60.0f, 0.0f, 0.01f }, toDb, fromDb, -18.0f);
    declareParameter ("Ratio", "", { 1.0f, 100.0f, 0.0f, 0.2f }, getRatioToTextFunction(), getTextToRatioFunction(), 10.0f);
    declareParameter ("Attack", "ms", { 0.1f, 100.0f, 0.001f }, {}, {}, 1.0f);
    declareParameter ("Hold", "ms", { 0.0f, 1000.0f, 0.1f }, {}, {}, 2.0f);
    declareParameter ("Release", "ms", { 1.0f, 1000.0f, 0.1f }, {}, {}, 100.0f);
    declareParameter ("Soft Knee", "dB", { 0.0f, 30.0f, 0.01f }, toDb, fromDb, 0.0f);
    declareParameter ("Lookahead", "ms", { 0.0f, LookaheadDelay::longestMs, 0.01f }, {}, {}, 0.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    dynamics.setMode (DynamicsProcessor::Mode::expander);
    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String GateExpanderAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

void GateExpanderAudioProcessor::takeParameterSnapshot() noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    DynamicsProcessor::Parameters record;
    record.enabled = value (enable) > 0.0f;
    record.thresholdDb = value (threshold);
    record.ratio = value (ratio);
    record.attackMs = value (attack);
    record.holdMs = value (hold);
    record.releaseMs = value (release);
    record.kneeDb = value (knee);
    record.softClip = true;
    dynamics.setParameters (record);
    delay.setLookahead (value (lookahead));
}

void GateExpanderAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();
    dynamics.prepare (sampleRate);
    delay.prepare (sampleRate);
    setLatencySamples (delay.getLatencySamples());
    resetEnableGains (sampleRate);
}

void GateExpanderAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();

    ScratchBuffer key (context.numChannels, context.numSamples);
    delay.process (context.buffer, key.buffer);

    // Only the host's bypass crossfades, to the delayed input. "Enable" leads the gain to 1 and leaves the clipper on.
    updateEnableGains (! isBypassed());
    dynamics.isMetering = ! isBypassed();
    renderWithEnable (context, [&] (RenderContext& c) { dynamics.process (c.buffer, key.buffer); });

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::GateExpanderAudioProcessor();
}
