/*
 * Runs each case's action under a watch of its own and checks the reported faults; a second thread
 * holds a mutex meanwhile, for the case that has to wait.
 */
#include "tests/host/RealtimeWatch.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

using host::RealtimeWatch;

TEST (RealtimeWatch, SeesWhatMakesAudioLate)
{
    if (! RealtimeWatch::canSee())
        GTEST_SKIP() << "a sanitizer stands in the way";

    const auto pause = [] { std::this_thread::sleep_for (std::chrono::milliseconds (50)); };

    std::mutex free, taken;
    std::atomic<bool> isTaken { false };
    std::thread owner ([&]
    {
        std::lock_guard<std::mutex> lock (taken);
        isTaken = true;
        pause();
    });

    // From here the owner keeps its lock for about 50 ms, within which the second case must try to
    // take it.
    while (! isTaken)
        std::this_thread::yield();

    // Both are made before a watch starts, so the cases see just the later growth of the string
    // and the release of the array.
    std::string text;
    auto memory = std::make_unique<int[]> (100);

    struct { const char* fault; std::function<void()> action; } const cases[] {
        { "", [&] { std::lock_guard<std::mutex> lock (free); } },
        { "pthread_mutex_lock", [&] { std::lock_guard<std::mutex> lock (taken); } },
        { "malloc", [&] { text.assign (1000, 'x'); } },
        { "free", [&] { memory.reset(); } },
        { "nanosleep", pause },
        { "fopen", [] { std::ifstream file ("/dev/null"); } },
    };

    for (auto& [name, action] : cases)
    {
        std::set<std::string> faults;

        {
            // The watch fills the set when it is destroyed, hence the scope.
            const RealtimeWatch watch (faults);
            action();
        }

        const auto isExpected = [expected = std::string (name)] (auto& fault) { return fault.compare (0, expected.size(), expected) == 0; };
        EXPECT_EQ (std::any_of (faults.begin(), faults.end(), isExpected), *name != 0) << name;
    }

    owner.join();
}
