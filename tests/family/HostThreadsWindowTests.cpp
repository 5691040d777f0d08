#include "MakeSound.h"
#include "tests/host/Editor.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <future>

using namespace host;
using namespace std::chrono_literals;

TEST (HostThreads, OpenUseAndCloseEffectsAtTheSameTime)
{
    for (const auto& name : builtPlugins())
    {
        Plugin plugin (name);

        // A window, with an effect that comes and goes; two threads that load and remove others; one that saves.
        const std::pair<int, std::function<void (int)>> tasks[] {
            { 3, [&] (int) { Plugin other (name); Editor editor (other); editor.idle (20); } },
            { 50, [&] (int i) { Plugin other (name); other.setProgram (i % other.numPrograms()); } },
            { 50, [&] (int) { Plugin other (name); makeSound (other, 100); } },
            { 100, [&] (int) { plugin.setChunk (plugin.chunk()); } },
        };

        std::vector<std::future<void>> threads;

        for (auto& [rounds, task] : tasks)
            threads.push_back (std::async (std::launch::async, [rounds = rounds, &task = task]
            {
                for (int i = 0; i < rounds; ++i)
                    task (i);
            }));

        for (auto& thread : threads)
        {
            if (thread.wait_for (60s) == std::future_status::timeout)
            {
                ADD_FAILURE() << name << " hangs, and would keep this test from its end";
                std::_Exit (1);
            }

            thread.get();
        }
    }
}
