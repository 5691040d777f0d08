#include "Sample.h"

namespace fennik
{

/** Samples without a holder, linked to one another. Pushing is all that the audio thread does. */
static std::atomic<Sample*> unusedSamples { nullptr };

Sample::Sample (juce::String pathOfFile, std::shared_ptr<const SampleData> audio)
    : path (std::move (pathOfFile)), start (0), end (audio->getLengthInSamples()), data (std::move (audio))
{
}

void Sample::lastReferenceDropped()
{
    nextUnused = unusedSamples.load (std::memory_order_relaxed);

    while (! unusedSamples.compare_exchange_weak (nextUnused, this, std::memory_order_release, std::memory_order_relaxed))
    {
    }
}

void Sample::freeUnused()
{
    for (auto* sample = unusedSamples.exchange (nullptr, std::memory_order_acquire); sample != nullptr;)
        delete std::exchange (sample, sample->nextUnused);
}

} // namespace fennik
