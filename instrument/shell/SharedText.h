#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** A text that the message thread sets and the host may read on any thread. */
class SharedText
{
public:
    void set (const juce::String& newText)
    {
        const juce::SpinLock::ScopedLockType scopedLock (lock);
        text = newText;
    }

    juce::String get() const
    {
        const juce::SpinLock::ScopedLockType scopedLock (lock);
        return text;
    }

private:
    juce::SpinLock lock;
    juce::String text;
};

} // namespace fennik
