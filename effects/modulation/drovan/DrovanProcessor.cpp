#include "DrovanProcessor.h"

#include "PresetData.h"
#include "effects/modulation/common/SweepOscillator.h"

namespace corvane
{

namespace
{

constexpr const char* parameterIDs[] = { "enable", "gain", "delay", "depth", "sync", "beat", "rate", "mix", "feedback", "wetdb", "drydb" };
constexpr float silentMixDb = -50.0f;

} // namespace

FlangerAudioProcessor::FlangerAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toMixDb = getDecibelsToTextFunction (silentMixDb);
    const auto fromMixDb = getTextToDecibelsFunction (silentMixDb);
    constexpr auto lastDivision = (float) tempoDivisions.size() - 1.0f;

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Gain", "dB", { -20.0f, 20.0f, 0.5f }, getDecibelsToTextFunction (-100.0f), getTextToDecibelsFunction (-100.0f), 0.0f);
    declareParameter ("Delay", "ms", { 0.0f, 10.0f, 0.1f }, {}, {}, 5.0f);
    declareParameter ("Depth", "%", { 0.0f, 100.0f, 0.5f }, {}, {}, 100.0f);
    declareParameter ("Sync", "", { 0.0f, 1.0f, 1.0f }, getOnOffToTextFunction(), getTextToOnOffFunction(), 0.0f);
    declareParameter ("Rate (Sync On)", "", { 0.0f, lastDivision, 1.0f }, getNoteToTextFunction(), getTextToNoteFunction(), 25.0f);
    declareParameter ("Rate (Sync Off)", "Hz", { 0.0f, 20.0f, 0.05f }, {}, {}, 3.0f);
    declareParameter ("----", "", { 0.0f, 100.0f, 0.5f }, {}, {}, 50.0f);     // kept for the songs that store it
    declareParameter ("Feedback", "%", { 0.0f, 100.0f, 0.5f }, {}, {}, 67.0f);
    declareParameter ("Wet", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, -10.0f);
    declareParameter ("Dry", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, -10.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String FlangerAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

void FlangerAudioProcessor::takeParameterSnapshot() noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    oscillator.setParameters (getSweepParameters (value (sync), value (division), value (rate), SyncedLFO::sine));

    flanger.set ({ value (gain), value (delay) / 1000.0f, value (depth) / 100.0f, value (feedback) / 100.0f,
                   dbToGain (value (wet), silentMixDb), dbToGain (value (dry), silentMixDb) });
}

void FlangerAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();
    oscillator.prepare (sampleRate);
    flanger.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void FlangerAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });
    measureOutputLevels (context);
}

void FlangerAudioProcessor::render (RenderContext& context) noexcept
{
    const ScratchBuffer sweep (1, context.numSamples);
    auto* sweepValues = sweep.buffer.getWritePointer (0);
    oscillator.renderBlock (getHostPosition (getPlayHead()), sweepValues, context.numSamples);
    flanger.process (context.buffer.getArrayOfWritePointers(), sweepValues, context.numSamples);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::FlangerAudioProcessor();
}
