/*
 * Checks how normalised parameter values from 0 to 1 become texts for display and how typed texts
 * become values again. The tests look up a descriptor row by name with find and hand it to the
 * manager's static conversions. Tables of examples pin single conversions, and two sweeps then
 * check that both directions agree, one over whole descriptor tables and one over the steps of a
 * few parameters. The tests leave nothing behind for each other, so their order is free.
 */
#include "instrument/model/AurikParameterManager.h"

#include "tests/host/CommaLocale.h"

#include <gtest/gtest.h>

#include <set>

using namespace fennik;
using Manager = AurikParameterManager;

namespace
{

// Effect rows are searched first, so a name that stood in both places would give the effect's row.
// The result refers into a descriptor table, which therefore has to outlive the call.
const ParameterDescriptor& find (const std::string& name)
{
    // Kinds 0 to 6 are also the range in TakesEveryTextThatItShows; a new kind needs both bounds
    // raised.
    for (int kind = 0; kind < 7; ++kind)
        for (const auto& row : Manager::getEffectParameterDescriptors (kind))
            if (row.longName == name)
                return row;

    return Manager::getDescriptor (Manager::findParameterIdByName (name));
}

} // namespace

// Some rows pin a curve by a few points. Sound LFO 1 Rate 1 has 1 Hz halfway between 2 mHz and 500
// Hz, the root of 0.002 * 500, so equal distances multiply the rate by equal factors. Sound Env 1
// Rate 00 fits 60 s times the fourth power of the value: 0.5 gives 60 / 16 = 3.75 s.
TEST (ValueText, ShowsEachKindOfValue)
{
    const struct
    {
        const char* name;
        // Stepped parameters are written as step over last step: MIDI channel 16 is 16 / 17,
        // because Omni comes before the sixteen channels and Off after them.
        float value;
        const char* text;
    } cases[] {
        { "Sound Osc 1 Type", 4.0f / 6.0f, "Saw" },
        { "Sound Trigger Start", 0.99f, "Note On" },
        { "Sound Trigger Start", 1.0f, "Note Off" },
        { "Sound Assign 001 Source 1", 1.0f, "LFO 8" },
        { "Sound Modifier 001 Source B", 0.0f, "Constant" },
        { "Sound Modifier 001 Source B", 14.0f / 93.0f, "LFO 1" },
        { "Sound Assign 001 Destination", 230.0f / 2634.0f, "Sound Volume" },
        { "Sound Glide Active", 0.49f, "Off" },
        { "Sound Glide Active", 0.5f, "On" },
        { "Sound FM Algorithm", 0.0f, "1" },
        { "Sound Osc 1 Sample Key Shift", 0.0f, "-127" },
        { "Instrument Master Tune", 0.4f, "440.00" },
        { "Instrument Tempo", 1.0f / 3.0f, "120.0" },
        { "Instrument MIDI Channel", 0.0f, "Omni" },
        { "Instrument MIDI Channel", 16.0f / 17.0f, "16" },
        { "Instrument MIDI Channel", 1.0f, "Off" },
        { "Sound Low Key", 0.0f, "C -2" },
        { "Sound Low Key", 60.0f / 127.0f, "C 3" },
        { "Sound Low Key", 1.0f, "G 8" },
        { "Sound Osc 1 Level", 0.0f, "-oo" },
        { "Sound Osc 1 Level", 0.5f, "-20.0" },
        { "Sound Osc 1 Level", 1.0f, "0.00" },
        { "Sound Pan", 0.0f, "L" },
        { "Sound Pan", 0.25f, "L50" },
        { "Sound Pan", 0.5f, "Ctr" },
        { "Sound Pan", 0.75f, "R50" },
        { "Sound Pan", 1.0f, "R" },
        { "Sound Osc 1 Octave", 0.25f, "-2" },
        { "Sound Osc 1 Semitone", 1.0f, "12" },
        { "Sound Osc 1 Detune", 0.25f, "-25.00" },
        { "Sound Osc 1 Pitch", 0.0f, "261.6" },
        { "Sound Osc 1 Pitch", 0.0625f, "523.3" },
        { "Sound Pitch", 0.0625f, "12.0" },
        { "Sound Osc 1 Start Phase", 0.0f, "Free" },
        { "Sound Osc 1 Start Phase", 0.5f, "180.0" },
        { "Sound Osc 1 Shape", 0.25f, "-50.0" },
        { "Sound Filter 1 Cutoff", 0.0f, "13.75" },
        { "Sound Filter 1 Cutoff", 1.0f, "22351" },
        { "Sound EQ Low Quality", 0.0f, "0.707" },
        { "Sound LFO 1 Rate 1", 0.0f, "2.00 mHz" },
        { "Sound LFO 1 Rate 1", 0.5f, "1.00 Hz" },
        { "Sound LFO 1 Rate 1", 1.0f, "500 Hz" },
        { "Sound LFO 1 Delay", 0.4f, "256 ms" },
        { "Sound LFO 1 Delay", 0.8f, "4.10 s" },
        { "Sound LFO 1 Fade", 0.0f, "0.00 >ms" },
        { "Sound LFO 1 Fade", 0.5f, "0" },
        { "Sound LFO 1 Fade", 1.0f, "10.0 <s" },
        { "Sound Env 1 Rate 00", 0.05f, "375 us" },
        { "Sound Env 1 Rate 00", 0.25f, "234 ms" },
        { "Sound Env 1 Rate 00", 0.5f, "3.75 s" },
        { "Sound Env 1 All Rates", 0.25f, "25.0" },
        { "Sound Glide Rate", 0.5f, "1.25 s" },
        { "Sound Trigger Delay Time", 0.25f, "250" },
        { "Sound Trigger 00 Time", 0.5f, "500 ms" },
        { "Sound Env 1 Slope 00", 0.0f, "Exp 100 %" },
        { "Sound Env 1 Slope 00", 0.25f, "Exp  50 %" },
        { "Sound Env 1 Slope 00", 0.5f, "Linear" },
        { "Sound Env 1 Slope 00", 1.0f, "Inv 100 %" },
        { "Sound Arp Clock", 0.0f, "16" },
        { "Sound Arp Clock", 0.21151f, "1/8" },
        { "Sound Arp Clock", 1.0f, "1/128t" },
        { "Sound Arp Repeat", 0.05f, "Inf" },
        { "Sound Arp Maximum Notes", 0.0f, "1" },
        { "Sound Arp Maximum Notes", 1.0f, "15" },
        { "Sound Arp Step Count", 0.0f, "Pat" },
        { "Sound Arp Length", 0.5f, "100" },
        { "Sound Assign 001 Depth", 0.25f, "-25.0" },
        { "Sound Dest Pitch", 0.75f, "32.0" },
        { "Sound Delay Clock", 0.524f, "1/8t" },
        { "Sound Overdrive Post Gain", 0.5f, "-6.02" },
        { "Sound Overdrive Post Gain", 0.0f, "-oo" },
        { "Sound Chorus Delay", 0.5f, "25.0" },
        { "Sound Chorus Mod Speed", 0.45f, "0.631" },
        { "Sound Phaser Frequency", 0.75f, "2093" },
        { "Sound Phaser Mod Speed", 0.5f, "0.500" },
        { "Sound Compressor Threshold", 0.5f, "-30.0" },
        { "Sound Compressor Attack", 0.2f, "0.40" },
        { "Sound Reverb Decay", 0.25f, "1.88" },
        { "Sound Name", 0.5f, "" },
        { "Global Editor Size", 0.5f, "" },
    };

    // Has to live until the loop is done. The expected numbers have a point, as in 120.0, and
    // mustn't follow the locale.
    const CommaLocale comma;
    for (const auto& c : cases)
        EXPECT_EQ (Manager::getValueText (find (c.name), c.value), c.text) << c.name << ' ' << c.value;
}

