#include "CarvashProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

// "lookagead" is how programs and presets know it
constexpr const char* parameterIDs[] = { "enable", "gain", "ceiling", "release", "outputLevel", "lookagead", "softknee" };
constexpr double trimSeconds = 0.01;

float textToSoftKnee (const juce::String& text)
{
    return LimiterAudioProcessor::softKneeDb * getTextToOnOffFunction() (text);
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
    declareParameter ("Lookahead", "ms", { 0.0f, LookaheadDelay::longestMs, 0.01f }, {}, {}, 0.0f);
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
    record.enabled = value (enable) > 0.0f;
    record.thresholdDb = value (ceiling);
    record.attackMs = 0.5f;
    record.releaseMs = value (release);
    record.kneeDb = value (softKnee);
    record.infiniteRatio = true;
    record.softClip = true;
    dynamics.setParameters (record);
    delay.setLookahead (value (lookahead));

    inputTrim.setTarget (dbToGain (value (inputGain)));
    outputTrim.setTarget (dbToGain (value (outputLevel)));
}

void LimiterAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();
    dynamics.prepare (sampleRate);
    delay.prepare (sampleRate);
    bypassDelay.prepare (sampleRate);
    setLatencySamples (delay.getLatencySamples());
    resetEnableGains (sampleRate);

    inputTrim.reset (sampleRate, trimSeconds);
    outputTrim.reset (sampleRate, trimSeconds);
}

void LimiterAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();

    ScratchBuffer limited (context.buffer), key (context.numChannels, context.numSamples);
    bypassDelay.process (context.buffer, key.buffer);

    // Ahead of the delay, so that the limiter is ready for a rising gain as it is for a rising input
    applySmoothedGain (inputTrim, limited.buffer);
    delay.process (limited.buffer, key.buffer);

    // Only the host's bypass crossfades, to the delayed input. "Enable" leaves both gains and the clipper on.
    updateEnableGains (! isBypassed());
    dynamics.isMetering = ! isBypassed();
    renderWithEnable (context, [&] (RenderContext& c)
    {
        dynamics.process (limited.buffer, key.buffer);
        applySmoothedGain (outputTrim, limited.buffer);

        for (int channel = 0; channel < c.numChannels; ++channel)
            c.buffer.copyFrom (channel, 0, limited.buffer, channel, 0, c.numSamples);
    });

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::LimiterAudioProcessor();
}
