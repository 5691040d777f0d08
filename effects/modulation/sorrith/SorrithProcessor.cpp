#include "SorrithProcessor.h"

#include "PresetData.h"
#include "effects/modulation/common/SweepOscillator.h"

namespace corvane
{

namespace
{

constexpr const char* parameterIDs[] = { "enable", "shape", "cuttoff", "resonance", "wave", "sync", "rate", "freq", "depth",
                                         "syncPhase", "steroPhase", "pulseWidth", "wet", "dry" };
constexpr float silentMixDb = -50.0f;
constexpr double lowestHz = 20.0, highestHz = 20000.0;

/** Cutoff in percent: equal steps are equal musical intervals. */
juce::String cutoffToText (float percent)
{
    const auto hz = lowestHz * std::pow (highestHz / lowestHz, juce::jlimit (0.0, 1.0, percent / 100.0));
    return juce::String (hz, 1) + " Hz";
}

float textToCutoff (const juce::String& text)
{
    const auto hz = juce::jlimit (lowestHz, highestHz, text.getDoubleValue());
    return (float) (100.0 * std::log (hz / lowestHz) / std::log (highestHz / lowestHz));
}

/** Half of the range is spent on the gentle resonances. */
float resonanceToQ (float percent) noexcept
{
    constexpr float lowestQ = 0.025f, highestQ = 40.0f;
    return lowestQ + (highestQ - lowestQ) * std::pow (percent / 100.0f, 5.0f);
}

} // namespace

AutoFilterAudioProcessor::AutoFilterAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toMixDb = getDecibelsToTextFunction (silentMixDb);
    const auto fromMixDb = getTextToDecibelsFunction (silentMixDb);
    constexpr auto lastDivision = (float) tempoDivisions.size() - 1.0f;

    const auto degrees = juce::String (juce::CharPointer_UTF8 ("\xc2\xb0"));

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Shape", "", { 0.0f, 2.0f, 1.0f }, {}, {}, 0.0f);
    declareParameter ("Cutoff", "%", { 0.0f, 100.0f }, cutoffToText, textToCutoff, 50.0f);
    declareParameter ("Resonance", "%", { 0.0f, 100.0f, 0.01f }, {}, {}, 50.0f);
    declareParameter ("Waveform", "", { 0.0f, 5.0f, 1.0f }, {}, {}, 0.0f);
    declareParameter ("Sync", "", { 0.0f, 1.0f, 1.0f }, getOnOffToTextFunction(), getTextToOnOffFunction(), 1.0f);
    declareParameter ("Rate", "", { 0.0f, lastDivision, 1.0f }, getNoteToTextFunction(), getTextToNoteFunction(), 15.0f);
    declareParameter ("Frequency", "Hz", { 0.001f, 10000.0f, 0.001f, 0.13f }, {}, {}, 0.951f);
    declareParameter ("Cutoff Mod", "%", { 0.0f, 100.0f, 0.01f }, {}, {}, 50.0f);
    declareParameter ("Sync Phase", degrees, { -180.0f, 180.0f, 0.01f }, {}, {}, 0.0f);
    declareParameter ("Stereo Phase", degrees, { -180.0f, 180.0f, 0.01f }, {}, {}, 0.0f);
    declareParameter ("Pulse Width", "%", { 0.0f, 100.0f }, {}, {}, 50.0f);
    declareParameter ("Wet", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, -10.0f);
    declareParameter ("Dry", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, -40.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String AutoFilterAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

void AutoFilterAudioProcessor::takeParameterSnapshot() noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    auto sweep = getSweepParameters (value (sync), value (division), value (frequency),
                                     (SyncedLFO::Shape) juce::roundToInt (value (wave)));
    sweep.pulseWidth = value (pulseWidth) / 100.0f;

    // Sync Phase turns through two cycles, so that both ends sound like the middle.
    const auto phase = value (syncPhase) / 180.0f, halfSpread = value (stereoPhase) / 720.0f;
    sweep.phaseOffset = phase - halfSpread;
    oscillators[0].setParameters (sweep);
    sweep.phaseOffset = phase + halfSpread;
    oscillators[1].setParameters (sweep);

    filter.set ({ (AutoFilter::Shape) juce::roundToInt (value (shape)), value (cutoff) / 100.0f, value (depth) / 100.0f,
                  resonanceToQ (value (resonance)), dbToGain (value (wet), silentMixDb), dbToGain (value (dry), silentMixDb) });
}

void AutoFilterAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();

    for (auto& oscillator : oscillators)
        oscillator.prepare (sampleRate);

    filter.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void AutoFilterAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });
    measureOutputLevels (context);
}

void AutoFilterAudioProcessor::render (RenderContext& context) noexcept
{
    const ScratchBuffer sweeps (2, context.numSamples);
    const auto position = getHostPosition (getPlayHead());

    for (int channel = 0; channel < 2; ++channel)
        oscillators[(size_t) channel].renderBlock (position, sweeps.buffer.getWritePointer (channel), context.numSamples);

    filter.process (context.buffer.getArrayOfWritePointers(), sweeps.buffer.getArrayOfReadPointers(), context.numSamples);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::AutoFilterAudioProcessor();
}
