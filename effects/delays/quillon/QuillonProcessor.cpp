/*
 * Declares the parameters of a delay with twenty taps, turns their values into engine settings and
 * runs the audio through the engines. In each block the host's tempo is taken first, then a
 * snapshot of the parameters goes to an engine if one is due, and then the sound is rendered,
 * metered and sent to the thumbnail. The sound, the tail length and the editor get delay times
 * from the same function, getTapDelaySeconds, so they agree about where a tap lies. Values are
 * read by index, which ties the order of the declarations to the enums in the header.
 */
#include "QuillonProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

// Shared by the parameter ranges, their text and the gains in takeParameterSnapshot, so that the
// lowest setting means the same in all three.
constexpr float silentMixDb = -50.0f;

/** Parts of a whole note */
constexpr double noteDivisions[] { 1.0 / 4,  1.0 / 6,  1.0 / 8,  1.0 / 12, 1.0 / 16, 1.0 / 24,
                                   1.0 / 32, 1.0 / 48, 1.0 / 64, 1.0 / 96, 1.0 / 128 };

// Has the form that SoundChange calls. The unnamed pointer is unused here, and processBlock passes
// nullptr for it.
void renderTaps (TapEngine& engine, float* left, float* right, const float*, int numSamples) noexcept
{
    engine.process (left, right, numSamples);
}

} // namespace

