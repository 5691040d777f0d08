#pragma once

#include <juce_events/juce_events.h>

namespace corvane
{

/** Tells whether the thread with the windows is in our code.

    With an open editor that is a thread of the host's, and it may wait for a call that the host makes on another one. Only
    while it is outside can that call go on without it, and then it doesn't come back in before the call is done.
*/
class WindowThread
{
public:
    /** While one lives, its thread is in our code, or outside: in a call to the host. They may stand in each other. */
    class Stay
    {
    public:
        explicit Stay (bool isInside) : wasInside (move (isInside)) {}
        ~Stay() { move (wasInside); }

    private:
        const bool wasInside;
    };

    /** Returns where the calling thread was. On its way in it waits for who keeps it out. */
    static bool move (bool toInside);

    /** False while the thread is in our code, or kept out by another call. */
    static bool tryToKeepOut();
    static void letIn();
};

/** Holds the message thread, or keeps it out of our code, while a host's call is answered on another one. */
class HostCallLock
{
public:
    HostCallLock();
    ~HostCallLock();

private:
    const juce::MessageManager::Lock lock; // leaves when it is destroyed
    bool keepsWindowsOut = false;
};

} // namespace corvane
