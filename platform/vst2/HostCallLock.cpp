#include "HostCallLock.h"

#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

namespace corvane
{

namespace
{

std::mutex mutex;
std::condition_variable someoneLeft;
int numInside = 0;
bool isKeptOut = false;

thread_local bool thisThreadIsInside = false, thisThreadKeepsOut = false;

} // namespace

bool WindowThread::move (bool toInside)
{
    const bool wasInside = std::exchange (thisThreadIsInside, toInside);

    if (wasInside == toInside)
        return wasInside;

    std::unique_lock<std::mutex> guard (mutex);

    if (toInside)
        someoneLeft.wait (guard, [] { return ! isKeptOut || thisThreadKeepsOut; });

    numInside += toInside ? 1 : -1;
    return wasInside;
}

bool WindowThread::tryToKeepOut()
{
    const std::lock_guard<std::mutex> guard (mutex);
    return numInside == 0 && ! std::exchange (isKeptOut, true);
}

void WindowThread::letIn()
{
    {
        const std::lock_guard<std::mutex> guard (mutex);
        isKeptOut = false;
    }

    someoneLeft.notify_all();
}

HostCallLock::HostCallLock()
{
    if (juce::MessageManager::existsAndIsLockedByCurrentThread() || thisThreadKeepsOut)
        return;

    constexpr int longestTimeBetweenEventsMs = 100;

    juce::WaitableEvent isDone;
    std::thread watch ([&]
    {
        while (! keepsWindowsOut && ! isDone.wait (longestTimeBetweenEventsMs))
            keepsWindowsOut = WindowThread::tryToKeepOut();

        if (keepsWindowsOut)
            lock.abort();
    });

    lock.tryEnter();
    isDone.signal();
    watch.join();
    thisThreadKeepsOut = keepsWindowsOut;
}

HostCallLock::~HostCallLock()
{
    if (! keepsWindowsOut)
        return;

    thisThreadKeepsOut = false;
    WindowThread::letIn();
}

} // namespace corvane
