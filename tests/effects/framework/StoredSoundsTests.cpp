/*  What songs, presets and automation rely on. If this fails, they no longer sound as they were saved.

    Whoever adds a parameter adds a row at the end of its effect. No other row may change.
*/
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>
#include <juce_data_structures/juce_data_structures.h>

#include <cmath>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

using namespace host;

namespace
{

using Texts = std::vector<std::string>;

/** Automation knows a parameter by its place and moves it from 0 to 1; states and presets keep its value under its ID. */
struct Parameter
{
    // The ID is the key in states and presets and is compared letter by letter; the name is what
    // the host shows. In rows meant for repeat() both contain one '#'.
    std::string id, name;
    // The values at positions 0 and 1, in the parameter's own unit. They have to differ, as
    // getPositionOf() divides by the distance between them.
    double from, to;
    double step;         ///< 0: any value
    double curve;        ///< 1 spreads the values evenly; 0.5 and 0.2 give the lower ones more room
    double defaultValue; ///< which songs without the parameter get
    // Text i belongs to position i / (size - 1), so a list needs at least two entries; three of
    // them are read at 0, 0.5 and 1. An empty list skips this check.
    Texts texts = {};    ///< what it reads at even distances, where its values tell little
};

using Parameters = std::vector<Parameter>;

// What one plug-in has to keep for the sake of songs. The place of a row in parameters is the
// index by which the host addresses that parameter.
struct Effect
{
    // Also opens the plug-in, serves as the pluginID of its states and, with a small first letter,
    // names its preset table.
    std::string name;
    std::string preset; ///< songs know theirs by its name
    Parameters parameters;
};

// Lets the numbered rows from repeat() and the single ones stand in one table. The rows on the
// left keep their indices: Quillon's 20 taps of 13 rows take 0 to 259, so its "enable" is
// parameter 260.
Parameters operator+ (Parameters first, const Parameters& second)
{
    // first is a copy made for this call, so it can grow without touching the caller's rows.
    first.insert (first.end(), second.begin(), second.end());
    return first;
}

/** The same parameters so many times, with their number in place of '#'. */
Parameters repeat (int times, const Parameters& parameters)
{
    // Replaces the first '#': "Tap#pan" with 3 becomes "Tap3pan". In a text without one, find()
    // returns npos and replace() throws std::out_of_range. As the tables are built before main(),
    // a forgotten '#' ends the program before a test has run.
    const auto numbered = [] (std::string text, int number) { return text.replace (text.find ('#'), 1, std::to_string (number)); };
    Parameters result;

    // The number is the outer loop, so all rows of tap 1 come before those of tap 2. In Quillon,
    // row r (from 0) of tap n (from 1) gets the index (n - 1) * 13 + r: "Tap2delayMS" is 13 + 1 =
    // 14. Swapping the loops would change nearly every index.
    for (int number = 1; number <= times; ++number)
        for (auto parameter : parameters)
        {
            // parameter is a copy, which leaves the pattern with its '#' for the next number.
            parameter.id = numbered (parameter.id, number);
            parameter.name = numbered (parameter.name, number);
            result.push_back (parameter);
        }

    return result;
}

// These stand before effects, because its rows copy them and the globals of a file are built in
// order. A parameter that counts in steps of 1 needs one text for each step: there are 36
// divisions for 0 to 35, so Sorrith's default rate of 15 reads "1/1", and a default beat of 25
// reads "1/8t".
const Texts offOn { "Off", "On" }, noneTempo { "None", "Tempo" }, notes { "Half", "Quarter", "Eight", "Sixteenth" },
            sources { "Off", "Left", "Right", "L + R", "L - R" },
            divisions { "32 bars", "28 bars", "24 bars", "20 bars", "16 bars", "12 bars", "10 bars", "8 bars", "6 bars", "5 bars", "4 bars", "3 bars",
                        "2 bars", "1 bar", "1/1d", "1/1", "1/1t", "1/2d", "1/2", "1/2t", "1/4d", "1/4", "1/4t", "1/8d", "1/8", "1/8t", "1/16d", "1/16",
                        "1/16t", "1/32d", "1/32", "1/32t", "1/64d", "1/64", "1/64t", "Off" };

// The columns follow Parameter: ID, name, from, to, step, curve, default and, where given, texts.
// A row put in between would shift the index of those after it, and automation with them.
// Spellings such as "cuttoff" and "steroPhase" have to stay, since states hold the values under
// just these IDs. The numbers are written out and not asked of the plug-ins, so that a changed
// range or default shows up as a difference.
const Effect effects[] {
    { "Quillon", "Rythmic Delay", repeat (20, {
        { "Tap#tapEnable",       "T#: Enable",        0,     1,     1,     1,   0 },
        { "Tap#delayMS",         "T#: Delay",         0.005, 10000, 0.001, 1,   500 },
        { "Tap#delayIndex",      "T#: Note Delay",    1,     2000,  1,     1,   1 },
        { "Tap#filterEnable",    "T#: Filter Enable", 0,     1,     1,     1,   0 },
        { "Tap#lowcut",          "T#: Low Cut",       20,    20000, 0.5,   0.5, 20 },
        { "Tap#highcut",         "T#: High Cut",      20,    20000, 0.5,   0.5, 20000 },
        { "Tap#resonance",       "T#: Resonance",     0.025, 40,    0.001, 0.5, 1 },
        { "Tap#transposeEnable", "T#: Transpose",     0,     1,     1,     1,   0 },
        { "Tap#transpose",       "T#: Semitones",     -12,   12,    0.01,  1,   0 },
        { "Tap#flip",            "T#: Flip",          0,     1,     1,     1,   0 },
        { "Tap#pan",             "T#: Pan",           -1,    1,     0.02,  1,   0 },
        { "Tap#spread",          "T#: Spread",        0,     2,     0.02,  1,   1 },
        { "Tap#level",           "T#: Level",         -100,  6,     0.01,  1,   0 } }) + Parameters {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "sync",                "Sync",              0,     1,     1,     1,   0,   noneTempo },
        { "grid",                "Division",          0,     10,    1,     1,   0 },
        { "swing",               "Swing",             33,    99,    1,     1,   50 },
        { "feedbackEnable",      "Feedback",          0,     1,     1,     1,   0,   offOn },
        { "feedbackLevel",       "FB Level",          -48,   6,     0.001, 1,   -6 },
        { "feedbackTap",         "FB Tap",            1,     20,    1,     1,   1 },
        { "wetdb",               "Wet",               -50,   18,    0,     1,   -10 },
        { "drydb",               "Dry",               -50,   18,    0,     1,   -40 } } },

