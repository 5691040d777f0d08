#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

using namespace host;
using namespace std::chrono_literals;

namespace
{

/** The test host notes it down once its own calls from inside the plug-in's have come back. */
bool isDisplayUpdated (const Plugin& plugin)
{
    const auto calls = plugin.hostCalls();
    return std::any_of (calls.begin(), calls.end(), [] (auto& call) { return call.opcode == vst2::audioMasterUpdateDisplay; });
}

} // namespace

TEST (HostAnswers, MayComeFromInsideThePluginsCalls)
{
    for (const auto& name : builtPlugins())
    {
        if (name == "Varnet") // has a single program, and nothing to tell
            continue;

        Plugin plugin (name);
        plugin.setProgram (plugin.numPrograms() - 1);
        plugin.setChunk (plugin.chunk());

        for (int i = 0; i < 500 && ! isDisplayUpdated (plugin); ++i)
            std::this_thread::sleep_for (10ms);

        if (! isDisplayUpdated (plugin))
        {
            ADD_FAILURE() << name << " hangs, and would keep this test from its end";
            std::_Exit (1);
        }

        EXPECT_FALSE (plugin.chunk().empty()) << name;
    }
}

TEST (HostAnswers, MayStillBeUnderWayWhenTheLastEffectGoes)
{
    for (const auto& name : { "Zindle", "Fennik" })
    {
        Plugin plugin (name);
        plugin.msUntilDisplayUpdates = 100;
        plugin.setProgram (plugin.numPrograms() - 1);
        plugin.setChunk (plugin.chunk());
        std::this_thread::sleep_for (50ms);
    }

    // On the effect's own thread
    Plugin synth (TEST_SYNTH);
    synth.msUntilDisplayUpdates = 100;
    synth.typeParameter ("Fault", "Has news for the host");
    synth.process (64);
    std::this_thread::sleep_for (50ms);
}
