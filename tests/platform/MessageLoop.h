#pragma once

#include <juce_events/juce_events.h>

namespace juce
{
bool dispatchNextMessageOnSystemQueue (bool returnIfNoPendingMessages);
}

/** Lets timers and messages do their work on the test's own thread, until something has happened or for this long. */
template <class Condition>
bool runMessageLoopUntil (int milliseconds, Condition&& hasHappened)
{
    const auto end = juce::Time::getMillisecondCounter() + (juce::uint32) milliseconds;

    while (! hasHappened() && juce::Time::getMillisecondCounter() < end)
        if (! juce::dispatchNextMessageOnSystemQueue (true))
            juce::Thread::sleep (1);

    return hasHappened();
}

inline void runMessageLoop (int milliseconds)    { runMessageLoopUntil (milliseconds, [] { return false; }); }
