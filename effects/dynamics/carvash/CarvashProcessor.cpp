#include "CarvashProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

// "lookagead" is how programs and presets know it
constexpr const char* parameterIDs[] = { "enable", "gain", "ceiling", "release", "outputLevel", "lookagead", "softknee" };
constexpr float maxLookaheadMs = 10.0f;
constexpr float softKneeDb = 5.0f;
constexpr double trimSeconds = 0.01;

float textToSoftKnee (const juce::String& text)
{
    return softKneeDb * getTextToOnOffFunction() (text);
}

} // namespace

LimiterAudioProcessor::LimiterAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toDb = getDecibelsToTextFunction (-100.0f);
    const auto fromDb = getTextToDecibelsFunction (-100.0f);

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Input Gain", "dB", { -20.0f, 20.0f, 0.01f }, toDb, fromDb, 0.0f);
    declareParameter ("Ceiling", "dB", { -40.0f, 0.0f, 0.01f }, toDb, fromDb, 0.0f);
    declareParameter ("Release", "ms", { 1.0f, 1000.0f, 0.1f }, {}, {}, 2.0f);
    declareParameter ("Output", "dB", { -10.0f, 1.0f, 0.01f }, toDb, fromDb, 0.0f);
    declareParameter ("Lookahead", "ms", { 0.0f, maxLookaheadMs, 0.01f }, {}, {}, 0.0f);
    declareParameter ("Soft Knee", "", { 0.0f, softKneeDb, softKneeDb }, getOnOffToTextFunction(), textToSoftKnee, 0.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String LimiterAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

void LimiterAudioProcessor::takeParameterSnapshot() noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    DynamicsProcessor::Parameters record;
    record.enabled = isEnabled();
    record.thresholdDb = value (ceiling);
    record.attackMs = 0.5f;
    record.releaseMs = value (release);
    record.kneeDb = value (softKnee);
    record.lookaheadMs = value (lookahead);
    record.infiniteRatio = true;
    record.softClip = ! isBypassed();
    dynamics.setParameters (record);

    // Switched off, the limiter keeps its two gains; bypassed by the host, it is a plain delay.
    inputTrim.setTarget (isBypassed() ? 1.0f : dbToGain (value (inputGain)));
    outputTrim.setTarget (isBypassed() ? 1.0f : dbToGain (value (outputLevel)));
}

void LimiterAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();
    dynamics.prepare (sampleRate, maxLookaheadMs);
    setLatencySamples (dynamics.getLatencySamples());

    inputTrim.reset (sampleRate, trimSeconds);
    outputTrim.reset (sampleRate, trimSeconds);
}

void LimiterAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();

    applySmoothedGain (inputTrim, context.buffer);
    dynamics.process (context.buffer);
    applySmoothedGain (outputTrim, context.buffer);

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::LimiterAudioProcessor();
}
