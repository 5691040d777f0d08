#include "MakeSound.h"

#include <gtest/gtest.h>

using namespace host;

TEST (Family, EveryTailEndsInExactSilence)
{
    for (auto& name : builtPlugins())
    {
        Plugin plugin (name);
        makeSound (plugin, 48000);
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
        plugin.process (onChannels (plugin.record().numInputs, impulse (48000, 100, 3.0e38f)));
        makeSound (plugin, 48000);
        EXPECT_GT (peak (makeSound (plugin, 48000)[0]), 0.001f) << name;
    }
}
