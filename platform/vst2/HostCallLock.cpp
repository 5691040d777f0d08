/*
 * Hands out two locks and remembers for each thread which of them it has. hold() takes and gives
 * back until the thread has what is wanted; leave() gives up all of it for a call to the host, and
 * comeBack() takes it again. HostCallLock pins the windows' lock: until it ends, hold() and
 * leave() change nothing on its thread.
 */
#include "HostCallLock.h"

#include <juce_events/juce_events.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <utility>

namespace corvane
{

namespace
{

/** Serves threads in the order in which they come, so that a host that saves a hundred effects in a row doesn't keep its window waiting.
    Who is away for a moment comes back first. The process may end while somebody waits.
*/
class QueueLock
{
public:
    void lock()
    {
        const auto number = numWhoCame++;

        // isTaken is tried only by the thread whose number is up. While somebody is away, that
        // thread first holds back for up to 99 rests, about 2 ms or more, then tries regardless.
        for (int patience = 100; number != numServed || (numAway > 0 && --patience > 0) || isTaken.exchange (true);)
            rest();

        ++numServed;
    }

    void unlock()    { isTaken = false; }

    void leave()
    {
        // Counted before the lock is free, so that the next in line already sees it.
        ++numAway;
        unlock();
    }

    void comeBack()
    {
        while (isTaken.exchange (true))
            rest();

        --numAway;
    }

private:
    static void rest()    { std::this_thread::sleep_for (std::chrono::microseconds (20)); }

    std::atomic<unsigned> numWhoCame { 0 }, numServed { 0 };
    std::atomic<int> numAway { 0 };
    std::atomic<bool> isTaken { false };
};

QueueLock changeLock, windowsLock; // always in this order

thread_local int heldHere = 0;
thread_local bool staysHeld = false;

} // namespace

int WindowThread::held() noexcept { return heldHere; }

int WindowThread::leave()
{
    if (staysHeld)
        return nothing;

    const auto before = std::exchange (heldHere, nothing);

    if ((before & windows) != 0)
        windowsLock.unlock();

    if ((before & messageThread) != 0)
        changeLock.leave();

    return before;
}

void WindowThread::comeBack (int before)
{
    if ((before & messageThread) != 0)
        changeLock.comeBack();

    if ((before & windows) != 0)
        windowsLock.lock();

    heldHere |= before;
}

int WindowThread::hold (int wanted)
{
    if (staysHeld)
        return heldHere;

    const auto before = std::exchange (heldHere, wanted);
    // With 2 held and 3 wanted, given is 0 and taken is 1: only windowsLock is locked.
    const auto given = before & ~wanted, taken = wanted & ~before;

    if ((given & windows) != 0)
        windowsLock.unlock();

    if ((given & messageThread) != 0)
        changeLock.unlock();

    if ((taken & messageThread) != 0)
        changeLock.lock();

    if ((taken & windows) != 0)
        windowsLock.lock();

    return before;
}

bool HostCallLock::mayTouchWindows()
{
    const auto* messages = juce::MessageManager::getInstanceWithoutCreating();
    return WindowThread::isInside() || (messages != nullptr && messages->isThisTheMessageThread());
}

HostCallLock::HostCallLock() : isNeeded (! mayTouchWindows())
{
    if (! isNeeded)
        return;

    WindowThread::hold (heldHere | WindowThread::windows);
    // Set after hold(), which does nothing once this is true.
    staysHeld = true;
}

HostCallLock::~HostCallLock()
{
    if (! isNeeded)
        return;

    // Cleared first, or hold() would return early and windowsLock would stay taken.
    staysHeld = false;
    WindowThread::hold (heldHere & ~WindowThread::windows);
}

} // namespace corvane
