/*
 * Declares the equaliser's parameters and runs the audio through its bands. processBlock() meters
 * the input, lets renderWithEnable() call render(), and meters the result. In render() the
 * parameters are gathered into one Settings object, the bands work in place between the two
 * analysers, and the output gain comes last. getBandParameters() serves the window as well as the
 * audio, so both go by the same values.
 */
#include "TessalyProcessor.h"

#include "PresetData.h"

namespace corvane
{

static constexpr double gainRampSeconds = 0.01;

EqualiserAudioProcessor::EqualiserAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    // getValue() goes by number, so the declarations must keep the order of the enums: band 1's
    // Frequency is 1 * 5 + 1 = 6, and Enable follows the eight bands at 40.
    for (int band = 0; band < Equaliser::numBands; ++band)
    {
        const auto id = "band" + juce::String (band + 1), name = "Band " + juce::String (band + 1) + " ";

        declareParameter (id + "State",     name + "State",     "",   { 0.0f, 2.0f, 1.0f },              BandParameters::removed);
        declareParameter (id + "Frequency", name + "Frequency", "Hz", { 10.0f, 30000.0f, 0.001f, 0.2f }, 440.0f);
        declareParameter (id + "Gain",      name + "Gain",      "dB", { -30.0f, 30.0f, 0.001f },         0.0f,                    inDecibels());
        declareParameter (id + "Q",         name + "Q",         "",   { 0.025f, 40.0f, 0.001f, 0.2f },   1.0f);
        declareParameter (id + "Shape",     name + "Shape",     "",   { 0.0f, 7.0f, 1.0f },              BiquadFilter::peakNotch);
    }

    declareParameter ("enable",       "Enable",        "",   { 0.0f, 1.0f, 1.0f },      1.0f);
    declareParameter ("outputGain",   "Output Gain",   "dB", { -48.0f, 6.0f, 0.001f },  0.0f,  inDecibels());
    // Counts the bands from 0, so 2 solos "Band 3"; -1 and 8 both mean no solo.
    declareParameter ("soloBand",     "Solo Band",     "",   { -1.0f, 8.0f, 1.0f },     -1.0f);
    declareParameter ("soloGain",     "Solo Gain",     "dB", { -48.0f, 12.0f, 0.001f }, 0.0f,  inDecibels());
    declareParameter ("analyserMode", "Analyser Mode", "",   { 0.0f, 4.0f, 1.0f },      3.0f);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

BandParameters EqualiserAudioProcessor::getBandParameters (int band) const noexcept
{
    const auto value = [this, band] (BandParameter p) { return getValue (band * numBandParameters + p); };

    // There is no slope parameter here, hence the fixed 1.
    return { sampleRate, value (frequency), value (q), value (gain), juce::roundToInt (value (shape)), 1, juce::roundToInt (value (state)) };
}

juce::Range<float> EqualiserAudioProcessor::getSoloRange() const noexcept
{
    const auto band = getSoloBand();

    // Catches -1 and 8, which would otherwise be turned into parameter numbers outside the bands.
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
    return result;
}

void EqualiserAudioProcessor::prepare (double newSampleRate, int)
{
    // Must come first: readSettings() puts this rate into every band.
    sampleRate = newSampleRate;
    equaliser.prepare (sampleRate, readSettings());
    outputGainRamp.setTarget (dbToGain (getValue (outputGain)));
    outputGainRamp.reset (sampleRate, gainRampSeconds);
    preAnalyser.prepare (sampleRate);
    postAnalyser.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void EqualiserAudioProcessor::processBlock (RenderContext& context)
{
    // The input is measured first since rendering overwrites it.
    measureInputLevels (context);
    updateEnableGains (isEnabled());
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });
    measureOutputLevels (context);
}

void EqualiserAudioProcessor::render (RenderContext& context) noexcept
{
    auto* left = context.buffer.getWritePointer (0);
    // In mono both pointers are the same: the analyser's mean is then the channel itself, while
    // null for the right one keeps the filters and the gain from running over it twice.
    auto* right = context.buffer.getWritePointer (context.numChannels > 1 ? 1 : 0);

    equaliser.set (readSettings());
    preAnalyser.push (left, right, context.numSamples);
    equaliser.process (left, right != left ? right : nullptr, context.numSamples);
    postAnalyser.push (left, right, context.numSamples);

    // Comes behind the analyser, so the output gain doesn't shift the spectrum shown there.
    outputGainRamp.setTarget (dbToGain (getValue (outputGain)));
    outputGainRamp.apply (left, right != left ? right : nullptr, context.numSamples);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::EqualiserAudioProcessor();
}
