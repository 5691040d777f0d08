/*
 * Connects the flanger to the host: declares its parameters, turns their values into seconds,
 * fractions and gains, and runs the audio. Each block takes a snapshot of the settings before it
 * renders, and the snapshot goes to whichever sound the fade hands out.
 */
#include "DrovanProcessor.h"

#include "PresetData.h"
#include "effects/modulation/common/LoopTail.h"
#include "effects/modulation/common/SweepOscillator.h"

namespace corvane
{

namespace
{

// Bottom of the wet and dry ranges, and also given to their text and gain conversions, so that all
// three agree on it.
constexpr float silentMixDb = -50.0f;

} // namespace

FlangerAudioProcessor::FlangerAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    constexpr auto lastDivision = (float) tempoDivisions.size() - 1.0f;

    // The order must match the Parameter enum, whose values serve as indices.
    declareParameter ("enable",   "Enable",          "",   { 0.0f, 1.0f, 1.0f },         1.0f);
    declareParameter ("gain",     "Gain",            "dB", { -20.0f, 20.0f, 0.5f },      0.0f,   inDecibels());
    declareParameter ("delay",    "Delay",           "ms", { 0.0f, 10.0f, 0.1f },        5.0f);
    declareParameter ("depth",    "Depth",           "%",  { 0.0f, 100.0f, 0.5f },       100.0f);
    declareParameter ("sync",     "Sync",            "",   { 0.0f, 1.0f, 1.0f },         0.0f,   onOrOff());
    declareParameter ("beat",     "Rate (Sync On)",  "",   { 0.0f, lastDivision, 1.0f }, 25.0f,  { getNoteToTextFunction(), getTextToNoteFunction() });
    declareParameter ("rate",     "Rate (Sync Off)", "Hz", { 0.0f, 20.0f, 0.05f },       3.0f);
    declareParameter ("mix",      "----",            "",   { 0.0f, 100.0f, 0.5f },       50.0f);     // kept for the songs that store it
    declareParameter ("feedback", "Feedback",        "%",  { 0.0f, 100.0f, 0.5f },       67.0f);
    declareParameter ("wetdb",    "Wet",             "dB", { silentMixDb, 18.0f },       -10.0f, inDecibels (silentMixDb));
    declareParameter ("drydb",    "Dry",             "dB", { silentMixDb, 18.0f },       -10.0f, inDecibels (silentMixDb));

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

// A delay of 5 ms at full depth reaches 10 ms, and with 67 % feedback rings for about 0.27 s, so
// the 3 s hold. At 100 % feedback the tail is infinite.
double FlangerAudioProcessor::getTailLengthSeconds() const
{
    constexpr auto shortest = 3.0;
    const auto longestDelay = getValue (delay) / 1000.0 * (1.0 + getValue (depth) / 100.0);
    return std::max (shortest, getLoopTailSeconds (longestDelay, getValue (feedback) / 100.0));
}

void FlangerAudioProcessor::takeParameterSnapshot() noexcept
{
    auto* sound = sounds.getSoundToSet (getNumValueChanges());

    // The sound keeps its settings for now. The next block asks again, so the change arrives late
    // but isn't lost.
    if (sound == nullptr)
        return;

    sound->oscillator.setParameters (getSweepParameters (getValue (sync), getValue (division), getValue (rate), SyncedLFO::sine));

    // The values follow the order of Flanger::Settings, with milliseconds and percentages scaled
    // to seconds and fractions.
    sound->device.set ({ getValue (gain), getValue (delay) / 1000.0f, getValue (depth) / 100.0f, getValue (feedback) / 100.0f,
                         dbToGain (getValue (wet), silentMixDb), dbToGain (getValue (dry), silentMixDb) });
}

void FlangerAudioProcessor::prepare (double sampleRate, int)
{
    // Settings go in before the sounds are prepared, so that these start at them instead of
    // gliding there.
    takeParameterSnapshot();
    sounds.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void FlangerAudioProcessor::processBlock (RenderContext& context)
{
    // Comes first because the sound is processed in place.
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    renderWithEnable (context, [this] (RenderContext& c) { sounds.process (c.buffer, getHostPosition (getPlayHead())); });
    measureOutputLevels (context);
}

} // namespace corvane

// JUCE calls this for a new instance of the plugin and takes ownership of it.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::FlangerAudioProcessor();
}