// Capitals don't matter, point and comma both work, and a number beyond the range lands on its
// end, as 1000 does for a velocity. Prefixes scale the parameter's own unit: 1.5k for an envelope
// rate in ms is 1500 ms, the same as 1.5 s. H2 is the key below C 3, so 59.
TEST (ValueText, UnderstandsWhatIsTyped)
{
    const struct
    {
        const char *name, *text;
        // Needn't lie on a step: 1,5 for a velocity stays 1.5 / 127. Numbers shown from one are
        // moved back, so algorithm 3 is step 2 of 0 to 9, or 2 / 9.
        float value;
    } cases[] {
        { "Sound Osc 1 Type", "saw", 4.0f / 6.0f },
        { "Sound Osc 1 Type", "pink", 1.0f },
        { "Sound Osc 1 Type", "", 0.0f },
        { "Sound Osc 1 Type", "2", 2.0f / 6.0f },
        { "Sound Glide Active", "yes please", 1.0f },
        { "Sound Glide Active", "off", 0.0f },
        { "Sound Glide Active", "0.7", 1.0f },
        { "Sound High Vel", "1,5", 1.5f / 127.0f },
        { "Sound High Vel", "1000", 1.0f },
        { "Sound Unison Count", "none", 0.0f },
        { "Instrument Sound FM Algorithm", "3", 2.0f / 9.0f },
        { "Instrument MIDI Channel", "omni", 0.0f },
        { "Instrument MIDI Channel", "Off", 1.0f },
        { "Sound Low Key", "c#3", 61.0f / 127.0f },
        { "Sound Low Key", "Db 3", 61.0f / 127.0f },
        { "Sound Low Key", "H2", 59.0f / 127.0f },
        { "Sound Low Key", "60", 60.0f / 127.0f },
        { "Sound Osc 1 Level", "-oo", 0.0f },
        { "Sound Osc 1 Level", "-6 dB", 0.839682f },
        { "Sound Osc 1 Level", "0.00", 1.0f },
        { "Sound Osc 1 Level", "12", 1.0f },
        { "Sound Pan", "C", 0.5f },
        { "Sound Pan", "L", 0.0f },
        { "Sound Pan", "L50", 0.25f },
        { "Sound Pan", "R 50 %", 0.75f },
        { "Sound Pan", "-50", 0.25f },
        { "Sound LFO 1 Rate 1", "500 mHz", 0.444232f },
        { "Sound LFO 1 Rate 1", "500m", 0.444232f },
        { "Sound LFO 1 Rate 1", "-1", 0.0f },
        { "Sound Filter 1 Cutoff", "2k", 0.673540f },
        { "Sound Filter 1 Cutoff", "2 K", 0.673540f },
        { "Sound Filter 1 Cutoff", "2,0 kHz", 0.673540f },
        { "Sound Filter 1 Cutoff", "2000", 0.673540f },
        { "Sound Env 1 Rate 00", "250", 0.254066f },
        { "Sound Env 1 Rate 00", "1.5 s", 0.397635f },
        { "Sound Env 1 Rate 00", "1.5k", 0.397635f },
        { "Sound Arp Maximum Notes", "4", 4.0f / 15.0f },
        { "Sound Trigger Delay Time", "0.1 s", 0.1f },
        { "Sound Assign 001 Depth", "-25", 0.25f },
    };

    const CommaLocale comma;
    // The curves need the tolerance: 2000 Hz between 13.75 and 22351 Hz is ln (2000 / 13.75) / ln
    // (22351 / 13.75), about 4.980 / 7.394 = 0.6735.
    for (const auto& c : cases)
        EXPECT_NEAR (Manager::getValueFromText (find (c.name), c.text), c.value, 1e-6f) << c.name << ' ' << c.text;
}

