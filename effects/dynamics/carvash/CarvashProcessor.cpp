#include "CarvashProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

constexpr double trimSeconds = 0.01;

float textToSoftKnee (const juce::String& text)
{
    return LimiterAudioProcessor::softKneeDb * getTextToOnOffFunction() (text);
}

} // namespace

LimiterAudioProcessor::LimiterAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    declareParameter ("enable",      "Enable",     "",   { 0.0f, 1.0f, 1.0f },                       1.0f);
    declareParameter ("gain",        "Input Gain", "dB", { -20.0f, 20.0f, 0.01f },                   0.0f, inDecibels());
    declareParameter ("ceiling",     "Ceiling",    "dB", { -40.0f, 0.0f, 0.01f },                    0.0f, inDecibels());
    declareParameter ("release",     "Release",    "ms", { 1.0f, 1000.0f, 0.1f },                    2.0f);
    declareParameter ("outputLevel", "Output",     "dB", { -10.0f, 1.0f, 0.01f },                    0.0f, inDecibels());
    declareParameter ("lookagead",   "Lookahead",  "ms", { 0.0f, LookaheadDelay::longestMs, 0.01f }, 0.0f);
    declareParameter ("softknee",    "Soft Knee",  "",   { 0.0f, softKneeDb, softKneeDb },           0.0f, { getOnOffToTextFunction(), textToSoftKnee });

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

void LimiterAudioProcessor::takeParameterSnapshot() noexcept
{
    DynamicsProcessor::Parameters record;
    record.enabled = getValue (enable) > 0.0f;
    record.thresholdDb = getValue (ceiling);
    record.attackMs = 0.5f;
    record.releaseMs = getValue (release);
    record.kneeDb = getValue (softKnee);
    record.infiniteRatio = true;
    record.softClip = true;
    dynamics.setParameters (record);
    dynamics.setLookahead (delay.getSamplesFor (getValue (lookahead)));

    inputTrim.setTarget (dbToGain (getValue (inputGain)));
    outputTrim.setTarget (dbToGain (getValue (outputLevel)));
}

void LimiterAudioProcessor::prepare (double sampleRate, int)
{
    for (auto* line : { &delay, &bypassDelay, &outputTrimDelay })
        line->prepare (sampleRate);

    takeParameterSnapshot();
    dynamics.prepare (sampleRate, delay.getLatencySamples());
    setLatencySamples (delay.getLatencySamples());
    resetEnableGains (sampleRate);

    inputTrim.reset (sampleRate, trimSeconds);
    outputTrim.reset (sampleRate, trimSeconds);
}

void LimiterAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();

    ScratchBuffer limited (context.buffer), outputGains (1, context.numSamples);
    bypassDelay.process (context.buffer);

    applySmoothedGain (inputTrim, limited.buffer);
    const ScratchBuffer key (limited.buffer);
    delay.process (limited.buffer);

    // Both trims reach the same sound: where they make up for each other, nothing is heard of a change.
    juce::FloatVectorOperations::fill (outputGains.buffer.getWritePointer (0), 1.0f, context.numSamples);
    applySmoothedGain (outputTrim, outputGains.buffer);
    outputTrimDelay.process (outputGains.buffer);

    // Only the host's bypass crossfades, to the delayed input. "Enable" leaves both gains and the clipper on.
    updateEnableGains (! isBypassed());
    dynamics.isMetering = ! isBypassed();
    renderWithEnable (context, [&] (RenderContext& c)
    {
        dynamics.process (limited.buffer, key.buffer);

        for (int channel = 0; channel < c.numChannels; ++channel)
            juce::FloatVectorOperations::multiply (c.buffer.getWritePointer (channel), limited.buffer.getReadPointer (channel),
                                                   outputGains.buffer.getReadPointer (0), c.numSamples);
    });

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::LimiterAudioProcessor();
}
