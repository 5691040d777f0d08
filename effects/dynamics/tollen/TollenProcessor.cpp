/*
 * Turns the input down by the level of a side-chain, or by its own level when the side-chain is
 * off or has no channels. Each block is metered, then the parameters are read, and render chooses
 * the key and runs the dynamics on the main bus. No lookahead is involved, so gains fall on the
 * very samples that they were found from.
 */
#include "TollenProcessor.h"

#include "PresetData.h"
#include "effects/dynamics/common/RatioText.h"

namespace corvane
{

namespace
{

const auto stereo = juce::AudioChannelSet::stereo();

} // namespace

DuckerAudioProcessor::DuckerAudioProcessor()
    : CorvaneAudioProcessor (getBuiltPluginInfo(), BusesProperties().withInput ("Input", stereo)
                                                                    .withOutput ("Output", stereo)
                                                                    .withInput ("Sidechain", juce::AudioChannelSet::mono()))
{
    declareParameter ("enable",    "Enable",    "",   { 0.0f, 1.0f, 1.0f },        1.0f);
    declareParameter ("sidechain", "Sidechain", "",   { 0.0f, 1.0f, 1.0f },        1.0f,   onOrOff());
    declareParameter ("threshold", "Threshold", "dB", { -60.0f, 0.0f, 0.001f },    -30.0f, inDecibels());
    declareParameter ("ratio",     "Ratio",     "",   { 1.0f, 30.0f, 0.0f, 0.2f }, 2.0f,   { getRatioToTextFunction(), getTextToRatioFunction() });
    declareParameter ("attack",    "Attack",    "ms", { 0.1f, 100.0f, 0.001f },    50.0f);
    declareParameter ("release",   "Release",   "ms", { 1.0f, 1000.0f, 0.1f },     500.0f);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

bool DuckerAudioProcessor::isBusesLayoutSupported (const BusesLayout& layout) const
{
    // Hosts find the side-chain behind two channels of input, so that these have to stay two.
    return layout.getMainInputChannelSet() == stereo && layout.getMainOutputChannelSet() == stereo;
}

void DuckerAudioProcessor::takeParameterSnapshot() noexcept
{
    // What isn't set here keeps its default: RMS detection, the louder channel of a stereo key, a
    // hard knee, no makeup and no clipper.
    DynamicsProcessor::Parameters record;
    record.thresholdDb = getValue (threshold);
    record.ratio = getValue (ratio);
    record.attackMs = getValue (attack);
    // Cut to whole samples: 9.6 at 48 kHz make 9.
    record.holdMs = 0.2f;
    record.releaseMs = getValue (release);
    dynamics.setParameters (record);

    sidechainOn = getValue (sidechain) > 0.0f;
}

void DuckerAudioProcessor::prepare (double sampleRate, int)
{
    // Before the dynamics are prepared, so that they start at these settings instead of ramping to
    // them.
    takeParameterSnapshot();
    dynamics.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void DuckerAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);

    // Metered even while the side-chain is switched off, as long as it has channels.
    if (const auto key = getSidechain (context); key.getNumChannels() > 0)
        sidechainLevel.addLevel (gainToDb (key.getMagnitude (0, context.numSamples)));

    takeParameterSnapshot();
    // Enable works through these gains here, and the record's own switch stays on.
    updateEnableGains (isEnabled());
    dynamics.isMetering = isEnabled();
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });
    measureOutputLevels (context);
}

void DuckerAudioProcessor::render (RenderContext& context) noexcept
{
    auto main = getBusBuffer (context.buffer, true, 0);
    const auto key = getSidechain (context);

    // With the main bus as its own key, this is an ordinary compressor.
    dynamics.process (main, sidechainOn && key.getNumChannels() > 0 ? key : main);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::DuckerAudioProcessor();
}
