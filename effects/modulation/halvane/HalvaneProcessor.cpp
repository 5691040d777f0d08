/*
 * Turns ten parameter values into the reverb engine's settings and runs the engine on the host's
 * audio. The controls table links a value to its meaning, and toMeaning() serves both the display
 * and getEngineSettings(). prepare() hands the settings over before the engine sets itself up;
 * processBlock() hands them over again whenever it renders, and measures levels before and after
 * because the audio is processed in place.
 */
#include "HalvaneProcessor.h"

#include "PresetData.h"

namespace corvane
{

namespace
{

/** Every parameter is a proportion; what it stands for is atZero + perUnit x value. */
struct Control
{
    const char* id;
    const char* name;
    float defaultValue;
    double atZero, perUnit;
    int decimals;
    const char* unit;

    double toMeaning (float value) const noexcept   { return atZero + perUnit * value; }
    // Inverse of toMeaning(), so perUnit must not be 0: 9300 Hz of damping gives (9300 - 18500) /
    // -18400 = 0.5.
    float fromMeaning (double meaning) const        { return (float) ((meaning - atZero) / perUnit); }
};

constexpr auto longestPredelayMs = 1000.0 * PlateReverbEngine::longestPredelaySeconds;

// In the order of ReverbAudioProcessor::Parameter, which serves as the index. Damping runs
// backwards: 0 is 18500 Hz and 1 is 100 Hz.
constexpr Control controls[] = {
    { "enable",    "Enable",         1.0f,  0.0,     1.0,      0, "" },
    { "damping",   "Damping",        0.0f,  18500.0, -18400.0, 0, " Hz" },
    { "density",   "Density",        0.5f,  0.005,   0.7995,   2, "" },
    { "bandwidth", "Bandwidth",      1.0f,  100.0,   18400.0,  0, " Hz" },
    { "decay",     "Decay",          0.5f,  0.005,   0.7995,   2, "" },
    { "predelay",  "Predelay",       0.0f,  0.0,     longestPredelayMs, 0, " ms" },
    { "size",      "Size",           0.5f,  0.0,     100.0,    0, "%" },
    { "gain",      "Gain",           1.0f,  0.0,     1.0,      0, "" },
    { "mix",       "Mix",            0.15f, 0.0,     100.0,    0, " %" },
    { "earlylate", "Early/Late Mix", 0.75f, 0.0,     100.0,    0, " %" }
};

ValueToText toText (const Control& control)
{
    // The captured reference stays valid because controls lasts as long as the program.
    return [&control] (float value)
    {
        const auto meaning = control.toMeaning (value);
        const auto number = control.decimals == 0 ? juce::String (juce::roundToInt (meaning)) : juce::String (meaning, control.decimals);
        return number + control.unit;
    };
}

TextToValue fromText (const Control& control)
{
    return [&control] (const juce::String& text) { return control.fromMeaning (getTypedNumber (text, control.unit)); };
}

juce::String gainToText (float gain)
{
    static const auto dbToText = getDecibelsToTextFunction (-100.0f);
    return dbToText (gainToDb (gain));
}

float textToGain (const juce::String& text)
{
    static const auto textToDb = getTextToDecibelsFunction (-100.0f);
    const auto db = textToDb (text);
    // NaN is passed on as it is, without a conversion to gain.
    return std::isnan (db) ? db : dbToGain (db);
}

} // namespace

ReverbAudioProcessor::ReverbAudioProcessor() : CorvaneAudioProcessor (getBuiltPluginInfo())
{
    for (int i = 0; i < numParameters; ++i)
    {
        const auto& control = controls[i];
        // An interval of 1 lets enable be only 0 or 1; an interval of 0 leaves the others
        // continuous.
        const juce::NormalisableRange<float> range (0.0f, 1.0f, i == enable ? 1.0f : 0.0f);

        if (i == enable)
            declareParameter (control.id, control.name, "", range, control.defaultValue);
        else if (i == gain)
            declareParameter (control.id, control.name, "", range, control.defaultValue, { gainToText, textToGain });
        else
            declareParameter (control.id, control.name, "", range, control.defaultValue, { toText (control), fromText (control) });
    }

    initialisePrograms (PresetData::presets_zip.data, PresetData::presets_zip.size);
}

PlateReverbEngine::Settings ReverbAudioProcessor::getEngineSettings() const noexcept
{
    const auto meaning = [this] (Parameter p) { return (float) controls[p].toMeaning (getValue (p)); };

    // In the order of the fields of Settings. Size 0 becomes 0.05, so that the tank never shrinks
    // to nothing, and 0.5 becomes 0.525; mix and early/late go in as proportions, not as the
    // percentages shown.
    return { meaning (bandwidth), meaning (damping), meaning (predelay) / 1000.0f, meaning (density), meaning (decay),
             (float) (0.05 + 0.95 * getValue (size)), getValue (earlyLate), getValue (mix), getValue (gain) };
}

double ReverbAudioProcessor::getTailLengthSeconds() const
{
    return PlateReverbEngine::getTailSeconds (getEngineSettings());
}

void ReverbAudioProcessor::prepare (double sampleRate, int)
{
    // Comes first, because the engine's prepare() starts from the settings it was given last.
    engine.set (getEngineSettings());
    engine.prepare (sampleRate);
    resetEnableGains (sampleRate);
}

void ReverbAudioProcessor::processBlock (RenderContext& context)
{
    measureInputLevels (context);
    updateEnableGains (isEnabled());

    renderWithEnable (context, [this] (RenderContext& c)
    {
        // Input and output share the buffer, which the engine allows.
        auto* const* channels = c.buffer.getArrayOfWritePointers();
        engine.set (getEngineSettings());
        engine.process (channels, channels, c.numSamples);
    });

    measureOutputLevels (context);
}

} // namespace corvane

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    return new corvane::ReverbAudioProcessor();
}
