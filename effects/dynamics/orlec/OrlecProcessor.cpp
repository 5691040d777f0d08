/*
 * Runs a downward expander that listens to the input as it arrives, while the audio waits in a
 * delay of fixed length. Each block takes the key, delays the buffer and puts the gain on the
 * delayed sound. The host is told the whole delay, so the lookahead only changes how early a gain
 * comes.
 */
#include "OrlecProcessor.h"

#include "PresetData.h"
#include "effects/dynamics/common/RatioText.h"

namespace corvane
{

GateExpanderAudioProcessor::GateExpanderAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    // In the order of the Parameter enum, whose values getValue is called with.
    declareParameter ("enable",    "Enable",    "",   { 0.0f, 1.0f, 1.0f },                       1.0f);
    declareParameter ("threshold", "Threshold", "dB", { -60.0f, 0.0f, 0.01f },                    -18.0f, inDecibels());
    // The default of 10 makes a steep slope: 1 - 100^0.9 = -62, so that 1 dB below the threshold
    // takes 62 dB off.
    declareParameter ("ratio",     "Ratio",     "",   { 1.0f, 100.0f, 0.0f, 0.2f },               10.0f,  { getRatioToTextFunction(), getTextToRatioFunction() });
    declareParameter ("attack",    "Attack",    "ms", { 0.1f, 100.0f, 0.001f },                   1.0f);
    declareParameter ("hold",      "Hold",      "ms", { 0.0f, 1000.0f, 0.1f },                    2.0f);
    declareParameter ("release",   "Release",   "ms", { 1.0f, 1000.0f, 0.1f },                    100.0f);
    declareParameter ("knee",      "Soft Knee", "dB", { 0.0f, 30.0f, 0.01f },                     0.0f,   inDecibels());
    declareParameter ("lookahead", "Lookahead", "ms", { 0.0f, LookaheadDelay::longestMs, 0.01f }, 0.0f);

    dynamics.setMode (DynamicsProcessor::Mode::expander);
    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

void GateExpanderAudioProcessor::takeParameterSnapshot() noexcept
{
    DynamicsProcessor::Parameters record;
    record.enabled = getValue (enable) > 0.0f;
    record.thresholdDb = getValue (threshold);
    record.ratio = getValue (ratio);
    record.attackMs = getValue (attack);
    record.holdMs = getValue (hold);
    record.releaseMs = getValue (release);
    record.kneeDb = getValue (knee);
    // With the clip blend left at 0 dB, this clips hard at -1 and 1.
    record.softClip = true;
    dynamics.setParameters (record);
    dynamics.setLookahead (delay.getSamplesFor (getValue (lookahead)));
}

void GateExpanderAudioProcessor::prepare (double sampleRate, int)
{
    // The order counts: getSamplesFor limits the lookahead to the delay's latency, which is 0
    // until now, and the dynamics start at the lookahead and settings that the snapshot has passed
    // on.
    delay.prepare (sampleRate);
    takeParameterSnapshot();
    dynamics.prepare (sampleRate, delay.getLatencySamples());
    setLatencySamples (delay.getLatencySamples());
    resetEnableGains (sampleRate);
}

void GateExpanderAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();

    // Taken before the delay, or the gain would have nothing to look ahead at.
    const ScratchBuffer key (context.buffer);
    delay.process (context.buffer);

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
