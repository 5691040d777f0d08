/*
 * Declares the crossover's parameters and splits the stereo input into three bands. In render()
 * the input is copied to every pair of outputs, each band then filters its own pair in place, and
 * the output gain goes over all of them. processBlock() wraps this in the enable handling and
 * measures levels before and after. applyParameters() brings the parameters to the bands, once in
 * prepare() and again for each block that is rendered.
 */
#include "VarnetProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

// One for each band, as the constructor reads them by band number.
constexpr float defaultFrequencies[] = { 200.0f, 1000.0f, 5000.0f };
constexpr int bandPassShape = 3;
constexpr double gainRampSeconds = 0.01;

/** An odd order runs as the next even one. */
juce::String orderToText (float order)          { return juce::String (12 * ((juce::roundToInt (order) + 1) / 2)) + " dB/Oct"; }
// A typed 36 gives the order 6, and 40 is rounded to the same; an order of 3 shows as 24, which
// reads back as 4.
float textToOrder (const juce::String& text)    { return 2.0f * (float) std::round (getTypedNumber (text) / 12.0); }

} // namespace

CrossoverAudioProcessor::CrossoverAudioProcessor()
    : CorvaneAudioProcessor (getBuiltPluginInfo(), BusesProperties()
                                                       .withInput ("Input", juce::AudioChannelSet::stereo())
                                                       .withOutput ("Band 1", juce::AudioChannelSet::stereo())
                                                       .withOutput ("Band 2", juce::AudioChannelSet::stereo())
                                                       .withOutput ("Band 3", juce::AudioChannelSet::stereo()))
{
    // The declarations must keep the order of the enums, since getValue() goes by number: the last
    // band's Slope is 2 * 6 + 5 = 17, and Enable follows at 18.
    for (int band = 0; band < numBands; ++band)
    {
        const auto id = "band" + juce::String (band + 1), name = "Band " + juce::String (band + 1) + " ";

        declareParameter (id + "State",     name + "State",     "",       { 0.0f, 2.0f, 1.0f },              BandParameters::on);
        declareParameter (id + "Frequency", name + "Frequency", "Hz",     { 10.0f, 30000.0f, 0.001f, 0.2f }, defaultFrequencies[band]);
        declareParameter (id + "Gain",      name + "Gain",      "dB",     { -30.0f, 30.0f, 0.001f },         0.0f,                     inDecibels());
        declareParameter (id + "Q",         name + "Q",         "",       { 0.025f, 40.0f, 0.001f, 0.2f },   1.0f);
        declareParameter (id + "Shape",     name + "Shape",     "",       { 0.0f, 7.0f, 1.0f },              bandPassShape);
        declareParameter (id + "Slope",     name + "Slope",     "dB/Oct", { 2.0f, 10.0f, 1.0f },             3.0f,                     { orderToText, textToOrder });
    }

    declareParameter ("enable",       "Enable",        "",   { 0.0f, 1.0f, 1.0f },     1.0f);
    declareParameter ("outputGain",   "Output Gain",   "dB", { -48.0f, 6.0f, 0.001f }, 0.0f, inDecibels());
    declareParameter ("analyserMode", "Analyser Mode", "",   { 0.0f, 4.0f, 1.0f },     3.0f);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

//==============================================================================
BandParameters CrossoverAudioProcessor::getBandParameters (int band) const noexcept
{
    const auto value = [this, band] (BandParameter p) { return getValue (band * numBandParameters + p); };

    return { sampleRate, value (frequency), value (q), value (gain), juce::roundToInt (value (shape)),
             juce::roundToInt (value (slope)), juce::roundToInt (value (state)) };
}

void CrossoverAudioProcessor::applyParameters() noexcept
{
    for (int band = 0; band < numBands; ++band)
        bands[(size_t) band].set (getBandParameters (band));

    outputGainRamp.setTarget (dbToGain (getValue (outputGain)));
}

void CrossoverAudioProcessor::prepare (double newSampleRate, int)
{
    // Stored first, as applyParameters() copies it into the bands' settings.
    sampleRate = newSampleRate;
    for (auto& band : bands)
        band.prepare (sampleRate);

    // Follows the bands' prepare(), so that they jump to these settings instead of gliding.
    applyParameters();
    outputGainRamp.reset (sampleRate, gainRampSeconds);
    preAnalyser.prepare (sampleRate);
    postAnalyser.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void CrossoverAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    updateEnableGains (isEnabled());
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });

    // Channel 3, for example, is the right one of band 1. The limit keeps to the channels that
    // there are when the buffer has fewer than six.
    for (int channel = 0; channel < std::min (context.numChannels, 2 * numBands); ++channel)
        bandLevels[(size_t) channel / 2][(size_t) channel % 2].addLevel (gainToDb (context.buffer.getMagnitude (channel, 0, context.numSamples)));
}

void CrossoverAudioProcessor::render (RenderContext& context) noexcept
{
    auto& buffer = context.buffer;
    const auto numSamples = context.numSamples;

    // Without all six outputs the buffer stays as it came.
    if (context.numChannels < 2 * numBands)
        return;

    applyParameters();
    // Comes before the bands run, since the first one overwrites channels 0 and 1.
    preAnalyser.push (buffer.getReadPointer (0), buffer.getReadPointer (1), numSamples);

    // Channels 2 and 4 take the left input, 3 and 5 the right, all before a filter has touched it.
    for (int channel = 2; channel < 2 * numBands; ++channel)
        buffer.copyFrom (channel, 0, buffer, channel % 2, 0, numSamples);

    for (int band = 0; band < numBands; ++band)
        bands[(size_t) band].process (buffer.getWritePointer (2 * band), buffer.getWritePointer (2 * band + 1), numSamples);

    // Loaded once, so that the check and the channels use the same number even if the window
    // changes it meanwhile.
    if (const auto shown = postAnalyserBand.load(); juce::isPositiveAndBelow (shown, numBands))
        postAnalyser.push (buffer.getReadPointer (2 * shown), buffer.getReadPointer (2 * shown + 1), numSamples);

    // Comes after the analyser, whose spectrum thus leaves out the output gain; the band meters in
    // processBlock() include it.
    applySmoothedGain (outputGainRamp, buffer);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::CrossoverAudioProcessor();
}
