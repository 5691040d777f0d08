// What a second of 48 kHz stereo costs in each effect, as a ratio to the reference loop.

#include "Cost.h"
#include "tests/host/Plugin.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <fnmatch.h>

using namespace host;

namespace
{

// A row of the table: which plug-in to load, what to call its settings, the highest cost that
// passes and the values to type in beforehand. With an empty parameter list the plug-in is
// measured as it loads.
struct Case
{
    const char* plugin;
    const char* settings;
    double goal;
    std::vector<std::pair<const char*, const char*>> parameters; ///< a * in a name stands for anything
};

// Names are patterns for fnmatch(), so one entry can set the same control of every tap or band.
// The fixed part still counts: "T*: Enable" doesn't match "T1: Filter Enable", which therefore has
// its own entry, and "?" stands for exactly one character.
const Case cases[] {
    { "Quillon", "default", 0.5, {} },
    { "Quillon", "twenty busy taps", 6.0, { { "T*: Enable", "1" }, { "T*: Filter Enable", "1" }, { "T*: Low Cut", "200" }, { "T*: High Cut", "5000" },
                                            { "T*: Transpose", "1" }, { "T*: Semitones", "7" }, { "T*: Pan", "0.3" }, { "T*: Spread", "1.5" },
                                            { "Feedback", "On" } } },
    { "Ostrand", "default", 1.2, {} },
    { "Ostrand", "worn tape", 1.2, { { "Wow Int", "50" }, { "Flutter Int", "50" }, { "Noise", "50" }, { "Low Cut", "200" }, { "High Cut", "5000" } } },
    { "Pellory", "default", 0.8, {} },
    { "Pellory", "crossed and filtered", 0.8, { { "? Source", "3" }, { "? Cross FB", "30" }, { "? Low Cut", "200" }, { "? High Cut", "5000" } } },
    { "Varnet", "default", 1.5, {} },
    { "Varnet", "steepest slopes", 1.5, { { "*Slope", "60" } } },
    { "Tessaly", "no bands", 0.2, {} },
    { "Tessaly", "eight bands", 1.2, { { "*State", "1" }, { "*Band*Gain", "6" } } },
    { "Halvane", "default", 2.0, {} },
    { "Halvane", "large and dense", 2.0, { { "Size", "100" }, { "Density", "0.8" }, { "Decay", "0.8" }, { "Damping", "5000" }, { "Predelay", "100" } } },
    { "Sorrith", "default", 1.0, {} },
    { "Sorrith", "fast sweep, two phases", 1.0, { { "Sync", "Off" }, { "Frequency", "2000" }, { "Cutoff Mod", "100" }, { "Stereo Phase", "90" } } },
    { "Drovan", "default", 0.8, {} },
    { "Drovan", "fast and deep", 0.8, { { "Rate (Sync Off)", "20" }, { "Feedback", "90" }, { "Delay", "10" } } },
    { "Pavonne", "default", 1.5, {} },
    { "Pavonne", "twelve stages", 1.5, { { "Stages", "12" }, { "Rate (Sync Off)", "20" } } },
    { "Zindle", "default", 0.3, {} },
    { "Zindle", "wrapped, with dry signal", 0.3, { { "Drive", "20" }, { "Downsampling", "3" }, { "Clip Mode", "2" }, { "Clip Level", "-12" }, { "Dry", "-6" } } },
    { "Tollen", "default", 1.0, {} },
    { "Tollen", "always ducking", 1.0, { { "Threshold", "-60" }, { "Ratio", "10" }, { "Attack", "1" }, { "Release", "10" } } },
    { "Brastow", "default", 1.0, {} },
    { "Brastow", "always compressing", 1.0, { { "Threshold", "-60" }, { "Ratio", "10" }, { "Attack", "1" }, { "Release", "10" } } },
    { "Orlec", "default", 1.0, {} },
    { "Orlec", "soft knee, looking ahead", 1.0, { { "Soft Knee", "30" }, { "Lookahead", "10" }, { "Release", "10" } } },
    { "Carvash", "default", 0.8, {} },
    { "Carvash", "soft knee, looking ahead", 0.8, { { "Input Gain", "12" }, { "Soft Knee", "On" }, { "Lookahead", "10" }, { "Release", "10" } } },
};

// Texts go through the plug-in's own conversion, so they are written as a user would type them,
// units and choices included. Several parameters may match one pattern, and each of them gets the
// text.
void apply (const Case& c, Plugin& plugin)
{
    for (auto& [pattern, text] : c.parameters)
    {
        // Counts the parameters that took the text, not just those whose names match. One is
        // enough for the pattern to pass.
        int found = 0;

        for (int i = 0; i < plugin.record().numParams; ++i)
            if (fnmatch (pattern, plugin.parameterName (i).c_str(), 0) == 0)
                found += plugin.typeParameter (i, text) ? 1 : 0;

        // Without this, a renamed parameter would go unnoticed and the row would show the cost of
        // the defaults under the wrong label.
        if (found == 0)
            throw std::runtime_error (std::string ("there is no parameter ") + pattern);
    }
}

// The pointers hold only as long as the channels are neither resized nor destroyed, so both
// callers keep the channels alive beside them.
std::vector<float*> pointers (Channels& channels)
{
    std::vector<float*> result;

    for (auto& channel : channels)
        result.push_back (channel.data());

    return result;
}

// Parameters and transport are set before start(), so that the plug-in is prepared in the state in
// which it is measured.
double measure (const Case& c)
{
    Plugin plugin (c.plugin);
    apply (c, plugin);
    plugin.transport.isPlaying = true;
    plugin.start (benchmarkSampleRate, benchmarkBlockSize);

    // One block of output is enough, as each call overwrites the last one. The input is as long as
    // the second, because the block moves along it.
    Channels input, output ((size_t) plugin.record().numOutputs, silence (benchmarkBlockSize));

    for (int i = 0; i < plugin.record().numInputs; ++i)
        input.push_back (noise (0.25f, benchmarkSampleRate, (unsigned) i + 1));

    const auto outputs = pointers (output);

    return costOfASecond ([&] (int position)
    {
        // Made anew in every call because the loop below advances the pointers; moving a shared
        // set would add up the positions.
        auto inputs = pointers (input);

        for (auto& channel : inputs)
            channel += position;

        // The vector is const, so data() gives float* const*; the cast only fits it to the
        // parameter's type.
        plugin.processBlock (inputs.data(), const_cast<float**> (outputs.data()), benchmarkBlockSize);
    });
}

} // namespace

