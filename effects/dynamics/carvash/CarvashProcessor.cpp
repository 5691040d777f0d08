/*
 * Limits a delayed signal by the level of the undelayed one, then applies the output gain. For
 * each block, a copy of the input is kept as the key before the buffer is delayed, so the limiter
 * can react before a peak arrives. The output gains are computed per sample and pass through a
 * delay with the same lookahead. The snapshot of the parameters supplies the dynamics, the gain
 * ramp and both delays.
 */
#include "CarvashProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

constexpr double trimSeconds = 0.01;
// This is log2 (10) / 20: about 6.02 dB make one octave, a doubling of the gain. The ramp runs in
// octaves, and fastExp2() turns them into factors, so -10 dB becomes -1.66 and then about 0.316.
constexpr float octavesPerDb = 0.16609640f;

float textToSoftKnee (const juce::String& text)
{
    // Scales the parsed switch to the parameter's own values: 1 becomes 5 dB.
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
    // The interval is as large as the range, which leaves only two values, 0 and softKneeDb.
    declareParameter ("softknee",    "Soft Knee",  "",   { 0.0f, softKneeDb, softKneeDb },           0.0f, { getOnOffToTextFunction(), textToSoftKnee });

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

void LimiterAudioProcessor::takeParameterSnapshot() noexcept
{
    DynamicsProcessor::Parameters record;
    record.enabled = getValue (enable) > 0.0f;
    record.trimDb = getValue (inputGain);
    record.thresholdDb = getValue (ceiling);
    // Attack has no parameter here and is fixed.
    record.attackMs = 0.5f;
    record.releaseMs = getValue (release);
    record.kneeDb = getValue (softKnee);
    record.infiniteRatio = true;
    record.softClip = true;
    dynamics.setParameters (record);

    // Both trims reach the same sound: where they make up for each other, nothing is heard of a change.
    outputOctaves.setTarget (octavesPerDb * getValue (outputLevel));

    // Both get the same count of samples, so that the limiter and the output gains keep in step
    // when the lookahead changes.
    const auto samples = delay.getSamplesFor (getValue (lookahead));
    dynamics.setLookahead (samples);
    outputDelay.setLookahead (samples);
}

void LimiterAudioProcessor::prepare (double sampleRate, int)
{
    // The delay comes first: the snapshot asks it to convert milliseconds to samples, and the
    // calls below need its latency.
    delay.prepare (sampleRate);
    takeParameterSnapshot();
    dynamics.prepare (sampleRate, delay.getLatencySamples());
    outputDelay.prepare (delay.getLatencySamples());
    // The latency is reported here only, not when the lookahead parameter moves, so the host's
    // compensation stays the same while that is turned.
    setLatencySamples (delay.getLatencySamples());
    resetEnableGains (sampleRate);
    outputOctaves.reset (sampleRate, trimSeconds);
}

void LimiterAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();

    // The key has to be taken before the next line delays the buffer, or the limiter would lose
    // its view ahead.
    const ScratchBuffer key (context.buffer), outputGains (1, context.numSamples);
    delay.process (context.buffer);

    auto* const gains = outputGains.buffer.getWritePointer (0);
    // Only the samples still on the ramp need a computation each. With 100 left in a block of 512,
    // 100 are generated and 412 filled with the final gain; with none left, the whole block is
    // filled.
    const auto numMoving = std::min (outputOctaves.samplesLeft(), context.numSamples);
    std::generate_n (gains, numMoving, [this] { return fastExp2 (outputOctaves.next()); });
    std::fill_n (gains + numMoving, context.numSamples - numMoving, fastExp2 (outputOctaves.getCurrent()));
    outputDelay.process (gains, context.numSamples);

    // Only the host's bypass crossfades, to the delayed input. "Enable" leaves both gains and the clipper on.
    updateEnableGains (! isBypassed());
    dynamics.isMetering = ! isBypassed();
    renderWithEnable (context, [&] (RenderContext& c)
    {
        // The delayed buffer is what gets changed, while the earlier key tells by how much.
        dynamics.process (c.buffer, key.buffer);

        // Each channel is multiplied by the same gains, so the stereo balance stays as it is.
        for (int channel = 0; channel < c.numChannels; ++channel)
            juce::FloatVectorOperations::multiply (c.buffer.getWritePointer (channel), gains, c.numSamples);
    });

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::LimiterAudioProcessor();
}
