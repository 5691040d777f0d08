/*
 * Tests that destroying a Worker ends its thread soon if the work asks its owner or can be woken,
 * and otherwise leaves the thread to finish alone, unable to tell the owner anything.
 */
#include "platform/threads/Worker.h"

#include <gtest/gtest.h>

#include <chrono>

using namespace corvane;
using namespace std::chrono_literals;

TEST (Worker, EndsWithItsOwnerOrIsLeftToItself)
{
    struct { const char* name; bool heeds, wakes; } const cases[] = { { "asks whether to stop", true, false }, { "is woken", false, true }, { "does neither", false, false } };

    for (const auto& [name, heeds, wakes] : cases)
    {
        // Shared, as work that was left to itself still uses these after its Worker is gone.
        const auto hasEnded = std::make_shared<std::atomic<bool>> (false), isAwake = std::make_shared<std::atomic<bool>> (false);
        const auto start = std::chrono::steady_clock::now();
        bool wasTold = false;

        {
            const auto work = [&wasTold, heedsOwner = heeds, hasEnded, isAwake] (Worker::Owner& owner)
            {
                // Unheeded, this takes at least 100 times 10 ms, well beyond the 500 ms that the
                // Worker's end may take below.
                for (int i = 0; i < 100 && ! *isAwake && ! (heedsOwner && owner.isGone()); ++i)
                    std::this_thread::sleep_for (10ms);

                owner.tell ([&] { wasTold = true; });
                *hasEnded = true;
            };

            const Worker worker (work, wakes ? std::function<void()> ([isAwake] { *isAwake = true; }) : nullptr);
        }

        EXPECT_LT (std::chrono::steady_clock::now() - start, 500ms) << name;
        // Only the work that does neither is still running here; the loop below gives it about
        // three seconds more.
        EXPECT_EQ (*hasEnded, heeds || wakes) << name;

        for (int i = 0; i < 300 && ! *hasEnded; ++i)
            std::this_thread::sleep_for (10ms);

        EXPECT_TRUE (*hasEnded) << name;
        EXPECT_FALSE (wasTold) << name << ": the owner was gone";
    }
}

TEST (Worker, TellsItsOwnerWhatItHasFound)
{
    std::atomic<int> found { 0 };
    const Worker worker ([&] (Worker::Owner& owner) { owner.tell ([&] { found = 42; }); });

    for (int i = 0; i < 300 && found == 0; ++i)
        std::this_thread::sleep_for (10ms);

    EXPECT_EQ (found, 42);
}