int main (int count, char** names)
{
    // Without arguments every plug-in is wanted. Otherwise a name has to match in full, upper and
    // lower case included.
    const auto isWanted = [&] (const char* plugin)
    { return count < 2 || std::any_of (names + 1, names + count, [&] (const char* name) { return std::string (name) == plugin; }); };

    const auto built = builtPlugins();
    std::string missing;
    std::printf ("%-10s%-28s%8s%8s\n", "Effect", "Settings", "cost", "goal");

    for (auto& c : cases)
    {
        if (! isWanted (c.plugin))
            continue;

        if (std::find (built.begin(), built.end(), c.plugin) == built.end())
        {
            // A plug-in with two rows is named only once in the closing line.
            if (missing.find (c.plugin) == std::string::npos)
                missing += std::string (" ") + c.plugin;

            continue;
        }

        std::printf ("%-10s%-28s", c.plugin, c.settings);
        // The row has no line end yet, so it could stay in the buffer. Flushed, it shows what is
        // being measured, and which plug-in it was if the program dies there.
        std::fflush (stdout);

        try
        {
            const auto cost = measure (c);
            // A cost equal to the goal passes. "too slow" is only a remark and doesn't change the
            // exit status.
            std::printf ("%8.2f%8.1f%s\n", cost, c.goal, cost > c.goal ? "  too slow" : "");
        }
        catch (const std::exception& error)
        {
            // The message takes the place of the figures, and the next row goes ahead.
            std::printf ("  %s\n", error.what());
        }
    }

    if (! missing.empty())
        std::printf ("Not built:%s\n", missing.c_str());

    std::printf ("\nA cost of 1 is that of eight biquads in series on two channels.\n");
}