    { "Ostrand", "Ultra Dub", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "input",               "Input",             -36,   36,    0.5,   1,   0 },
        { "delaySync",           "Sync",              0,     1,     1,     1,   1,   noneTempo },
        { "feedback",            "Feedback",          0,     99,    0.5,   1,   30 },
        { "delayNote",           "Note Delay",        0,     3,     1,     1,   3,   notes },
        { "delayNoteOffset",     "Note Offset",       0.5,   2,     0.01,  1,   1 },
        { "delayMS",             "Delay",             60,    5000,  0.1,   1,   500 },
        { "delayTrim",           "L/R Trim",          0.6667, 1.5,  0,     1,   1 },
        { "wowFreq",             "Wow Freq",          0,     10,    0.01,  1,   0.901 },
        { "wowInt",              "Wow Int",           0,     100,   0.01,  1,   0 },
        { "flutterFreq",         "Flutter Freq",      5,     40,    0.01,  1,   28.45 },
        { "flutterInt",          "Flutter Int",       0,     100,   0.01,  1,   0 },
        { "noise",               "Noise",             0,     100,   0.01,  1,   0 },
        { "lowcut",              "Low Cut",           20,    20000, 0.5,   0.5, 20 },
        { "highcut",             "High Cut",          20,    20000, 0.5,   0.5, 20000 },
        { "wetdb",               "Wet",               -50,   18,    0,     1,   -10 },
        { "drydb",               "Dry",               -50,   18,    0,     1,   -40 } } },

    { "Pellory", "Dual Resonating", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "input",               "Input",             -36,   36,    0.5,   1,   0 },
        { "delaysync",           "Sync",              0,     1,     1,     1,   1,   noneTempo },
        { "lsource",             "L Source",          0,     4,     1,     1,   1,   sources },
        { "lfeedback",           "L Feedback",        -99,   99,    0.5,   1,   30 },
        { "lcrossfeedback",      "L Cross FB",        -99,   99,    0.5,   1,   0 },
        { "ldelaynote",          "L Note Delay",      0,     3,     1,     1,   3,   notes },
        { "ldelayoffset",        "L Note Offset",     0.5,   2,     0,     1,   1,   { "-50.00%", "25.00%", "100.00%" } },
        { "ldelayms",            "L Delay",           0,     5000,  0.1,   1,   500 },
        { "lpan",                "L Pan",             -1,    1,     0.02,  1,   -1 },
        { "llowcut",             "L Low Cut",         20,    20000, 0.5,   0.5, 20 },
        { "lhighcut",            "L High Cut",        20,    20000, 0.5,   0.5, 20000 },
        { "rsource",             "R Source",          0,     4,     1,     1,   2,   sources },
        { "rfeedback",           "R Feedback",        -99,   99,    0.5,   1,   30 },
        { "rcrossfeedback",      "R Cross FB",        -99,   99,    0.5,   1,   0 },
        { "rdelaynote",          "R Note Delay",      0,     3,     1,     1,   3,   notes },
        { "rdelayoffset",        "R Note Offset",     0.5,   2,     0,     1,   1,   { "-50.00%", "25.00%", "100.00%" } },
        { "rdelayms",            "R Delay",           0,     5000,  0.1,   1,   500 },
        { "rpan",                "R Pan",             -1,    1,     0.02,  1,   1 },
        { "rlowcut",             "R Low Cut",         20,    20000, 0.5,   0.5, 20 },
        { "rhighcut",            "R High Cut",        20,    20000, 0.5,   0.5, 20000 },
        { "wetdb",               "Wet",               -50,   18,    0,     1,   -10 },
        { "drydb",               "Dry",               -50,   18,    0,     1,   -40 } } },

    { "Varnet", "Factory Default", {
        { "band1State",          "Band 1 State",      0,     2,     1,     1,   1 },
        { "band1Frequency",      "Band 1 Frequency",  10,    30000, 0.001, 0.2, 200 },
        { "band1Gain",           "Band 1 Gain",       -30,   30,    0.001, 1,   0 },
        { "band1Q",              "Band 1 Q",          0.025, 40,    0.001, 0.2, 1 },
        { "band1Shape",          "Band 1 Shape",      0,     7,     1,     1,   3 },
        { "band1Slope",          "Band 1 Slope",      2,     10,    1,     1,   3 },
        { "band2State",          "Band 2 State",      0,     2,     1,     1,   1 },
        { "band2Frequency",      "Band 2 Frequency",  10,    30000, 0.001, 0.2, 1000 },
        { "band2Gain",           "Band 2 Gain",       -30,   30,    0.001, 1,   0 },
        { "band2Q",              "Band 2 Q",          0.025, 40,    0.001, 0.2, 1 },
        { "band2Shape",          "Band 2 Shape",      0,     7,     1,     1,   3 },
        { "band2Slope",          "Band 2 Slope",      2,     10,    1,     1,   3 },
        { "band3State",          "Band 3 State",      0,     2,     1,     1,   1 },
        { "band3Frequency",      "Band 3 Frequency",  10,    30000, 0.001, 0.2, 5000 },
        { "band3Gain",           "Band 3 Gain",       -30,   30,    0.001, 1,   0 },
        { "band3Q",              "Band 3 Q",          0.025, 40,    0.001, 0.2, 1 },
        { "band3Shape",          "Band 3 Shape",      0,     7,     1,     1,   3 },
        { "band3Slope",          "Band 3 Slope",      2,     10,    1,     1,   3 },
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "outputGain",          "Output Gain",       -48,   6,     0.001, 1,   0 },
        { "analyserMode",        "Analyser Mode",     0,     4,     1,     1,   3 } } },

    { "Tessaly", "Telephone EQ", repeat (8, {
        { "band#State",          "Band # State",      0,     2,     1,     1,   0 },
        { "band#Frequency",      "Band # Frequency",  10,    30000, 0.001, 0.2, 440 },
        { "band#Gain",           "Band # Gain",       -30,   30,    0.001, 1,   0 },
        { "band#Q",              "Band # Q",          0.025, 40,    0.001, 0.2, 1 },
        { "band#Shape",          "Band # Shape",      0,     7,     1,     1,   2 } }) + Parameters {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "outputGain",          "Output Gain",       -48,   6,     0.001, 1,   0 },
        { "soloBand",            "Solo Band",         -1,    8,     1,     1,   -1 },
        { "soloGain",            "Solo Gain",         -48,   12,    0.001, 1,   0 },
        { "analyserMode",        "Analyser Mode",     0,     4,     1,     1,   3 } } },

    { "Halvane", "Small Room Vocal", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "damping",             "Damping",           0,     1,     0,     1,   0,    { "18500 Hz", "9300 Hz", "100 Hz" } },
        { "density",             "Density",           0,     1,     0,     1,   0.5,  { "0.01", "0.20", "0.40", "0.60", "0.80" } },
        { "bandwidth",           "Bandwidth",         0,     1,     0,     1,   1,    { "100 Hz", "9300 Hz", "18500 Hz" } },
        { "decay",               "Decay",             0,     1,     0,     1,   0.5,  { "0.01", "0.20", "0.40", "0.60", "0.80" } },
        { "predelay",            "Predelay",          0,     1,     0,     1,   0,    { "0 ms", "100 ms", "200 ms" } },
        { "size",                "Size",              0,     1,     0,     1,   0.5,  { "0%", "50%", "100%" } },
        { "gain",                "Gain",              0,     1,     0,     1,   1,    { "-INF dB", "-6.02 dB", "+0.00 dB" } },
        { "mix",                 "Mix",               0,     1,     0,     1,   0.15, { "0 %", "50 %", "100 %" } },
        { "earlylate",           "Early/Late Mix",    0,     1,     0,     1,   0.75, { "0 %", "50 %", "100 %" } } } },

    { "Sorrith", "Wah-Wah Filter", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "shape",               "Shape",             0,     2,     1,     1,   0 },
        { "cuttoff",             "Cutoff",            0,     100,   0,     1,   50,   { "20.0 Hz", "632.5 Hz", "20000.0 Hz" } },
        { "resonance",           "Resonance",         0,     100,   0.01,  1,   50 },
        { "wave",                "Waveform",          0,     5,     1,     1,   0 },
        { "sync",                "Sync",              0,     1,     1,     1,   1,    offOn },
        { "rate",                "Rate",              0,     35,    1,     1,   15,   divisions },
        { "freq",                "Frequency",         0.001, 10000, 0.001, 0.13, 0.951 },
        { "depth",               "Cutoff Mod",        0,     100,   0.01,  1,   50 },
        { "syncPhase",           "Sync Phase",        -180,  180,   0.01,  1,   0 },
        { "steroPhase",          "Stereo Phase",      -180,  180,   0.01,  1,   0 },
        { "pulseWidth",          "Pulse Width",       0,     100,   0,     1,   50 },
        { "wet",                 "Wet",               -50,   18,    0,     1,   -10 },
        { "dry",                 "Dry",               -50,   18,    0,     1,   -40 } } },

    { "Drovan", "Warm Jet Flange", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "gain",                "Gain",              -20,   20,    0.5,   1,   0 },
        { "delay",               "Delay",             0,     10,    0.1,   1,   5 },
        { "depth",               "Depth",             0,     100,   0.5,   1,   100 },
        { "sync",                "Sync",              0,     1,     1,     1,   0,    offOn },
        { "beat",                "Rate (Sync On)",    0,     35,    1,     1,   25,   divisions },
        { "rate",                "Rate (Sync Off)",   0,     20,    0.05,  1,   3 },
        { "mix",                 "----",              0,     100,   0.5,   1,   50 },
        { "feedback",            "Feedback",          0,     100,   0.5,   1,   67 },
        { "wetdb",               "Wet",               -50,   18,    0,     1,   -10 },
        { "drydb",               "Dry",               -50,   18,    0,     1,   -10 } } },

    { "Pavonne", "Subtility PS", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "stages",              "Stages",            4,     12,    1,     1,   6 },
        { "floor",               "Floor",             20,    20000, 0.5,   0.5, 20 },
        { "ceiling",             "Ceiling",           20,    20000, 0.5,   0.5, 20000 },
        { "sync",                "Sync",              0,     1,     1,     1,   0,    offOn },
        { "beat",                "Rate (Sync On)",    0,     35,    1,     1,   25,   divisions },
        { "rate",                "Rate (Sync Off)",   0,     20,    0.01,  1,   0.24 },
        { "feedback",            "Feedback",          0,     100,   0.5,   1,   50 },
        { "wet",                 "Wet",               -50,   18,    0,     1,   -10 },
        { "dry",                 "Dry",               -50,   18,    0,     1,   -10 } } },

    { "Zindle", "Rough Crunch", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "drive",               "Drive",             0,     50,    0.01,  1,   3 },
        { "resolution",          "Resolution",        1,     24,    1,     1,   8 },
        { "downsample",          "Downsampling",      1,     40,    1,     1,   1 },
        { "clip",                "Clip Level",        -10,   0,     0.01,  1,   0 },
        { "clipMode",            "Clip Mode",         0,     2,     1,     1,   1 },
        { "wetdb",               "Wet",               -50,   18,    0,     1,   0 },
        { "drydb",               "Dry",               -50,   18,    0,     1,   -50 } } },

    { "Tollen", "Voice Over", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "sidechain",           "Sidechain",         0,     1,     1,     1,   1,    offOn },
        { "threshold",           "Threshold",         -60,   0,     0.001, 1,   -30 },
        { "ratio",               "Ratio",             1,     30,    0,     0.2, 2 },
        { "attack",              "Attack",            0.1,   100,   0.001, 1,   50 },
        { "release",             "Release",           1,     1000,  0.1,   1,   500 } } },

    { "Brastow", "Snare", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "threshold",           "Threshold",         -60,   0,     0.001, 1,   -30 },
        { "ratio",               "Ratio",             1,     30,    0,     0.2, 2 },
        { "attack",              "Attack",            0.1,   100,   0.001, 1,   50 },
        { "release",             "Release",           1,     1000,  0.1,   1,   500 },
        { "makeupGain",          "Make-up Gain",      -20,   20,    0.01,  1,   0 } } },

    { "Orlec", "Vocal Gate", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "threshold",           "Threshold",         -60,   0,     0.01,  1,   -18 },
        { "ratio",               "Ratio",             1,     100,   0,     0.2, 10 },
        { "attack",              "Attack",            0.1,   100,   0.001, 1,   1 },
        { "hold",                "Hold",              0,     1000,  0.1,   1,   2 },
        { "release",             "Release",           1,     1000,  0.1,   1,   100 },
        { "knee",                "Soft Knee",         0,     30,    0.01,  1,   0 },
        { "lookahead",           "Lookahead",         0,     10,    0.01,  1,   0 } } },

    { "Carvash", "Track Slammer", {
        { "enable",              "Enable",            0,     1,     1,     1,   1 },
        { "gain",                "Input Gain",        -20,   20,    0.01,  1,   0 },
        { "ceiling",             "Ceiling",           -40,   0,     0.01,  1,   0 },
        { "release",             "Release",           1,     1000,  0.1,   1,   2 },
        { "outputLevel",         "Output",            -10,   1,     0.01,  1,   0 },
        { "lookagead",           "Lookahead",         0,     10,    0.01,  1,   0 },
        { "softknee",            "Soft Knee",         0,     5,     5,     1,   0,    offOn } } },
};

