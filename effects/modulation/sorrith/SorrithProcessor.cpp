/*
 * Sweeps a filter with two oscillators, one per channel, and wraps both as a JUCE plugin. For each
 * block, processBlock turns the parameters into the units that the oscillators and the filter take
 * and writes them to the sound that SoundFade offers. It then renders, and that sound runs its
 * oscillators into a scratch buffer which steers the filter. The helpers at the top convert
 * between percent, Hz and Q, and the tail length relies on the same conversions.
 */
#include "SorrithProcessor.h"

#include "PresetData.h"
#include "effects/modulation/common/SweepOscillator.h"

namespace corvane
{

namespace
{

// Lower end of the Wet and Dry ranges and also the floor given to inDecibels and dbToGain, so that
// text, range and gain agree on where the bottom is.
constexpr float silentMixDb = -50.0f;
constexpr double lowestHz = 20.0, highestHz = 20000.0;

/** Cutoff in percent: equal steps are equal musical intervals. */
double cutoffToHz (double percent) noexcept
{
    // 50 % gives 20 * 1000^0.5, about 632 Hz. The limit is needed because getTailLengthSeconds
    // subtracts half the depth and can arrive at less than 0 %.
    return lowestHz * std::pow (highestHz / lowestHz, juce::jlimit (0.0, 1.0, percent / 100.0));
}

juce::String cutoffToText (float percent)
{
    return juce::String (cutoffToHz (percent), 1) + " Hz";
}

float textToCutoff (const juce::String& text)
{
    // Limited before the logarithm, which has no value for zero or negative input: typing 5 gives
    // 20 Hz and so 0 %. This is the inverse of cutoffToHz, so 632.5 Hz leads back to about 50 %.
    const auto hz = juce::jlimit (lowestHz, highestHz, getTypedNumber (text));
    return (float) (100.0 * std::log (hz / lowestHz) / std::log (highestHz / lowestHz));
}

/** Half of the range is spent on the gentle resonances. */
float resonanceToQ (float percent) noexcept
{
    constexpr float lowestQ = 0.025f, highestQ = 40.0f;
    // The fifth power keeps Q low for long: 50 % gives 0.025 + 39.975 / 32, about 1.27, while 100
    // % gives 40.
    return lowestQ + (highestQ - lowestQ) * std::pow (percent / 100.0f, 5.0f);
}

} // namespace

// Declares the parameters in the order of the Parameter enumerators, by which getValue is asked
// for them later. Inserting or moving a line here means doing the same in the enum.
AutoFilterAudioProcessor::AutoFilterAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    // Rate is an index into tempoDivisions, so its last valid value is one less than the size.
    constexpr auto lastDivision = (float) tempoDivisions.size() - 1.0f;

    // The sign is not ASCII, so its bytes have to pass through CharPointer_UTF8 to be read as one
    // character.
    const auto degrees = juce::String (juce::CharPointer_UTF8 ("\xc2\xb0"));