// A bare number means bars where the parameter has that many, and otherwise a fraction: 8 is 8
// bars for Sound Arp Clock but 1/8 for Sound Delay Clock. Lengths that a parameter doesn't have,
// such as 64 bars or 1/5, are refused and not moved to the nearest one.
TEST (ValueText, UnderstandsLengthsOfNotes)
{
    const struct
    {
        const char *typed, *rate, *delay; ///< null where there is no such length
    } cases[] {
        { "1/1", "1", "1" },
        { "1 bar", "1", "1" },
        { "2 Bars", "2", nullptr },
        { "16bars", "16", nullptr },
        { "64 bars", nullptr, nullptr },
        { "1/1d", "1 1/2", nullptr },
        { "1/1 T", "1/1t", "1/1t" },
        { "1/4", "1/4", "1/4" },
        { "1/4D", "1/4.", "1/4." },
        { "1/4 d", "1/4.", "1/4." },
        { "1/4 T", "1/4t", "1/4t" },
        { " 1 / 8 ", "1/8", "1/8" },
        { "8t", "1/8t", "1/8t" },
        { "/8", "1/8", "1/8" },
        { "8", "8", "1/8" },
        { "32", "1/32", "1/32" },
        { "1/5", nullptr, nullptr },
        { "1/0", nullptr, nullptr },
        { "0", nullptr, nullptr },
        { "-1/4", nullptr, nullptr },
        { "/", nullptr, nullptr },
        { "t", nullptr, nullptr },
        { "bar", nullptr, nullptr },
        { "nan", nullptr, nullptr },
    };

    for (const auto& c : cases)
    {
        for (const auto& [name, expected] : { std::pair ("Sound Arp Clock", c.rate), { "Sound Delay Clock", c.delay } })
        {
            const auto& row = find (name);
            // canRead is asked first because getValueFromText returns a number whatever the text
            // is. Refused text becomes an empty string, just as a null expectation does below.
            const auto isRead = Manager::canRead (row, c.typed);
            EXPECT_EQ (isRead ? Manager::getValueText (row, Manager::getValueFromText (row, c.typed)) : "", expected != nullptr ? expected : "") << name << ' ' << c.typed;
        }
    }
}

