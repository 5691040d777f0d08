#include "TessalyProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

constexpr const char* bandWords[] = { "State", "Frequency", "Gain", "Q", "Shape" };
constexpr const char* globalIDs[] = { "enable", "outputGain", "soloBand", "soloGain", "analyserMode" };

juce::String getParameterID (int index)
{
    if (index >= EqualiserAudioProcessor::enable)
        return globalIDs[index - EqualiserAudioProcessor::enable];

    const auto numWords = (int) EqualiserAudioProcessor::numBandParameters;
    return "band" + juce::String (index / numWords + 1) + bandWords[index % numWords];
}

} // namespace

EqualiserAudioProcessor::EqualiserAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toDb = getDecibelsToTextFunction (-100.0f);
    const auto fromDb = getTextToDecibelsFunction (-100.0f);

    for (int band = 0; band < Equaliser::numBands; ++band)
    {
        const auto name = [band] (BandParameter p) { return "Band " + juce::String (band + 1) + " " + bandWords[p]; };

        declareParameter (name (state), "", { 0.0f, 2.0f, 1.0f }, {}, {}, BandParameters::removed);
        declareParameter (name (frequency), "Hz", { 10.0f, 30000.0f, 0.001f, 0.2f }, {}, {}, 440.0f);
        declareParameter (name (gain), "dB", { -30.0f, 30.0f, 0.001f }, toDb, fromDb, 0.0f);
        declareParameter (name (q), "", { 0.025f, 40.0f, 0.001f, 0.2f }, {}, {}, 1.0f);
        declareParameter (name (shape), "", { 0.0f, 7.0f, 1.0f }, {}, {}, BiquadFilter::peakNotch);
    }

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Output Gain", "dB", { -48.0f, 6.0f, 0.001f }, toDb, fromDb, 0.0f);
    declareParameter ("Solo Band", "", { -1.0f, 8.0f, 1.0f }, {}, {}, -1.0f);
    declareParameter ("Solo Gain", "dB", { -48.0f, 12.0f, 0.001f }, toDb, fromDb, 0.0f);
    declareParameter ("Analyser Mode", "", { 0.0f, 4.0f, 1.0f }, {}, {}, 3.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String EqualiserAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? corvane::getParameterID (index) : juce::String();
}

BandParameters EqualiserAudioProcessor::getBandParameters (int band) const noexcept
{
    const auto value = [this, band] (BandParameter p) { return getValue (band * numBandParameters + p); };

    return { sampleRate, value (frequency), value (q), value (gain), juce::roundToInt (value (shape)), 1, juce::roundToInt (value (state)) };
}

juce::Range<float> EqualiserAudioProcessor::getSoloRange() const noexcept
{
    const auto band = getSoloBand();

    if (! juce::isPositiveAndBelow (band, Equaliser::numBands))
        return {};

    const auto range = BandRange::of (getBandParameters (band));
    return { (float) range.lower, (float) range.upper };
}

//==============================================================================
Equaliser::Settings EqualiserAudioProcessor::readSettings() const noexcept
{
    Equaliser::Settings result;

    for (int band = 0; band < Equaliser::numBands; ++band)
        result.bands[(size_t) band] = getBandParameters (band);

    result.soloBand = getSoloBand();
    result.soloGain = dbToGain (getValue (soloGain));
    result.outputGain = dbToGain (getValue (outputGain));
    return result;
}

void EqualiserAudioProcessor::prepare (double newSampleRate, int)
{
    sampleRate = newSampleRate;
    equaliser.prepare (sampleRate, readSettings());
    preAnalyser.prepare (sampleRate);
    postAnalyser.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void EqualiserAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    updateEnableGains (isEnabled());
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });
    measureOutputLevels (context);
}

void EqualiserAudioProcessor::render (RenderContext& context) noexcept
{
    auto* left = context.buffer.getWritePointer (0);
    auto* right = context.buffer.getWritePointer (context.numChannels > 1 ? 1 : 0);

    equaliser.set (readSettings());
    preAnalyser.push (left, right, context.numSamples);
    equaliser.process (left, right != left ? right : nullptr, context.numSamples);
    postAnalyser.push (left, right, context.numSamples);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::EqualiserAudioProcessor();
}
