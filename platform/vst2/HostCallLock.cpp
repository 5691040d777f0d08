#include "HostCallLock.h"

#include <juce_events/juce_events.h>

#include <condition_variable>
#include <mutex>
#include <utility>

namespace corvane
{

namespace
{

std::mutex mutex;
std::condition_variable someoneMoved;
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
        someoneMoved.wait (guard, [] { return ! isKeptOut || thisThreadKeepsOut; });

    numInside += toInside ? 1 : -1;
    guard.unlock();
    someoneMoved.notify_all();
    return wasInside;
}

bool HostCallLock::mayTouchWindows()
{
    const auto* messages = juce::MessageManager::getInstanceWithoutCreating();
    return thisThreadKeepsOut || (messages != nullptr && messages->isThisTheMessageThread());
}

HostCallLock::HostCallLock() : isNeeded (! mayTouchWindows())
{
    if (! isNeeded)
        return;

    std::unique_lock<std::mutex> guard (mutex);
    someoneMoved.wait (guard, [] { return numInside == (thisThreadIsInside ? 1 : 0) && ! isKeptOut; });
    isKeptOut = thisThreadKeepsOut = true;
}

HostCallLock::~HostCallLock()
{
    if (! isNeeded)
        return;

    {
        const std::lock_guard<std::mutex> guard (mutex);
        isKeptOut = thisThreadKeepsOut = false;
    }

    someoneMoved.notify_all();
}

} // namespace corvane