MultiTapAudioProcessor::MultiTapAudioProcessor()
    : CorvaneAudioProcessor (getBuiltPluginInfo()), engines (renderTaps)
{
    // Identifiers count taps from 1, indices from 0. The 13 declarations must keep the order of
    // TapParameter, as getIndex relies on it: the level of tap index 1 is parameter 1 * 13 + 12 =
    // 25, and the global ones begin at 20 * 13 = 260.
    for (int tap = 1; tap <= numTaps; ++tap)
    {
        const auto id = "Tap" + juce::String (tap), name = "T" + juce::String (tap) + ": ";

        declareParameter (id + "tapEnable",       name + "Enable",        "",   { 0.0f, 1.0f, 1.0f },            0.0f);
        declareParameter (id + "delayMS",         name + "Delay",         "ms", { 0.005f, 10000.0f, 0.001f },    500.0f);
        declareParameter (id + "delayIndex",      name + "Note Delay",    "",   { 1.0f, 2000.0f, 1.0f },         1.0f);
        declareParameter (id + "filterEnable",    name + "Filter Enable", "",   { 0.0f, 1.0f, 1.0f },            0.0f);
        declareParameter (id + "lowcut",          name + "Low Cut",       "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, 20.0f);
        declareParameter (id + "highcut",         name + "High Cut",      "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, 20000.0f);
        declareParameter (id + "resonance",       name + "Resonance",     "",   { 0.025f, 40.0f, 0.001f, 0.5f }, 1.0f);
        declareParameter (id + "transposeEnable", name + "Transpose",     "",   { 0.0f, 1.0f, 1.0f },            0.0f);
        declareParameter (id + "transpose",       name + "Semitones",     "",   { -12.0f, 12.0f, 0.01f },        0.0f);
        declareParameter (id + "flip",            name + "Flip",          "",   { 0.0f, 1.0f, 1.0f },            0.0f);
        declareParameter (id + "pan",             name + "Pan",           "",   { -1.0f, 1.0f, 0.02f },          0.0f);
        declareParameter (id + "spread",          name + "Spread",        "",   { 0.0f, 2.0f, 0.02f },           1.0f);
        declareParameter (id + "level",           name + "Level",         "db", { -100.0f, 6.0f, 0.01f },        0.0f);
    }

    declareParameter ("enable",         "Enable",   "",   { 0.0f, 1.0f, 1.0f },     1.0f);
    declareParameter ("sync",           "Sync",     "",   { 0.0f, 1.0f, 1.0f },     0.0f,   { getTempoSyncToTextFunction(), getTextToTempoSyncFunction() });
    declareParameter ("grid",           "Division", "",   { 0.0f, 10.0f, 1.0f },    0.0f);
    declareParameter ("swing",          "Swing",    "%",  { 33.0f, 99.0f, 1.0f },   50.0f);
    declareParameter ("feedbackEnable", "Feedback", "",   { 0.0f, 1.0f, 1.0f },     0.0f,   onOrOff());
    declareParameter ("feedbackLevel",  "FB Level", "dB", { -48.0f, 6.0f, 0.001f }, -6.0f);
    // Counts from 1 like the names of the taps; getFeedbackTap turns it into an index.
    declareParameter ("feedbackTap",    "FB Tap",   "",   { 1.0f, 20.0f, 1.0f },    1.0f);
    declareParameter ("wetdb",          "Wet",      "dB", { silentMixDb, 18.0f },   -10.0f, inDecibels (silentMixDb));
    declareParameter ("drydb",          "Dry",      "dB", { silentMixDb, 18.0f },   -40.0f, inDecibels (silentMixDb));

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

//==============================================================================
double MultiTapAudioProcessor::getNoteDivision (int grid) noexcept
{
    // A value outside the table falls back to the first entry, a quarter.
    return noteDivisions[juce::isPositiveAndBelow (grid, juce::numElementsInArray (noteDivisions)) ? grid : 0];
}

TapGrid MultiTapAudioProcessor::getTapGrid() const noexcept
{
    // With whole notes of 2 s, grid value 2 (an eighth) gives steps of 0.25 s, and a swing of 50
    // becomes 0.5, which is straight.
    return { hostTempo.getWholeNoteSeconds() * getNoteDivision (juce::roundToInt (getValue (grid))), getValue (swing) / 100.0 };
}

double MultiTapAudioProcessor::getTapDelaySeconds (int tap) const noexcept
{
    // Free delays are whole microseconds, which single precision only comes close to.
    const auto seconds = followsTempo() ? getTapGrid().getSeconds (juce::roundToInt (getTapValue (tap, delayIndex)))
                                                : juce::roundToInt (1000.0f * getTapValue (tap, delayMs)) / 1.0e6;

    // A late grid step can lie beyond what the engine's memory holds and then sounds at 10 s;
    // anything shorter than 5 ms becomes 5 ms.
    return juce::jlimit (shortestDelaySeconds, TapEngine::longestDelaySeconds, seconds);
}

int MultiTapAudioProcessor::getFeedbackTap() const noexcept
{
    return getValue (feedbackEnable) > 0.5f ? juce::roundToInt (getValue (feedbackTap)) - 1 : -1;
}

DelayTap::Settings MultiTapAudioProcessor::getTapSettings (int tap) const noexcept
{
    const auto value = [&] (TapParameter p) { return getTapValue (tap, p); };

    DelayTap::Settings result;
    result.delaySeconds = getTapDelaySeconds (tap);
    result.followsTempo = followsTempo();
    result.isFiltered = value (filterEnable) > 0.0f;
    result.lowCutHz = value (lowCut);
    result.highCutHz = value (highCut);
    result.resonance = value (resonance);
    result.isTransposed = value (transposeEnable) > 0.0f;
    result.semitones = value (transpose);
    result.isFlipped = value (flip) > 0.0f;
    result.pan = value (pan);
    result.spread = value (spread);
    result.levelDb = value (level);
    // At most one tap gets a feedback level; the others are set to silence.
    result.feedbackDb = tap == getFeedbackTap() ? getValue (feedbackLevel) : DelayTap::silentDb;
    return result;
}

double MultiTapAudioProcessor::getTailLengthSeconds() const
{
    constexpr double silenceDb = -90.0, longest = 3600.0;

    // Hosts only ask once whether the effect rings on, and taps may be switched on later.
    auto tail = shortestDelaySeconds;

    const auto getRinging = [this] (int tap)
    {
        constexpr auto cyclesToSilence = 3.3; // for each unit of resonance
        // At equal resonance the lower frequency rings longer. A resonance of 10 at 100 Hz adds
        // 3.3 * 10 / 100 = 0.33 s. The ranges of both cuts start at 20 Hz, so the division is
        // never by zero.
        const auto lowestHz = std::min (getTapValue (tap, lowCut), getTapValue (tap, highCut));
        return (getTapValue (tap, filterEnable) > 0.0f ? cyclesToSilence * getTapValue (tap, resonance) / lowestHz : 0.0)
               + (getTapValue (tap, transposeEnable) > 0.0f ? PitchShifter::longestDelaySeconds : 0.0);
    };

    for (int tap = 0; tap < numTaps; ++tap)
        if (isTapEnabled (tap))
            tail = std::max (tail, getTapDelaySeconds (tap) + getRinging (tap));

    if (const auto tap = getFeedbackTap(); tap >= 0 && isTapEnabled (tap))
    {
        // Each pass through the loop changes the level by the feedback and the tap's own level. At
        // -6 dB and 0 dB the loss is 6 dB, so 90 dB take 15 repeats, and a tap at 0.5 s adds 7.5
        // s.
        const auto lossPerRepeat = -(getValue (feedbackLevel) + getTapValue (tap, level));
        // Without a loss the sound never dies away. This many repeats, even of the shortest delay,
        // reach the longest tail, which is then reported as infinite.
        const auto repeats = lossPerRepeat > 0.0f ? std::ceil (-silenceDb / lossPerRepeat) : longest / shortestDelaySeconds;
        tail += repeats * getTapDelaySeconds (tap);
    }

    return tail < longest ? tail : std::numeric_limits<double>::infinity();
}

//==============================================================================
void MultiTapAudioProcessor::takeParameterSnapshot (TapEngine& engine) noexcept
{
    // The hold is tested before each tap and leaves the remaining ones as the engine has them. The
    // gains below are set regardless.
    for (int tap = 0; tap < numTaps && ! areTapsHeld; ++tap)
    {
        if (isTapEnabled (tap))
            engine.switchTapOn (tap, getTapSettings (tap));
        else
            engine.switchTapOff (tap);
    }

    engine.setGains (dbToGain (getValue (wetDb), silentMixDb), dbToGain (getValue (dryDb), silentMixDb));
}

void MultiTapAudioProcessor::prepare (double sampleRate, int)
{
    engines.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void MultiTapAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    // Comes before the snapshot, because delays on the grid are worked out from this tempo.
    hostTempo.update (getHostPosition (getPlayHead()));

    // Without an engine to set, the block plays with the settings given earlier.
    if (auto* engine = engines.getEngineToSet (getNumValueChanges()))
        takeParameterSnapshot (*engine);

    updateEnableGains (isEnabled());

    renderWithEnable (context, [this] (RenderContext& c)
    {
        engines.process (c.buffer.getWritePointer (0), c.buffer.getWritePointer (1), nullptr, c.numSamples);
    });

    // Comes before the meters and the thumbnail, so that both show what leaves the plugin.
    mixSidesIfMono (context);
    measureOutputLevels (context);
    thumbnailSource.send (context.buffer);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::MultiTapAudioProcessor();
}
