/*
 * Connects the stereo delay's parameters to its engine. The constructor declares one set of
 * parameters per side, and getLine() and getSettings() read either set by shifting the left side's
 * indices. processBlock() updates the tempo, passes new settings on if an engine is to be set,
 * then renders and measures the result. getLine() serves both the sound and the tail length, so
 * the two work from the same times and feedbacks.
 */
#include "PelloryProcessor.h"

#include "PresetData.h"
#include "effects/delays/common/NoteDelay.h"

namespace corvane
{

namespace
{

// Bottom of both mix ranges, also given to the text conversion and dbToGain(), so that the three
// agree.
constexpr float silentMixDb = -50.0f;

// Fits StereoDelay to the function type SoundChange is constructed with. The unnamed pointer is
// for offsets to the delay time, which this delay doesn't have.
void renderStereoDelay (StereoDelay& delay, float* left, float* right, const float*, int numSamples) noexcept
{
    delay.process (left, right, numSamples);
}

juce::String hzToText (float value)             { return juce::String (juce::roundToInt (value)) + " Hz"; }
float textToHz (const juce::String& text)       { return (float) getTypedNumber (text); }
// Shows the factor as a deviation from the plain note: 1.5 reads "50.00%" and 0.5 reads "-50.00%".
// textToOffset() goes the other way, from 50 to 1.5.
juce::String offsetToText (float value)         { return juce::String ((value - 1.0) * 100.0, 2) + "%"; }
float textToOffset (const juce::String& text)   { return (float) getTypedNumber (text) / 100.0f + 1.0f; }

} // namespace

StereoDelayAudioProcessor::StereoDelayAudioProcessor()
    : CorvaneAudioProcessor (getBuiltPluginInfo()), delays (renderStereoDelay)
{
    const juce::StringArray syncModes { "None", "Tempo" }, sources { "Off", "Left", "Right", "L + R", "L - R" };
    const auto notes = getDelayNoteNames();

    declareParameter ("enable",    "Enable", "",   { 0.0f, 1.0f, 1.0f },    1.0f);
    declareParameter ("input",     "Input",  "db", { -36.0f, 36.0f, 0.5f }, 0.0f, inDecibels());
    declareParameter ("delaysync", "Sync",   "",   { 0.0f, 1.0f, 1.0f },    1.0f, oneOf (syncModes));

    // Declares the 9 parameters from source to highCut, first for the left and then for the right.
    // Their order and number have to match the enum, or the shift by perSide would hit the wrong
    // parameter.
    for (const auto isLeft : { true, false })
    {
        const juce::String id (isLeft ? "l" : "r"), side (isLeft ? "L " : "R ");

        declareParameter (id + "source",        side + "Source",      "",   { 0.0f, 4.0f, 1.0f },            isLeft ? 1.0f : 2.0f,  oneOf (sources));
        declareParameter (id + "feedback",      side + "Feedback",    "%",  { -99.0f, 99.0f, 0.5f },         30.0f);
        declareParameter (id + "crossfeedback", side + "Cross FB",    "%",  { -99.0f, 99.0f, 0.5f },         0.0f);
        declareParameter (id + "delaynote",     side + "Note Delay",  "",   { 0.0f, 3.0f, 1.0f },            3.0f,                  oneOf (notes));
        declareParameter (id + "delayoffset",   side + "Note Offset", "",   { 0.5f, 2.0f },                  1.0f,                  { offsetToText, textToOffset });
        declareParameter (id + "delayms",       side + "Delay",       "ms", { 0.0f, 5000.0f, 0.1f },         500.0f);
        declareParameter (id + "pan",           side + "Pan",         "",   { -1.0f, 1.0f, 0.02f },          isLeft ? -1.0f : 1.0f);
        // With a skew of 0.5 the middle of the control is 20 + 19980 * 0.25 = 5015 Hz.
        declareParameter (id + "lowcut",        side + "Low Cut",     "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, 20.0f,                 { hzToText, textToHz });
        declareParameter (id + "highcut",       side + "High Cut",    "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, 20000.0f,              { hzToText, textToHz });
    }

    declareParameter ("wetdb", "Wet", "dB", { silentMixDb, 18.0f }, -10.0f, inDecibels (silentMixDb));
    declareParameter ("drydb", "Dry", "dB", { silentMixDb, 18.0f }, -40.0f, inDecibels (silentMixDb));

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

EchoLines::Side StereoDelayAudioProcessor::getLine (int side) const noexcept
{
    // Takes a left parameter and reads it for the wanted side, 0 for left and 1 for right.
    const auto value = [&] (Parameter p) { return getValue (p + side * perSide); };
    const auto seconds = getValue (sync) > 0.0f ? getNoteSeconds (hostTempo, juce::roundToInt (value (note)), value (noteOffset))
                                                : value (milliseconds) / 1000.0;

    // The limit applies to synced and free times alike, since a long note at a slow tempo could
    // exceed the memory of the lines.
    return { juce::jlimit (0.0, StereoDelay::longestSeconds, seconds), value (feedback) / 100.0f, value (crossFeedback) / 100.0f };
}

StereoDelay::Settings StereoDelayAudioProcessor::getSettings() const noexcept
{
    const auto getSide = [this] (int side) -> StereoDelay::Side
    {
        const auto value = [&] (Parameter p) { return getValue (p + side * perSide); };
        // The source is a float, so it is rounded before the cast. The order of the names in the
        // constructor has to match StereoDelay::Source and the tables in StereoDelay::set().
        return { getLine (side), (StereoDelay::Source) juce::roundToInt (value (source)), value (pan), { value (lowCut), value (highCut) } };
    };

    return { dbToGain (getValue (input)), dbToGain (getValue (wetDb), silentMixDb), dbToGain (getValue (dryDb), silentMixDb),
             { getSide (0), getSide (1) } };
}

double StereoDelayAudioProcessor::getTailLengthSeconds() const
{
    // Needs only the lines: source, pan, cuts and mix are left out of the estimate.
    return EchoLines::getTailSeconds ({ getLine (0), getLine (1) });
}

void StereoDelayAudioProcessor::prepare (double sampleRate, int)
{
    delays.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void StereoDelayAudioProcessor::processBlock (RenderContext& context)
{
    // Measured first, because rendering overwrites the input.
    measureInputLevels (context);
    // Has to precede getSettings(), which derives synced times from this tempo.
    hostTempo.update (getHostPosition (getPlayHead()));

    // On null there is nothing to set, and the settings aren't worked out at all.
    if (auto* delay = delays.getEngineToSet (getNumValueChanges()))
        delay->set (getSettings());

    updateEnableGains (isEnabled());

    renderWithEnable (context, [this] (RenderContext& c)
    {
        delays.process (c.buffer.getWritePointer (0), c.buffer.getWritePointer (1), nullptr, c.numSamples);
    });

    // Mixing comes first, so the output meter and the editor's waveform get the final block.
    mixSidesIfMono (context);
    measureOutputLevels (context);
    thumbnailSource.send (context.buffer);
}

} // namespace corvane

// JUCE calls this to create the plug-in and takes ownership of it.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::StereoDelayAudioProcessor();
}
