#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <thread>
#include <utility>

using namespace host;
using namespace std::chrono_literals;

namespace
{

/** The test host notes it down once its own calls from inside the plug-in's have come back. */
bool isTold (const Plugin& plugin, int opcode)
{
    const auto calls = plugin.hostCalls();
    return std::any_of (calls.begin(), calls.end(), [=] (auto& call) { return call.opcode == opcode; });
}

bool isDisplayUpdated (const Plugin& plugin) { return isTold (plugin, vst2::audioMasterUpdateDisplay); }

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

TEST (HostAnswers, MaySelectAndRenameAllProgramsInTurn)
{
    for (const auto& name : builtPlugins())
    {
        Plugin plugin (name);
        const auto last = plugin.numPrograms() - 1;

        plugin.onNews = [&plugin, name, last]
        {
            thread_local bool isReadingNames = false;

            if (std::exchange (isReadingNames, true))
            {
                ADD_FAILURE() << name << " tells the host what that has just done, and would do so without end";
                std::_Exit (1);
            }

            for (int i = 0; i <= last; ++i)
            {
                plugin.setProgram (i);
                auto programName = plugin.programName();
                plugin.call (vst2::effSetProgramName, 0, 0, programName.data());
            }

            isReadingNames = false;
        };

        plugin.setProgram (last);
        plugin.setChunk (plugin.chunk());
        EXPECT_EQ (plugin.program(), last) << name;
        EXPECT_EQ (plugin.programName(), plugin.programName (last)) << name;
    }
}

TEST (HostAnswers, KeepNoOtherNewsFromTheHost)
{
    Plugin limiter ("Carvash");
    limiter.start (48000.0);
    limiter.clearHostCalls();
    const auto latency = limiter.latencySamples();
    limiter.onNews = [&] { limiter.start (96000.0); };
    limiter.setProgram (1);
    EXPECT_EQ (limiter.latencySamples(), 2 * latency);
    EXPECT_TRUE (isTold (limiter, vst2::audioMasterIOChanged));

    // The audio call has more news while the host hears of the first, and changes something itself.
    std::atomic<int> numNews { 0 };
    Plugin synth (TEST_SYNTH);
    synth.onNews = [&]
    {
        if (++numNews == 1)
            synth.process (64);

        synth.call (vst2::effSetProgramName, 0, 0, const_cast<char*> ("Sine"));
    };
    synth.typeParameter ("Fault", "Has news for the host");
    synth.process (64);

    for (int i = 0; i < 500 && numNews < 2; ++i)
        std::this_thread::sleep_for (10ms);

    EXPECT_EQ (numNews, 2);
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