//==============================================================================
using Values = std::map<std::string, double>;

/** What a song keeps of the plug-in. */
Values getValues (const Plugin& plugin)
{
    // Takes the way of a host that saves a song: it fetches the chunk and reads the tree back out
    // of it. The result is therefore what is stored, not what the plug-in holds in memory.
    const auto chunk = plugin.chunk();
    Values values;

    // Children of other types are passed over, and of a PARAM just "value" is read, not the
    // "altValue" that may stand beside it. A chunk that is no tree has no children and gives an
    // empty map.
    for (const auto& child : juce::ValueTree::readFromData (chunk.data(), chunk.size()))
        if (child.hasType ("PARAM"))
            values[child["id"].toString().toStdString()] = child["value"];

    return values;
}

// The way back from getValues(): writes a tree in JUCE's binary form and hands it over as a host
// hands over a saved song. The bytes belong to the stream, so it has to live until setChunk() is
// done.
void restore (Plugin& plugin, const juce::ValueTree& state)
{
    juce::MemoryOutputStream stream;
    state.writeToStream (stream);
    const auto* bytes = static_cast<const char*> (stream.getData());
    plugin.setChunk ({ bytes, bytes + stream.getDataSize() });
}

double snap (const Parameter& p, double value)
{
    return p.step > 0.0 ? p.from + p.step * std::round ((value - p.from) / p.step) : value;
}

