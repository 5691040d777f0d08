#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <functional>

namespace corvane
{

/** Hands every processed block of a delay to its open editor, which draws the output as a live waveform. */
struct ThumbnailSource
{
    using Callback = std::function<void (const juce::AudioBuffer<float>&)>;

    /** The editor's side: once this returns, the callback that was set before runs no more. */
    void setCallback (Callback newCallback)
    {
        const juce::SpinLock::ScopedLockType holder (lock);
        std::swap (callback, newCallback);
    }

    /** The audio thread's side, at the end of each block. It never waits: a block that meets a taken lock isn't shown. */
    void send (const juce::AudioBuffer<float>& block)
    {
        const juce::SpinLock::ScopedTryLockType holder (lock);

        if (holder.isLocked() && callback != nullptr)
            callback (block);
    }

    /** Held while the callback runs. */
    juce::SpinLock lock;

private:
    Callback callback;
};

} // namespace corvane
