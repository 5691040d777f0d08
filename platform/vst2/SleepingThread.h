#pragma once

#include "HostCallLock.h"

#include <juce_events/juce_events.h>
#include <juce_events/native/juce_linux_EventLoopInternal.h>

#include <chrono>
#include <poll.h>
#include <sys/eventfd.h>
#include <thread>
#include <unistd.h>

namespace juce
{

/** What JUCE's message thread stands on: a thread whose sleep ends with the next event.

    JUCE looks for events a thousand times a second, in each effect that a host has loaded. A project with all of them would
    keep a quarter of a core busy before it plays a note.
*/
class SleepingThread : public Thread
{
public:
    using Thread::Thread;
    ~SleepingThread() override { close (wakeUp); }

    /** Whether there is one that runs, and whether this is it. The last effect's removal waits for the thread while it holds JUCE's
        lock around it, so nobody may ask the thread itself.
    */
    static bool isActive() noexcept         { return isStarted; }
    static bool isThisThread() noexcept     { return dynamic_cast<SleepingThread*> (getCurrentThread()) != nullptr; }

    bool startThread (Priority priority)
    {
        isStarted = true;
        return Thread::startThread (priority);
    }

    /** JUCE asks for a millisecond. */
    void sleep (int)
    {
        constexpr auto untilNewSourcesAreNoticed = 100;

        std::vector<pollfd> sources { { wakeUp, POLLIN, 0 } };

        for (auto source : LinuxEventLoopInternal::getRegisteredFds())
            sources.push_back ({ source, POLLIN, 0 });

        corvane::WindowThread::move (false);
        poll (sources.data(), sources.size(), untilNewSourcesAreNoticed);

        eventfd_t unused;
        eventfd_read (wakeUp, &unused);
    }

    /** JUCE asks before each look at the events. */
    bool threadShouldExit() const
    {
        const bool ends = Thread::threadShouldExit();
        corvane::WindowThread::move (! ends);
        return ends;
    }

    bool stopThread (int timeOutMilliseconds)
    {
        signalThreadShouldExit();
        eventfd_write (wakeUp, 1);

        // JUCE looks every two milliseconds whether it has ended, which takes longer than all else when an effect is made.
        for (int i = 0; i < 100 && isThreadRunning(); ++i)
            std::this_thread::sleep_for (std::chrono::microseconds (20));

        const auto hasStopped = Thread::stopThread (timeOutMilliseconds);
        isStarted = ! hasStopped;
        return hasStopped;
    }

private:
    static inline std::atomic<bool> isStarted { false };
    const int wakeUp = eventfd (0, EFD_NONBLOCK | EFD_CLOEXEC);
};

} // namespace juce