// Works out from the table alone what should be stored for a position of the host. A curve below 1
// makes the exponent larger than 1, which gives the low values more room: for 20 to 20000 with
// curve 0.5, position 0.46 is 20 + 19980 * 0.2116 = 4247.77, which snaps to 4248 in steps of 0.5.
double getValueAt (const Parameter& p, double position)
{
    return snap (p, p.from + (p.to - p.from) * std::pow (position, 1.0 / p.curve));
}

// Undoes getValueAt() but leaves out the snapping, so that a place between two steps can be aimed
// at. In the range above, 20.7 is at about 0.0059. The value may not be below from, as a negative
// base with a fractional curve gives NaN.
double getPositionOf (const Parameter& p, double value)
{
    return std::pow ((value - p.from) / (p.to - p.from), p.curve);
}

// Five significant digits let the plug-in's floats and the table's doubles compare equal as text:
// 0.6667 as a float is slightly off, but both read "0.6667". What lies beyond the fifth digit does
// not count, so 12345.6 reads "12346".
std::string write (double value)
{
    std::ostringstream text;
    text.precision (5);
    text << value;
    return text.str();
}

// Checks one row as the host sees it: it moves the parameter at this index, finds by the change in
// the saved state which ID belongs to it, then compares ID, name, stored values and texts. The
// parameter is left at the last position tried. A failed ASSERT leaves just this function, so the
// caller goes on with the next row.
void expectAsSaved (Plugin& plugin, int index, const Parameter& p, const std::string& where)
{
    const auto getValuesAt = [&] (double position)
    {
        plugin.setParameter (index, (float) position);
        return getValues (plugin);
    };

    // The two ends of a range differ, so the entry that belongs to this parameter has to change
    // from one state to the other.
    auto low = getValuesAt (0.0), high = getValuesAt (1.0);
    // Takes the first entry that differs, in the order of the IDs, and so finds the place without
    // relying on the ID in the table. high cannot be const, because operator[] adds a 0 for an ID
    // that it lacks.
    const auto moved = std::find_if (low.begin(), low.end(), [&] (auto& value) { return value.second != high[value.first]; });
    // Has to stop here, since moved is dereferenced from now on.
    ASSERT_TRUE (moved != low.end()) << where << " is stored nowhere";
    EXPECT_EQ (moved->first, p.id) << where << " is stored under another ID";
    EXPECT_EQ (plugin.parameterName (index), p.name) << where;

    // The last place is between two steps.
    const auto between = p.step > 0.0 ? std::min (1.0, getPositionOf (p, p.from + 1.4 * p.step)) : 0.123;
    // Both collect all four places before they are compared, so that a single failure shows how
    // the whole range has moved.
    std::string expected, values;

    // At 0.46 a changed curve shows, which the two ends would hide. The fourth place lies 1.4
    // steps up: for 4 to 12 in steps of 1 that is 5.4, at position 0.175, and has to be stored as
    // 5. A switch from 0 to 1 has no room for this, so its position is cut to 1.0; a parameter
    // without steps is tried at 0.123 instead.
    for (const auto position : { 0.0, 0.46, 1.0, between })
    {
        expected += write (getValueAt (p, position)) + "  ";
        // The same position, this time through the plug-in. moved points into low, which is not
        // altered any more, so its key can be used with each new state.
        values += write (getValuesAt (position)[moved->first]) + "  ";
    }

    EXPECT_EQ (values, expected) << where << ": values at 0, 0.46, 1 and " << write (between) << " of the range";

    for (size_t text = 0; text < p.texts.size(); ++text)
    {
        // With the five sources, text 3 is set at 3 / 4 = 0.75, which is the value 3 of 0 to 4 and
        // has to read "L + R". An empty list never gets here, so size() - 1 cannot wrap around.
        plugin.setParameter (index, (float) text / (float) (p.texts.size() - 1));
        EXPECT_EQ (plugin.parameterText (index), p.texts[text]) << where;
    }
}

} // namespace

