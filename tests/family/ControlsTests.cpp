#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace host;

namespace
{

using Typed = std::vector<std::pair<std::string, std::string>>;

struct Effect
{
    const char* name;
    std::vector<Typed> startingPoints; ///< between them, each control has something to do
    std::vector<std::string> silent;   ///< controls that only the window has a use for, or that nothing has
};

/** The same settings for so many taps or bands, with their number in place of '#', and then others. */
Typed repeat (int times, const Typed& settings, const Typed& others)
{
    Typed all;

    for (int number = 1; number <= times; ++number)
        for (auto [name, text] : settings)
            all.emplace_back (name.replace (name.find ('#'), 1, std::to_string (number)), text);

    all.insert (all.end(), others.begin(), others.end());
    return all;
}

const Typed tap { { "T#: Enable", "1" }, { "T#: Delay", "20" }, { "T#: Filter Enable", "1" }, { "T#: Transpose", "1" }, { "T#: Pan", "0.5" } },
            band { { "Band # State", "1" }, { "Band # Gain", "6" } };

const Effect effects[] {
    { "Quillon", { repeat (20, tap, { { "Feedback", "On" }, { "T20: Delay", "30" } }), repeat (20, tap, { { "Sync", "Tempo" }, { "Division", "10" } }) }, {} },
    { "Ostrand", { { { "Sync", "None" }, { "Delay", "60" }, { "Wow Int", "50" }, { "Flutter Int", "50" } }, {} }, {} },
    { "Pellory", { { { "Sync", "None" }, { "L Delay", "20" }, { "R Delay", "30" } }, {} }, {} },
    { "Varnet", { {} }, { "Band 1 Shape", "Band 2 Shape", "Band 3 Shape", "Analyser Mode" } },
    { "Tessaly", { repeat (8, band, {}), repeat (8, band, { { "Solo Band", "1" } }) }, { "Analyser Mode" } },
    { "Halvane", { { { "Mix", "50" } } }, {} },
    { "Sorrith", { { { "Waveform", "4" } }, { { "Sync", "Off" }, { "Frequency", "10" } } }, {} },
    { "Drovan", { { { "Sync", "On" } }, {} }, { "----" } },
    { "Pavonne", { { { "Sync", "On" }, { "Rate (Sync On)", "Off" } }, { { "Rate (Sync Off)", "0" } } }, {} }, // its sweep goes on through a restart
    { "Zindle", { { { "Drive", "20" } } }, {} },
    { "Tollen", { {} }, {} },
    { "Brastow", { {} }, {} },
    { "Orlec", { { { "Ratio", "1.2" } } }, {} },
    { "Carvash", { { { "Ceiling", "-10" } } }, {} },
};

/** Noise that gets louder and softer, another one for each channel. */
Channels makeInput (int numChannels, int length, unsigned seed)
{
    Channels input;

    for (int channel = 0; channel < numChannels; ++channel)
    {
        input.push_back (noise (0.5f, length, 10 * seed + (unsigned) channel));

        for (int i = 0; i < length; ++i)
            input.back()[(size_t) i] *= i % 4800 < 1200 ? 1.0f : 0.1f;
    }

    return input;
}

/** A song from its beginning. The control, if any, turns to its farther end when the sound has played for a while, and back in the end. */
Channels play (Plugin& plugin, int control = -1)
{
    constexpr int length = 12000;
    const auto numInputs = plugin.record().numInputs;
    plugin.transport = {};
    plugin.transport.isPlaying = true;
    plugin.transport.tempo = 240.0;
    plugin.start();
    plugin.process (makeInput (numInputs, length, 1));

    if (control < 0)
        return plugin.process (makeInput (numInputs, length, 2));

    const auto value = plugin.parameter (control);
    plugin.setParameter (control, value < 0.5f ? 1.0f : 0.0f);
    auto output = plugin.process (makeInput (numInputs, length, 2));
    plugin.setParameter (control, value);
    return output;
}

float getDifference (const Channels& a, const Channels& b)
{
    float largest = 0.0f;

    for (size_t channel = 0; channel < a.size(); ++channel)
        largest = std::max (largest, maxDifference (a[channel], b[channel]));

    return largest;
}

} // namespace

/** An effect looks at its settings again when they differ from the old ones. What that comparison forgets stands still until
    another control moves.
*/
TEST (Family, EveryControlIsHeardWhenItIsTurnedAlone)
{
    for (const auto& effect : effects)
    {
        Plugin plugin (effect.name);
        const auto numControls = plugin.record().numParams;
        std::vector<bool> isHeard ((size_t) numControls);

        for (const auto& settings : effect.startingPoints)
        {
            plugin.setProgram (0);

            for (const auto& [name, text] : settings)
                EXPECT_TRUE (plugin.typeParameter (name, text)) << effect.name << " " << name;

            play (plugin);
            const auto untouched = play (plugin);

            for (int i = 0; i < numControls; ++i)
                isHeard[(size_t) i] = isHeard[(size_t) i] || getDifference (play (plugin, i), untouched) > 0.001f;

            ASSERT_EQ (getDifference (play (plugin), untouched), 0.0f) << effect.name << " plays the same song differently, so that nobody can tell what its controls change";
        }

        for (int i = 0; i < numControls; ++i)
        {
            const auto name = plugin.parameterName (i);
            const auto isSilent = std::find (effect.silent.begin(), effect.silent.end(), name) != effect.silent.end();
            EXPECT_EQ (isHeard[(size_t) i], ! isSilent) << effect.name << ": \"" << name << "\" changes " << (isSilent ? "the sound" : "nothing");
        }
    }
}

/** Or the first note would come in at another level than it was set to. */
TEST (Family, ASongBeginsWithTheSettingsOfThatMoment)
{
    for (const auto& effect : effects)
    {
        Plugin plugin (effect.name);
        const auto begin = [&]
        {
            plugin.transport = {};
            plugin.transport.isPlaying = true;
            plugin.start();
            return plugin.process (makeInput (plugin.record().numInputs, 2400, 1));
        };

        begin();

        for (int i = 0; i < plugin.record().numParams; ++i)
            plugin.setParameter (i, 0.6f);

        const auto first = begin();
        EXPECT_LT (getDifference (first, begin()), 0.01f) << effect.name << " begins with settings from before"; // Ostrand's hiss is never the same
    }
}

/** Or an export would begin with the end of what was played before it. */
TEST (Family, ARestartedEffectHasNoPast)
{
    for (const auto& effect : effects)
    {
        const auto playAfter = [&] (const Signal& past)
        {
            Plugin plugin (effect.name);

            for (const auto& [name, text] : effect.startingPoints[0])
                plugin.typeParameter (name, text);

            plugin.process (onChannels (plugin.record().numInputs, past));
            plugin.start();
            return plugin.process (makeInput (plugin.record().numInputs, 24000, 1));
        };

        EXPECT_EQ (getDifference (playAfter (noise (0.5f, 24000)), playAfter (silence (24000))), 0.0f) << effect.name;
    }
}
