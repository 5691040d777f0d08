#include "MakeSound.h"
#include "tests/host/Editor.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <dlfcn.h>
#include <future>
#include <mutex>
#include <thread>

using namespace host;
using namespace std::chrono_literals;

namespace
{

void expectToEnd (std::future<void>& thread, const std::string& name)
{
    if (thread.wait_for (60s) == std::future_status::timeout)
    {
        ADD_FAILURE() << name << " hangs, and would keep this test from its end";
        std::_Exit (1);
    }

    thread.get();
}

/** For a host that answers like this. The library stays. */
vst2::AEffect* makeEffect (const std::string& path, vst2::audioMasterCallback host)
{
    auto* const library = dlopen (path.c_str(), RTLD_NOW);
    return reinterpret_cast<vst2::AEffect* (*) (vst2::audioMasterCallback)> (dlsym (library, "VSTPluginMain")) (host);
}

std::recursive_mutex onlyLock;

/** A host that does one thing at a time. */
vst2::VstIntPtr answerUnderLock (vst2::AEffect*, vst2::VstInt32 opcode, vst2::VstInt32, vst2::VstIntPtr, void*, float)
{
    const std::lock_guard<std::recursive_mutex> lock (onlyLock);
    return opcode == vst2::audioMasterVersion ? kVstVersion : 0;
}

std::atomic<bool> isPlaying { false }, isClosed { false };

/** A host that removes an effect as soon as that has something new to show, but not while it plays. */
vst2::VstIntPtr answerByClosing (vst2::AEffect* effect, vst2::VstInt32 opcode, vst2::VstInt32, vst2::VstIntPtr, void*, float)
{
    if (opcode == vst2::audioMasterUpdateDisplay)
    {
        while (isPlaying)
            std::this_thread::sleep_for (1ms);

        effect->dispatcher (effect, vst2::effClose, 0, 0, nullptr, 0.0f);
        isClosed = true;
    }

    return opcode == vst2::audioMasterVersion ? kVstVersion : 0;
}

} // namespace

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
            expectToEnd (thread, name);
    }
}

TEST (HostThreads, RestoreAStateWhileTheUserMovesAKnob)
{
    Plugin plugin ("Zindle");
    plugin.onAutomate = [] { std::this_thread::sleep_for (500us); }; // the host takes its time
    std::vector<std::vector<char>> states;

    for (const auto drive : { 0.1f, 0.9f })
    {
        plugin.setParameter ("Drive", drive);
        states.push_back (plugin.chunk());
    }

    std::atomic<bool> isOver { false };
    auto user = std::async (std::launch::async, [&]
    {
        Editor editor (plugin);

        for (int i = 0; i < 5; ++i)
            editor.drag (57, 120, 57, i % 2 == 0 ? 60 : 180);

        isOver = true;
    });

    auto project = std::async (std::launch::async, [&]
    {
        for (size_t i = 0; ! isOver; ++i)
            plugin.setChunk (states[i % 2]);
    });

    expectToEnd (user, "Zindle");
    expectToEnd (project, "Zindle");
}

TEST (HostThreads, HearOnlyOfWhatTheyHaveChanged)
{
    std::atomic<int> numStrays { 0 };
    std::vector<std::future<void>> threads;

    for (int i = 0; i < 3; ++i)
        threads.push_back (std::async (std::launch::async, [&]
        {
            Plugin plugin ("Zindle");
            const auto owner = std::this_thread::get_id();
            plugin.onAutomate = [&]
            {
                numStrays += std::this_thread::get_id() != owner;
                std::this_thread::sleep_for (100us);
            };

            for (int program = 0; program < 100; ++program)
                plugin.setProgram (program % plugin.numPrograms());
        }));

    for (auto& thread : threads)
        expectToEnd (thread, "Zindle");

    EXPECT_EQ (numStrays, 0);
}

TEST (HostThreads, CloseAnEffectFromInsideItsCall)
{
    const auto expectToClose = [] (const std::string& path, auto&& change)
    {
        const Plugin other (path);
        isClosed = false;
        change (*makeEffect (path, answerByClosing));

        auto closing = std::async (std::launch::async, [] { while (! isClosed) std::this_thread::sleep_for (1ms); });
        expectToEnd (closing, path);
    };

    expectToClose (pluginFolder() + "/Zindle.so", [] (auto& effect) { effect.dispatcher (&effect, vst2::effSetProgram, 0, 1, nullptr, 0.0f); });

    // On the effect's own thread
    expectToClose (TEST_SYNTH, [] (auto& effect)
    {
        float samples[64] {};
        float* outputs[] { samples, samples };
        effect.setParameter (&effect, 0, 1.0f); // has news for the host
        isPlaying = true;
        effect.processReplacing (&effect, outputs, outputs, 64);
        isPlaying = false;
    });
}

TEST (HostThreads, LoadASongUnderTheHostsOnlyLock)
{
    for (const auto& name : { "Zindle", "Fennik", "Carvash" }) // which tells its latency when it is switched on
    {
        auto loading = std::async (std::launch::async, [&]
        {
            const std::lock_guard<std::recursive_mutex> lock (onlyLock);
            std::vector<vst2::AEffect*> effects;

            for (int i = 0; i < 3; ++i)
            {
                auto* effect = effects.emplace_back (makeEffect (pluginFolder() + "/" + name + ".so", answerUnderLock));
                void* state = nullptr;
                const auto size = effect->dispatcher (effect, vst2::effGetChunk, 0, 0, &state, 0.0f);
                effect->dispatcher (effect, vst2::effSetProgram, 0, 1, nullptr, 0.0f);
                effect->dispatcher (effect, vst2::effSetChunk, 0, size, state, 0.0f);
                effect->dispatcher (effect, vst2::effMainsChanged, 0, 1, nullptr, 0.0f);
                std::this_thread::sleep_for (50ms); // in which a thread of ours may begin to call the host
            }

            for (auto* effect : effects)
                effect->dispatcher (effect, vst2::effClose, 0, 0, nullptr, 0.0f);
        });

        expectToEnd (loading, name);
    }
}
