#include "ZindleProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

constexpr const char* parameterIDs[] = { "enable", "drive", "resolution", "downsample", "clip", "clipMode", "wetdb", "drydb" };
constexpr float silentMixDb = -50.0f;

} // namespace

BitCrusherAudioProcessor::BitCrusherAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toDb = getDecibelsToTextFunction (-100.0f), toMixDb = getDecibelsToTextFunction (silentMixDb);
    const auto fromDb = getTextToDecibelsFunction (-100.0f), fromMixDb = getTextToDecibelsFunction (silentMixDb);

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Drive", "dB", { 0.0f, 50.0f, 0.01f }, toDb, fromDb, 3.0f);
    declareParameter ("Resolution", "bit", { 1.0f, 24.0f, 1.0f }, {}, {}, 8.0f);
    declareParameter ("Downsampling", "x", { 1.0f, 40.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Clip Level", "dB", { -10.0f, 0.0f, 0.01f }, toDb, fromDb, 0.0f);
    declareParameter ("Clip Mode", "", { 0.0f, 2.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Wet", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, 0.0f);
    declareParameter ("Dry", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, silentMixDb);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String BitCrusherAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

BitCrusher::Settings BitCrusherAudioProcessor::getSettings() const noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    return { dbToGain (value (drive)), value (resolution), value (downsample), dbToGain (value (clip)),
             (BitCrusher::ClipMode) juce::roundToInt (value (clipMode)),
             dbToGain (value (wetDb), silentMixDb), dbToGain (value (dryDb), silentMixDb) };
}

void BitCrusherAudioProcessor::prepare (double sampleRate, int)
{
    crusher.set (getSettings());
    crusher.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void BitCrusherAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    crusher.set (getSettings());
    updateEnableGains (isEnabled());

    renderWithEnable (context, [this] (RenderContext& c)
    {
        crusher.process (c.buffer.getWritePointer (0), c.numChannels > 1 ? c.buffer.getWritePointer (1) : nullptr, c.numSamples);
    });

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::BitCrusherAudioProcessor();
}
