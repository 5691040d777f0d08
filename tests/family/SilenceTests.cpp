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
