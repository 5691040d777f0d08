/*
 * Declares the phaser's parameters and turns their values into settings for an oscillator and the
 * phaser it drives. Each block takes a fresh snapshot of the parameters before it is rendered,
 * between the measurements of the input and output levels. The reported tail is worked out from
 * the same parameters.
 */
#include "PavonneProcessor.h"

#include "PresetData.h"
#include "effects/modulation/common/LoopTail.h"
#include "effects/modulation/common/SweepOscillator.h"

namespace corvane
{

namespace
{

// The bottom of the wet and dry ranges, which their text and their conversion to gain must share.
constexpr float silentMixDb = -50.0f;

} // namespace

PhaserAudioProcessor::PhaserAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    constexpr auto lastDivision = (float) tempoDivisions.size() - 1.0f;

    // The declarations keep the order of the Parameter enum, whose values getValue is given. The
    // ID "beat" is the one that belongs to division.
    declareParameter ("enable",   "Enable",          "",   { 0.0f, 1.0f, 1.0f },                      1.0f);
    declareParameter ("stages",   "Stages",          "",   { 4.0f, (float) Phaser::maxStages, 1.0f }, 6.0f);
    declareParameter ("floor",    "Floor",           "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f },           20.0f);
    declareParameter ("ceiling",  "Ceiling",         "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f },           20000.0f);
    declareParameter ("sync",     "Sync",            "",   { 0.0f, 1.0f, 1.0f },                      0.0f,     onOrOff());
    declareParameter ("beat",     "Rate (Sync On)",  "",   { 0.0f, lastDivision, 1.0f },              25.0f,    { getNoteToTextFunction(), getTextToNoteFunction() });
    declareParameter ("rate",     "Rate (Sync Off)", "Hz", { 0.0f, 20.0f, 0.01f },                    0.24f);
    declareParameter ("feedback", "Feedback",        "%",  { 0.0f, 100.0f, 0.5f },                    50.0f);
    declareParameter ("wet",      "Wet",             "dB", { silentMixDb, 18.0f },                    -10.0f,   inDecibels (silentMixDb));
    declareParameter ("dry",      "Dry",             "dB", { silentMixDb, 18.0f },                    -10.0f,   inDecibels (silentMixDb));

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

double PhaserAudioProcessor::getTailLengthSeconds() const
{
    constexpr auto shortest = 2.0;

    // What lies far below a stage's frequency is held back the longest.
    const auto lowestHz = std::min (getValue (floor), getValue (ceiling));
    // Far below its corner frequency a first-order allpass delays by 1 / (pi * f) seconds. Six
    // stages at 20 Hz make about 0.095 s for one trip round the loop.
    const auto longestRound = getValue (stages) / (juce::MathConstants<double>::pi * lowestHz);
    // The phaser caps its feedback at the same value, so the estimate fits the loop that runs, and
    // a gain of 1, which would never die away, cannot get in.
    return std::max (shortest, getLoopTailSeconds (longestRound, std::min (getValue (feedback) / 100.0f, Phaser::strongestFeedback)));
}

void PhaserAudioProcessor::takeParameterSnapshot() noexcept
{
    auto* sound = sounds.getSoundToSet (getNumValueChanges());

    // Without a sound to set, the settings in use stay as they are.
    if (sound == nullptr)
        return;

    sound->oscillator.setParameters (getSweepParameters (getValue (sync), getValue (division), getValue (rate), SyncedLFO::triangle));

    // The values are matched to Phaser::Settings by position alone, so a new order there has to be
    // repeated here. Feedback goes from per cent to a factor.
    sound->device.set ({ juce::roundToInt (getValue (stages)), getValue (floor), getValue (ceiling), getValue (feedback) / 100.0f,
                         dbToGain (getValue (wet), silentMixDb), dbToGain (getValue (dry), silentMixDb) });
}

void PhaserAudioProcessor::prepare (double sampleRate, int)
{
    // Taken first, so that the settings are there before any sample is processed.
    takeParameterSnapshot();
    sounds.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void PhaserAudioProcessor::processBlock (RenderContext& context)
{
    // The phaser works in place, so the input has to be measured before rendering.
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());

    // The sweep keeps its own time: its divisions last as long as at 120 beats a minute, whatever the song's tempo.
    renderWithEnable (context, [this] (RenderContext& c) { sounds.process (c.buffer, {}); });

    measureOutputLevels (context);
}

} // namespace corvane

// JUCE's plug-in wrapper looks for this function in the global namespace and owns what it returns.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::PhaserAudioProcessor();
}
