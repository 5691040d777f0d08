/*
 * Connects the crusher to the plugin's parameters. getSettings gathers them into one Settings
 * value, which prepare and processBlock pass to the crusher and the graph uses for its picture. In
 * each block the settings are stored first; the crusher itself notices a difference while
 * processing and fades to the new sound.
 */
#include "ZindleProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

// Lower end of the Wet and Dry ranges and the floor given to the decibel conversions. It is also
// the default of Dry.
constexpr float silentMixDb = -50.0f;

} // namespace

// The order of the declarations is that of the Parameter enumerators; the two have to change
// together.
BitCrusherAudioProcessor::BitCrusherAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    declareParameter ("enable",     "Enable",       "",    { 0.0f, 1.0f, 1.0f },    1.0f);
    declareParameter ("drive",      "Drive",        "dB",  { 0.0f, 50.0f, 0.01f },  3.0f,        inDecibels());
    // The crusher turns bits into 2^(bits - 1) steps between zero and full scale, so the default
    // of 8 gives 128.
    declareParameter ("resolution", "Resolution",   "bit", { 1.0f, 24.0f, 1.0f },   8.0f);
    declareParameter ("downsample", "Downsampling", "x",   { 1.0f, 40.0f, 1.0f },   1.0f);
    declareParameter ("clip",       "Clip Level",   "dB",  { -10.0f, 0.0f, 0.01f }, 0.0f,        inDecibels());
    declareParameter ("clipMode",   "Clip Mode",    "",    { 0.0f, 2.0f, 1.0f },    1.0f);
    declareParameter ("wetdb",      "Wet",          "dB",  { silentMixDb, 18.0f },  0.0f,        inDecibels (silentMixDb));
    declareParameter ("drydb",      "Dry",          "dB",  { silentMixDb, 18.0f },  silentMixDb, inDecibels (silentMixDb));

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

BitCrusher::Settings BitCrusherAudioProcessor::getSettings() const noexcept
{
    // Follows the order of the fields in Settings. Most of them are floats, so the compiler would
    // not notice two that were swapped. Resolution and downsampling go in as they are, because the
    // crusher rounds them itself.
    return { dbToGain (getValue (drive)), getValue (resolution), getValue (downsample), dbToGain (getValue (clip)),
             (BitCrusher::ClipMode) juce::roundToInt (getValue (clipMode)),
             dbToGain (getValue (wetDb), silentMixDb), dbToGain (getValue (dryDb), silentMixDb) };
}

void BitCrusherAudioProcessor::prepare (double sampleRate, int)
{
    // Must precede crusher.prepare, which starts directly with the settings that were last set.
    // Otherwise playback would begin with the earlier ones and fade.
    crusher.set (getSettings());
    crusher.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void BitCrusherAudioProcessor::processBlock (RenderContext& context)
{
    // Read before the crusher overwrites the buffer in place.
    measureInputLevels (context);
    // Cheap enough for each block, as it merely stores the values. A change that arrives during a
    // fade waits until that fade has ended.
    crusher.set (getSettings());
    updateEnableGains (isEnabled());

    renderWithEnable (context, [this] (RenderContext& c)
    {
        // Null tells the crusher that there is no second channel.
        crusher.process (c.buffer.getWritePointer (0), c.numChannels > 1 ? c.buffer.getWritePointer (1) : nullptr, c.numSamples);
    });

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::BitCrusherAudioProcessor();
}