    declareParameter ("enable",     "Enable",       "",      { 0.0f, 1.0f, 1.0f },                1.0f);
    declareParameter ("shape",      "Shape",        "",      { 0.0f, 2.0f, 1.0f },                0.0f);
    declareParameter ("cuttoff",    "Cutoff",       "%",     { 0.0f, 100.0f },                    50.0f,  { cutoffToText, textToCutoff });
    declareParameter ("resonance",  "Resonance",    "%",     { 0.0f, 100.0f, 0.01f },             50.0f);
    declareParameter ("wave",       "Waveform",     "",      { 0.0f, 5.0f, 1.0f },                0.0f);
    declareParameter ("sync",       "Sync",         "",      { 0.0f, 1.0f, 1.0f },                1.0f,   onOrOff());
    declareParameter ("rate",       "Rate",         "",      { 0.0f, lastDivision, 1.0f },        15.0f,  { getNoteToTextFunction(), getTextToNoteFunction() });
    declareParameter ("freq",       "Frequency",    "Hz",    { 0.001f, 10000.0f, 0.001f, 0.13f }, 0.951f);
    declareParameter ("depth",      "Cutoff Mod",   "%",     { 0.0f, 100.0f, 0.01f },             50.0f);
    declareParameter ("syncPhase",  "Sync Phase",   degrees, { -180.0f, 180.0f, 0.01f },          0.0f);
    declareParameter ("steroPhase", "Stereo Phase", degrees, { -180.0f, 180.0f, 0.01f },          0.0f);
    declareParameter ("pulseWidth", "Pulse Width",  "%",     { 0.0f, 100.0f },                    50.0f);
    declareParameter ("wet",        "Wet",          "dB",    { silentMixDb, 18.0f },              -10.0f, inDecibels (silentMixDb));
    declareParameter ("dry",        "Dry",          "dB",    { silentMixDb, 18.0f },              -40.0f, inDecibels (silentMixDb));

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

double AutoFilterAudioProcessor::getTailLengthSeconds() const
{
    // An amplitude that falls by 90 dB shrinks by 10^4.5, which is e^10.36. A resonance decays as
    // e^(-pi * f * t / Q), so the time is 10.36 * Q / (pi * f). With Q = 40 at 20 Hz that is about
    // 6.6 seconds; at the default settings it is far below the 4 seconds that are reported at
    // least.
    constexpr auto shortest = 4.0, fallOf90Db = 10.36; // in powers of e

    // A resonance rings the longest where the sweep is lowest.
    const auto slowestHz = cutoffToHz (getValue (cutoff) - 0.5 * getValue (depth));
    return std::max (shortest, fallOf90Db * resonanceToQ (getValue (resonance)) / (juce::MathConstants<double>::pi * slowestHz));
}

void AutoFilterAudioProcessor::takeParameterSnapshot() noexcept
{
    // Null means that there is no sound to set at the moment. The conversion below is then
    // skipped, and processBlock goes on to render regardless.
    auto* sound = sounds.getSoundToSet (getNumValueChanges());

    if (sound == nullptr)
        return;

    auto sweep = getSweepParameters (getValue (sync), getValue (division), getValue (frequency),
                                     (SyncedLFO::Shape) juce::roundToInt (getValue (wave)));
    sweep.pulseWidth = getValue (pulseWidth) / 100.0f;

    // Sync Phase turns through two cycles, so that both ends sound like the middle.
    const auto phase = getValue (syncPhase) / 180.0f, halfSpread = isMono() ? 0.0f : getValue (stereoPhase) / 720.0f;
    // The spread is split evenly about the common phase, in cycles. A Stereo Phase of 180 gives a
    // half spread of 0.25; with a Sync Phase of 90, which is 0.5, the channels start at 0.25 and
    // 0.75, half a cycle apart. In mono the spread is zero, so both oscillators get the same
    // offset.
    sweep.phaseOffset = phase - halfSpread;
    sound->oscillators[0].setParameters (sweep);
    sweep.phaseOffset = phase + halfSpread;
    sound->oscillators[1].setParameters (sweep);

    // The order of the values is that of the filter's settings. Percentages become fractions of 1,
    // and the shape is rounded because a plain cast would cut 1.999 down to 1.
    sound->filter.set ({ (AutoFilter::Shape) juce::roundToInt (getValue (shape)), getValue (cutoff) / 100.0f,
                         getValue (depth) / 100.0f, resonanceToQ (getValue (resonance)),
                         dbToGain (getValue (wet), silentMixDb), dbToGain (getValue (dry), silentMixDb) });
}

void AutoFilterAudioProcessor::prepare (double sampleRate, int)
{
    // Comes first, so that current values are handed over before the sounds are prepared.
    takeParameterSnapshot();
    sounds.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void AutoFilterAudioProcessor::processBlock (RenderContext& context)
{
    // Has to precede the rendering, which works on the same buffer: measured later, the input
    // meters would show the output.
    measureInputLevels (context);
    takeParameterSnapshot();
    updateEnableGains (isEnabled());
    // The play head is asked during the callback because JUCE guarantees its position only there.
    renderWithEnable (context, [this] (RenderContext& c) { sounds.process (c.buffer, getHostPosition (getPlayHead())); });
    measureOutputLevels (context);
}

//==============================================================================
void AutoFilterAudioProcessor::Sound::prepare (double sampleRate) noexcept
{
    for (auto& oscillator : oscillators)
        oscillator.prepare (sampleRate);

    filter.prepare (sampleRate);
}

void AutoFilterAudioProcessor::Sound::follow (const Sound& old, double sampleRate) noexcept
{
    // Takes over the oscillators of the old sound, so that the sweep can go on from them. The
    // filter is not copied, just prepared.
    oscillators = old.oscillators;
    prepare (sampleRate);
}

void AutoFilterAudioProcessor::Sound::process (juce::AudioBuffer<float>& buffer, const HostPosition& position) noexcept
{
    // Holds one sweep per channel for the length of the block. Both are rendered before the filter
    // runs, since it reads them side by side with the audio.
    const ScratchBuffer sweeps (2, buffer.getNumSamples());

    for (int channel = 0; channel < 2; ++channel)
        oscillators[(size_t) channel].renderBlock (position, sweeps.buffer.getWritePointer (channel), buffer.getNumSamples());

    filter.process (buffer.getArrayOfWritePointers(), sweeps.buffer.getArrayOfReadPointers(), buffer.getNumSamples());
}

} // namespace corvane

// The entry point by which JUCE's plugin wrappers create the processor; the wrapper owns the
// result.
juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::AutoFilterAudioProcessor();
}
