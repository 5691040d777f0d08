#include "TollenProcessor.h"

#include "PresetData.h"
#include "effects/dynamics/common/RatioText.h"

namespace corvane
{

namespace
{

constexpr const char* parameterIDs[] = { "enable", "sidechain", "threshold", "ratio", "attack", "release" };

const auto stereo = juce::AudioChannelSet::stereo();

} // namespace

DuckerAudioProcessor::DuckerAudioProcessor()
    : CorvaneAudioProcessor (getBuiltPluginInfo(), BusesProperties().withInput ("Input", stereo)
                                                                    .withOutput ("Output", stereo)
                                                                    .withInput ("Sidechain", juce::AudioChannelSet::mono()))
{
    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Sidechain", "", { 0.0f, 1.0f, 1.0f }, getOnOffToTextFunction(), getTextToOnOffFunction(), 1.0f);
    declareParameter ("Threshold", "dB", { -60.0f, 0.0f, 0.001f }, getDecibelsToTextFunction (-100.0f), getTextToDecibelsFunction (-100.0f), -30.0f);
    declareParameter ("Ratio", "", { 1.0f, 30.0f, 0.0f, 0.2f }, getRatioToTextFunction(), getTextToRatioFunction(), 2.0f);
    declareParameter ("Attack", "ms", { 0.1f, 100.0f, 0.001f }, {}, {}, 50.0f);
    declareParameter ("Release", "ms", { 1.0f, 1000.0f, 0.1f }, {}, {}, 500.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String DuckerAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

bool DuckerAudioProcessor::isBusesLayoutSupported (const BusesLayout& layout) const
{
    // Hosts find the side-chain behind two channels of input, so that these have to stay two.
    return layout.getMainInputChannelSet() == stereo && layout.getMainOutputChannelSet() == stereo;
}

void DuckerAudioProcessor::takeParameterSnapshot() noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    DynamicsProcessor::Parameters record;
    record.thresholdDb = value (threshold);
    record.ratio = value (ratio);
    record.attackMs = value (attack);
    record.holdMs = 0.2f;
    record.releaseMs = value (release);
    dynamics.setParameters (record);

    sidechainOn = value (sidechain) > 0.0f;
}

void DuckerAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();
    dynamics.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void DuckerAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);

    if (const auto key = getSidechain (context); key.getNumChannels() > 0)
        sidechainLevel.addLevel (gainToDb (key.getMagnitude (0, context.numSamples)));

    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    dynamics.isMetering = isEnabled();
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });
    measureOutputLevels (context);
}

void DuckerAudioProcessor::render (RenderContext& context) noexcept
{
    auto main = getBusBuffer (context.buffer, true, 0);
    const auto key = getSidechain (context);

    dynamics.process (main, sidechainOn && key.getNumChannels() > 0 ? key : main);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::DuckerAudioProcessor();
}
