/*
 * Checks across the plug-ins that sound ends when it should and comes back when it should. Each
 * test loads a plug-in anew, excites it, lets time pass without input where a tail has to end, and
 * then measures the peak of what still comes out.
 */
#include "MakeSound.h"

#include <gtest/gtest.h>

#include <map>

using namespace host;

TEST (Family, EveryTailEndsInExactSilence)
{
    for (auto& name : builtPlugins())
    {
        Plugin plugin (name);
        makeSound (plugin, 48000);
        // These 25 seconds are thrown away; only the 4800 samples after them must be exactly zero.
        plugin.process (25 * 48000);

        for (const auto& output : plugin.process (4800))
            EXPECT_EQ (peak (output), 0.0f) << name;
    }
}

TEST (Family, OneImpossibleSampleSilencesNothing)
{
    for (auto& name : builtPlugins())
    {
        Plugin plugin (name);
        // 3.0e38 is still a finite float, but doubling it overflows to infinity.
        plugin.process (onChannels (plugin.record().numInputs, impulse (48000, 100, 3.0e38f)));
        // The first second may still suffer from the impulse, so only the next one is judged.
        makeSound (plugin, 48000);
        EXPECT_GT (peak (makeSound (plugin, 48000)[0]), 0.001f) << name;
    }
}

/** Effects keep what they were busy with when another preset was chosen, and use the same memory again later. */
TEST (Family, NothingOfAnOlderSoundReturnsWithItsPreset)
{
    using Typed = std::vector<std::pair<const char*, const char*>>;
    const std::map<std::string, Typed> longEchoes { { "Quillon", { { "T1: Enable", "1" }, { "T1: Delay", "5000" } } },
                                                    { "Ostrand", { { "Sync", "None" }, { "Delay", "5000" } } },
                                                    { "Pellory", { { "Sync", "None" }, { "L Delay", "5000" } } } };

    for (auto& name : builtPlugins())
    {
        Plugin plugin (name);

        if (const auto echoes = longEchoes.find (name); echoes != longEchoes.end())
            for (auto& [parameter, text] : echoes->second)
                EXPECT_TRUE (plugin.typeParameter (parameter, text)) << name << " " << parameter;
        else
            plugin.setProgram (1);

        // Saved before any sound is made and restored after the long silence. An echo that was
        // still in memory would then be heard, as no new input follows.
        const auto sound = plugin.chunk();
        makeSound (plugin, 48000);
        plugin.setProgram (0);
        makeSound (plugin, 4800);
        plugin.process (25 * 48000);
        plugin.setChunk (sound);

        for (const auto& output : plugin.process (6 * 48000))
            EXPECT_LT (peak (output), 1.0e-6f) << name << " still plays the sound from before";
    }
}

TEST (Family, MinusInfinityIsSilence)
{
    for (auto* name : { "Quillon", "Ostrand", "Pellory", "Sorrith", "Drovan", "Pavonne", "Zindle" })
    {
        Plugin plugin (name);
        plugin.setProgram (1);

        for (auto* mix : { "Wet", "Dry" })
            EXPECT_TRUE (plugin.typeParameter (mix, "-INF")) << name;

        EXPECT_EQ (peak (makeSound (plugin, 48000)[0]), 0.0f) << name;
    }
}
