#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

using namespace host;

TEST (Family, EveryTailEndsInExactSilence)
{
    for (auto& name : builtPlugins())
    {
        Plugin plugin (name);
        const auto numInputs = plugin.record().numInputs;
        plugin.process (onChannels (numInputs, noise (0.7f, 48000)));
        plugin.process (onChannels (numInputs, silence (25 * 48000)));

        for (const auto& output : plugin.process (onChannels (numInputs, silence (4800))))
            EXPECT_EQ (peak (output), 0.0f) << name;
    }
}