// Reading alone can't show that a text was nonsense, since an empty one may give 0.0 like a real
// zero; canRead has to tell. Sound Arp Clock has no words here but must still refuse the nonsense.
TEST (ValueText, TellsWordsFromNonsense)
{
    const struct
    {
        const char* name;
        std::vector<const char*> words;
    } cases[] {
        { "Sound Osc 1 Level", { "-oo", "INF" } },
        { "Sound Osc 1 Start Phase", { "free" } },
        { "Sound Pan", { "L", "right", "Center", "mid" } },
        { "Sound Low Key", { "C", "d#" } },
        { "Sound Glide Active", { "yes", "off", "No", "false" } },
        { "Sound Arp Clock", {} },
        { "Sound Assign 001 Source 1", { "Off", "key" } },
    };

    for (const auto& [name, words] : cases)
    {
        for (auto* word : words)
            EXPECT_TRUE (Manager::canRead (find (name), word)) << name << ' ' << word;

        for (auto* nonsense : { "", " ", "-", ",", "what", "?" })
            EXPECT_FALSE (Manager::canRead (find (name), nonsense)) << name << ' ' << nonsense;
    }
}

// Compares texts and not values, because a text is rounded: 523.3 can't bring back the exact value
// that it was made from.
TEST (ValueText, TakesEveryTextThatItShows)
{
    const auto check = [] (const ParameterDescriptor& row)
    {
        for (float position : { 0.0f, 0.125f, 0.3f, 0.5f, 0.75f, 1.0f })
        {
            // Moves a stepped parameter onto one of its steps first; 0.3, for example, lies
            // between the two positions of a switch.
            const auto value = row.isStepped() ? row.toNormalisedValue (row.toPlainValue (position)) : position;
            const auto text = Manager::getValueText (row, value);
            EXPECT_EQ (Manager::getValueText (row, Manager::getValueFromText (row, text)), text) << row.longName << ' ' << value;
            // Parameters such as Sound Name show an empty text, which canRead needn't accept.
            EXPECT_TRUE (text.empty() || Manager::canRead (row, text)) << row.longName << ' ' << text;
        }
    };

    for (int type : { DocumentType::sound, DocumentType::soundDest, DocumentType::instrument, DocumentType::global })
        for (int i = 0; i < Manager::getDocumentType (type).numParameters; ++i)
            check (Manager::getDescriptor (type, i));

    for (int kind = 0; kind < 7; ++kind)
        for (const auto& row : Manager::getEffectParameterDescriptors (kind))
            check (row);
}

// Counts the different texts met on the way from 0 to 1, so a step that skips or repeats one makes
// the number too small. The 25 texts of Sound Semitone are a starting point and 24 steps.
TEST (ValueText, WholeStepsLeadThroughAllTexts)
{
    for (const auto& [name, numTexts] : { std::pair ("Sound Octave", 9u), { "Sound Semitone", 25u }, { "Sound Arp Clock", 36u }, { "Sound Delay Clock", 24u } })
    {
        const auto& row = find (name);
        const auto step = 1.0f / (float) Manager::getNumWholeSteps (row);
        std::set<std::string> texts;

        // Reading the shown text back before adding the step keeps rounding errors from piling up.
        // The loop ends when the sum passes 1; a text that read back a whole step too low would
        // keep it going forever.
        for (float value = 0.0f; value <= 1.0f; value = Manager::getValueFromText (row, Manager::getValueText (row, value)) + step)
            texts.insert (Manager::getValueText (row, value));

        EXPECT_EQ (texts.size(), numTexts) << name;
    }
}
