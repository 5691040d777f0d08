/*
 * Connects the tape delay's parameters to its sound. The constructor declares the parameters,
 * getSettings() turns their values into gains, seconds and hertz, and processBlock() hands these
 * to the engine before it renders. Wow and flutter are computed here rather than in the engine:
 * render() sums them into one offset per sample, which the engine adds to its delay times. The
 * host tempo has to be updated before the settings are read, because synced times depend on it.
 */
#include "OstrandProcessor.h"

#include "PresetData.h"
#include "effects/delays/common/NoteDelay.h"

namespace corvane
{

namespace
{

// Bottom of both mix ranges. The text conversion and dbToGain() get the same value, so the three
// have to change together.
constexpr float silentMixDb = -50.0f;

// Gives TapeDelay::process() the form of a plain function, which is what SoundChange is
// constructed with.
void renderTapeDelay (TapeDelay& delay, float* left, float* right, const float* extraSeconds, int numSamples) noexcept
{
    delay.process (left, right, extraSeconds, numSamples);
}

/** Shown in hundredths, but every value is legal: equal times on both sides are no multiple of 0.01 above 0.6667. */
juce::NormalisableRange<float> getTrimRange()
{
    juce::NormalisableRange<float> range (0.6667f, 1.5f,
                                          [] (float start, float end, float value) { return juce::jmap (value, start, end); },
                                          [] (float start, float end, float value) { return (value - start) / (end - start); },
                                          [] (float start, float end, float value) { return juce::jlimit (start, end, value); });
    // The clamping function above replaces snapping, so this interval doesn't restrict the values.
    // With snapping, steps from 0.6667 would pass from 0.9967 to 1.0067 and miss 1, the default.
    range.interval = 0.01f;
    return range;
}

} // namespace

TapeDelayAudioProcessor::TapeDelayAudioProcessor()
    : CorvaneAudioProcessor (getBuiltPluginInfo()), delays (renderTapeDelay)
{
    const juce::StringArray syncModes { "None", "Tempo" };
    const auto notes = getDelayNoteNames();

    // The order has to match the Parameter enum, since no index is given here and getValue() is
    // called with the enumerators.
    declareParameter ("enable",          "Enable",       "",   { 0.0f, 1.0f, 1.0f },            1.0f);
    declareParameter ("input",           "Input",        "db", { -36.0f, 36.0f, 0.5f },         0.0f,     inDecibels());
    declareParameter ("delaySync",       "Sync",         "",   { 0.0f, 1.0f, 1.0f },            1.0f,     oneOf (syncModes));
    declareParameter ("feedback",        "Feedback",     "%",  { 0.0f, 99.0f, 0.5f },           30.0f);
    declareParameter ("delayNote",       "Note Delay",   "",   { 0.0f, 3.0f, 1.0f },            3.0f,     oneOf (notes));
    declareParameter ("delayNoteOffset", "Note Offset",  "",   { 0.5f, 2.0f, 0.01f },           1.0f);
    declareParameter ("delayMS",         "Delay",        "ms", { 60.0f, 5000.0f, 0.1f },        500.0f);
    declareParameter ("delayTrim",       "L/R Trim",     "",   getTrimRange(),                  1.0f);
    declareParameter ("wowFreq",         "Wow Freq",     "Hz", { 0.0f, 10.0f, 0.01f },          0.901f);
    declareParameter ("wowInt",          "Wow Int",      "%",  { 0.0f, 100.0f, 0.01f },         0.0f);
    declareParameter ("flutterFreq",     "Flutter Freq", "Hz", { 5.0f, 40.0f, 0.01f },          28.45f);
    declareParameter ("flutterInt",      "Flutter Int",  "%",  { 0.0f, 100.0f, 0.01f },         0.0f);
    declareParameter ("noise",           "Noise",        "%",  { 0.0f, 100.0f, 0.01f },         0.0f);
    // The last number is the skew: halfway along the control gives 20 + 19980 * 0.5^2 = 5015 Hz,
    // which leaves more travel for the low frequencies.
    declareParameter ("lowcut",          "Low Cut",      "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, 20.0f);
    declareParameter ("highcut",         "High Cut",     "Hz", { 20.0f, 20000.0f, 0.5f, 0.5f }, 20000.0f);
    declareParameter ("wetdb",           "Wet",          "dB", { silentMixDb, 18.0f },          -10.0f,   inDecibels (silentMixDb));
    declareParameter ("drydb",           "Dry",          "dB", { silentMixDb, 18.0f },          -40.0f,   inDecibels (silentMixDb));

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

TapeDelay::Settings TapeDelayAudioProcessor::getSettings() const noexcept
{
    // Synced times are held to the range of the milliseconds parameter, 60 ms to 5 s, however slow
    // the tempo. Trim can then stretch one side to 5 * 1.5 = 7.5 s, which still fits into
    // TapeDelay::longestSeconds.
    const auto seconds = getValue (sync) > 0.0f
        ? juce::jlimit (0.06, 5.0, getNoteSeconds (hostTempo, juce::roundToInt (getValue (note)), getValue (noteOffset)))
        : getValue (milliseconds) / 1000.0;

    // The hiss has a standard deviation of 1 before scaling, so 100 % noise brings it to 0.01, or
    // -40 dB, and 50 % to 0.005.
    constexpr float loudestHiss = 0.01f;

    // Trim moves the sides in opposite directions: 500 ms with a trim of 1.25 gives 625 ms on the
    // left and 400 ms on the right.
    return { dbToGain (getValue (input)), getValue (feedback) / 100.0f,
             seconds * getValue (trim), seconds / getValue (trim),
             getValue (noise) / 100.0f * loudestHiss, getValue (lowCut), getValue (highCut),
             dbToGain (getValue (wetDb), silentMixDb), dbToGain (getValue (dryDb), silentMixDb) };
}

double TapeDelayAudioProcessor::getTailLengthSeconds() const
{
    // The sides are described as in TapeDelay::set(), with no feedback of their own and the whole
    // amount crossing over. The two places have to agree for the tail to fit the sound.
    const auto now = getSettings();
    return EchoLines::getTailSeconds ({ EchoLines::Side { now.leftSeconds, 0.0f, now.feedback },
                                        EchoLines::Side { now.rightSeconds, 0.0f, now.feedback } });
}

void TapeDelayAudioProcessor::prepare (double sampleRate, int)
{
    delays.prepare (sampleRate);
    wow.prepare (sampleRate);
    flutter.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void TapeDelayAudioProcessor::processBlock (RenderContext& context)
{
    // Read once, so that the tempo and both wobbles work from the same position.
    const auto position = getHostPosition (getPlayHead());

    // Rendering works in place, so the input has to be measured before it is overwritten.
    measureInputLevels (context);
    hostTempo.update (position);

    // On null the delay and both wobbles keep the targets they have. The wobbles lie outside the
    // engine, so they are set along with it here.
    if (auto* delay = delays.getEngineToSet (getNumValueChanges()))
    {
        delay->set (getSettings());
        wow.set (getValue (wowRate), getValue (wowDepth) / 100.0f);
        flutter.set (getValue (flutterRate), getValue (flutterDepth) / 100.0f);
    }

    updateEnableGains (isEnabled());

    renderWithEnable (context, [&] (RenderContext& c) { render (c, position); });

    // Comes before the measuring and the thumbnail, so that both get the block as it leaves the
    // plug-in.
    mixSidesIfMono (context);
    measureOutputLevels (context);
    thumbnailSource.send (context.buffer);
}

void TapeDelayAudioProcessor::render (RenderContext& context, const HostPosition& position) noexcept
{
    auto* left = context.buffer.getWritePointer (0);
    auto* right = context.buffer.getWritePointer (1);

    // A wobble whose depth was just turned to 0 isn't still until its ramp has ended, so it fades
    // out instead of stopping dead.
    if (wow.isStill() && flutter.isStill())
    {
        delays.process (left, right, nullptr, context.numSamples);
        return;
    }

    // The first channel collects the sum of both wobbles, the second is working memory for the
    // oscillators.
    const ScratchBuffer scratch (2, context.numSamples);
    auto* seconds = scratch.buffer.getWritePointer (0);
    // TapeWobble::add() adds to what is already there, so the sum has to start from 0.
    std::fill_n (seconds, context.numSamples, 0.0f);

    // At full depth wow has an amplitude of up to 10 ms, and flutter, whose rate starts at 5 Hz,
    // up to 10 / 5 = 2 ms.
    for (auto* wobble : { &wow, &flutter })
        wobble->add (position, seconds, scratch.buffer.getWritePointer (1), context.numSamples);

    delays.process (left, right, seconds, context.numSamples);
}

} // namespace corvane

// JUCE's entry point for creating the plug-in. It is declared outside any namespace, and the
// caller owns the result.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::TapeDelayAudioProcessor();
}
