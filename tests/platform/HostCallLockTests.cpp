/*
 * Checks how a HostCallLock on another thread and the window thread exclude each other. The test's
 * thread plays the window thread: Stay marks it as busy inside the plugin, Leave as being in the
 * host. The counter "steps" shows who went first.
 */
#include "platform/vst2/HostCallLock.h"

#include <gtest/gtest.h>
#include <juce_events/juce_events.h>

#include <atomic>
#include <future>
#include <thread>

using namespace corvane;
using namespace std::chrono_literals;

namespace
{

/** This thread has the windows; nobody handles its events. */
struct HostCallLocks : testing::Test
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    std::atomic<int> steps { 0 };

    std::future<int> callOnAnotherThread (std::chrono::milliseconds duration = 0ms)
    {
        return std::async (std::launch::async, [this, duration]
        {
            // Locking twice on the same thread must not block. The result is the count seen after
            // locking, or -1 if it changed while the lock was held.
            const HostCallLock lock;
            const HostCallLock inner;
            const int stepsBefore = steps;
            std::this_thread::sleep_for (duration);
            return steps == stepsBefore ? stepsBefore : -1;
        });
    }
};

} // namespace

TEST_F (HostCallLocks, WaitForAWindowThreadThatIsBusy)
{
    // Declared outside the block, so that Stay ends before get() waits; inside it, both threads
    // would wait for each other.
    std::future<int> call;

    {
        const WindowThread::Stay isInside;
        call = callOnAnotherThread();
        EXPECT_EQ (call.wait_for (400ms), std::future_status::timeout);
        ++steps;
    }

    EXPECT_EQ (call.get(), 1);
}

TEST_F (HostCallLocks, DontWaitForOneThatIsInTheHost)
{
    const WindowThread::Stay isInside;
    const WindowThread::Leave isInTheHost;
    EXPECT_EQ (callOnAnotherThread().get(), 0);
}

TEST_F (HostCallLocks, KeepTheWindowThreadOutMeanwhile)
{
    auto call = callOnAnotherThread (300ms);
    std::this_thread::sleep_for (100ms);

    // The other thread holds the lock for 300 ms, so Stay, begun after about 100, has to wait.
    // Otherwise the step would fall into the sleep and give -1.
    const WindowThread::Stay isInside;
    ++steps;
    EXPECT_EQ (call.get(), 0);
}