// Looks both ways: the rows are held against each plug-in, and at the end the built plug-ins are
// held against the names that have rows.
TEST (StoredSounds, EveryParameterKeepsItsPlaceAndItsMeaning)
{
    // Fennik has no rows in effects. Its name is entered by hand, so that the last loop lets it
    // pass.
    std::set<std::string> names { "Fennik" };

    for (const auto& [name, preset, parameters] : effects)
    {
        names.insert (name);
        Plugin plugin (name);
        // Asks for the preset by its name, as a song does. It also sets the values that the
        // parameters have before they are moved one by one.
        EXPECT_NO_THROW (plugin.setProgram (preset));
        EXPECT_EQ (plugin.record().numParams, (int) parameters.size()) << name << ": a new parameter is a new row above";

        // The check of the count is an EXPECT, so the rows are compared even when the numbers
        // differ. The smaller of the two then bounds the loop, and neither the plug-in nor the
        // table is asked for an index that it lacks.
        for (int i = 0; i < std::min (plugin.record().numParams, (int) parameters.size()); ++i)
            expectAsSaved (plugin, i, parameters[(size_t) i], name + ", parameter " + std::to_string (i) + ", \"" + parameters[(size_t) i].id + "\"");

        // As a song that was saved before there was any parameter
        restore (plugin, { "PROGRAM", { { "pluginID", juce::String (name) } } });
        // The checks above have moved the parameters. The restored state has no PARAM at all, so
        // what is read here shows that a missing parameter goes to its default and does not keep
        // the value it had.
        auto values = getValues (plugin);

        // The default from the table is snapped too, because steps are what gets stored: Ostrand's
        // "wowFreq" has 0.901 with a step of 0.01, which becomes 0.9.
        for (const auto& p : parameters)
            EXPECT_EQ (write (values[p.id]), write (snap (p, p.defaultValue))) << name << ", default of \"" << p.id << "\"";
    }

    // Without this, an effect that is built but has no table would go unchecked, and nobody would
    // notice.
    for (const auto& name : builtPlugins())
        EXPECT_EQ (names.count (name), 1u) << name << " has no rows above";
}

