#include "PavonneProcessor.h"

#include "PresetData.h"
#include "effects/modulation/common/SweepOscillator.h"

namespace corvane
{

namespace
{

constexpr const char* parameterIDs[] = { "enable", "stages", "floor", "ceiling", "sync", "beat", "rate", "feedback", "wet", "dry" };
constexpr float silentMixDb = -50.0f;

} // namespace

PhaserAudioProcessor::PhaserAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    const auto toMixDb = getDecibelsToTextFunction (silentMixDb);
    const auto fromMixDb = getTextToDecibelsFunction (silentMixDb);
    constexpr auto lastDivision = (float) tempoDivisions.size() - 1.0f;

    declareParameter ("Enable", "", { 0.0f, 1.0f, 1.0f }, {}, {}, 1.0f);
    declareParameter ("Stages", "", { 4.0f, (float) Phaser::maxStages, 1.0f }, {}, {}, 6.0f);
    declareParameter ("Floor", "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, {}, {}, 20.0f);
    declareParameter ("Ceiling", "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, {}, {}, 20000.0f);
    declareParameter ("Sync", "", { 0.0f, 1.0f, 1.0f }, getOnOffToTextFunction(), getTextToOnOffFunction(), 0.0f);
    declareParameter ("Rate (Sync On)", "", { 0.0f, lastDivision, 1.0f }, getNoteToTextFunction(), getTextToNoteFunction(), 25.0f);
    declareParameter ("Rate (Sync Off)", "Hz", { 0.0f, 20.0f, 0.01f }, {}, {}, 0.24f);
    declareParameter ("Feedback", "%", { 0.0f, 100.0f, 0.5f }, {}, {}, 50.0f);
    declareParameter ("Wet", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, -10.0f);
    declareParameter ("Dry", "dB", { silentMixDb, 18.0f }, toMixDb, fromMixDb, -10.0f);

    for (int i = 0; i < numParameters; ++i)
        values[(size_t) i] = getRawValue (i);

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

juce::String PhaserAudioProcessor::getParameterIDForIndex (int index) const
{
    return juce::isPositiveAndBelow (index, (int) numParameters) ? parameterIDs[index] : "";
}

void PhaserAudioProcessor::takeParameterSnapshot() noexcept
{
    const auto value = [this] (Parameter p) { return values[p]->load (std::memory_order_relaxed); };

    oscillator.setParameters (getSweepParameters (value (sync), value (division), value (rate), SyncedLFO::triangle));

    phaser.set ({ juce::roundToInt (value (stages)), value (floor), value (ceiling), value (feedback) / 100.0f,
                  dbToGain (value (wet), silentMixDb), dbToGain (value (dry), silentMixDb) });
}

void PhaserAudioProcessor::prepare (double sampleRate, int)
{
    takeParameterSnapshot();
    oscillator.prepare (sampleRate);
    phaser.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void PhaserAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    renderWithEnable (context, [this] (RenderContext& c) { render (c); });
    measureOutputLevels (context);
}

void PhaserAudioProcessor::render (RenderContext& context) noexcept
{
    const ScratchBuffer sweep (1, context.numSamples);
    auto* sweepValues = sweep.buffer.getWritePointer (0);

    // The sweep keeps its own time: its divisions last as long as at 120 beats a minute, whatever the song's tempo.
    oscillator.renderBlock ({}, sweepValues, context.numSamples);
    phaser.process (context.buffer.getArrayOfWritePointers(), sweepValues, context.numSamples);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::PhaserAudioProcessor();
}
