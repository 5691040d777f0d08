#pragma once

#include <juce_events/juce_events.h>

#include <thread>

namespace corvane
{

/** Holds the message thread while a host's call is answered on another one.

    With an open editor it is the host's own thread, which may be waiting for this very call. So the call goes on without
    the lock after a while: a thread that has been away for so long is not in our code.
*/
class HostCallLock
{
public:
    HostCallLock()
    {
        if (juce::MessageManager::existsAndIsLockedByCurrentThread())
            return;

        juce::WaitableEvent hasLock;
        std::thread patience ([&]
        {
            if (! hasLock.wait (longestWaitMs))
                lock.abort();
        });

        lock.tryEnter();
        hasLock.signal();
        patience.join();
    }

private:
    static constexpr int longestWaitMs = 500;

    const juce::MessageManager::Lock lock; // leaves when it is destroyed
};

} // namespace corvane