// Reads the preset tables as text, without opening a plug-in, and holds each setting against the
// row of its parameter. A mistyped ID or value is thus reported with its file and row.
TEST (StoredSounds, PresetsNameWhatThereIs)
{
    for (const auto& effect : effects)
    {
        // The table of Quillon is quillon.txt: the first letter becomes small, the others stay.
        auto file = effect.name + ".txt";
        file[0] = (char) std::tolower (file[0]);
        std::ifstream table (SOURCE_FOLDER "/resources/effects/presets/" + file);
        // A file that cannot be opened yields no rows, and the loop below would then pass without
        // having looked at anything.
        ASSERT_TRUE (table) << file;

        for (std::string row; std::getline (table, row);)
        {
            // Such rows hold no preset: they are empty or begin with '#'.
            if (row.empty() || row[0] == '#')
                continue;

            // The settings stand behind the last '|', with blanks between them. In a row without
            // any '|', rfind() returns npos, and npos + 1 is 0, so the whole row is taken as
            // settings.
            std::istringstream settings (row.substr (row.rfind ('|') + 1));

            for (std::string setting; settings >> setting;)
            {
                // "wetdb=-10" gives the ID "wetdb" and the value -10. If the '=' is missing, the
                // ID is the whole word, and the substr() for the value starts beyond its end and
                // throws. std::stod() throws as well for what does not begin with a number. Either
                // way the test fails.
                const auto id = setting.substr (0, setting.find ('='));
                const auto value = std::stod (setting.substr (id.size() + 1));
                // The text before the first '|' tells in which row the setting was found.
                const auto where = file + ": " + row.substr (0, row.find ('|')) + setting;
                const auto p = std::find_if (effect.parameters.begin(), effect.parameters.end(), [&] (auto& other) { return other.id == id; });

                // Ends the test, as the next two checks dereference p.
                ASSERT_TRUE (p != effect.parameters.end()) << where << ": there is no such parameter";
                EXPECT_TRUE (value >= p->from && value <= p->to) << where << " is out of range";
                // A value between two steps would not be stored as the table gives it: 30.3 with
                // steps of 0.5 from 0 snaps to 30.5, which is off by 0.2 where about 0.0031 is
                // allowed. The allowance grows with the value, since rounding errors do so too. A
                // parameter without steps passes, because snap() returns its value as it is.
                EXPECT_NEAR (snap (*p, value), value, 1.0e-4 * (1.0 + std::abs (value))) << where << " is between two steps";
            }
        }
    }
}

/** With all that the window and the comparison of A and B add to it */
TEST (StoredSounds, AStateIsReadAndWrittenAsEver)
{
    // Written out by hand and not taken from the plug-in: a property renamed in both its reading
    // and its writing would survive a round trip, but not this. The properties with "alt" belong
    // to the other side of the comparison. The pans of -0.5 and 0.5 lie on steps of 0.02, so they
    // can come back exactly.
    const juce::ValueTree saved { "PROGRAM",
                                  { { "pluginID", "Quillon" }, { "currentProgram", "Rythmic Delay" }, { "programID", "da57ce1002709b5d0f74a2d5af2e0f4c" },
                                    { "programDirty", true }, { "state", 1 }, { "altCurrentProgram", "Crazy Delay" }, { "altProgramDirty", true },
                                    { "viewLeft", 0.25 }, { "viewRight", 0.5 }, { "viewMode", 3 }, { "selectedTap", 7 } },
                                  { { "PARAM", { { "id", "Tap3pan" }, { "value", -0.5 }, { "altValue", 0.5 } } } } };
    Plugin plugin ("Quillon");
    restore (plugin, saved);
    // The name has to come back although the state is marked as changed.
    EXPECT_EQ (plugin.programName(), "Rythmic Delay");

    const auto chunk = plugin.chunk();
    const auto written = juce::ValueTree::readFromData (chunk.data(), chunk.size());
    // Looks one way: each property of expected has to be in tree, while tree may hold more. A
    // property added later therefore does not break the test, but one that is lost or renamed
    // does.
    const auto expectAll = [] (const juce::ValueTree& expected, const juce::ValueTree& tree)
    {
        for (int i = 0; i < expected.getNumProperties(); ++i)
        {
            const auto name = expected.getPropertyName (i);
            // Compared as text, so it does not matter which type a value has as long as it reads
            // the same. A property that is missing reads as an empty text and fails against the
            // ones given here.
            EXPECT_EQ (tree[name].toString(), expected[name].toString()) << name.toString();
        }
    };

    // Checked on its own, as expectAll() looks at properties and not at the type of a tree.
    EXPECT_EQ (written.getType().toString(), "PROGRAM");
    expectAll (saved, written);
    // Found by its ID, because the position among the written parameters need not be that of the
    // saved tree, which has just one. If it is not there, an invalid tree comes back, whose
    // properties are empty, and the comparison fails.
    expectAll (saved.getChild (0), written.getChildWithProperty ("id", "Tap3pan"));
}
