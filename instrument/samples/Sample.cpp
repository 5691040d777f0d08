/*
 * Builds samples from shared audio and defers their deletion. When the last reference goes, a
 * sample links itself into a global list without a lock or an allocation; freeUnused() later takes
 * the list and deletes it.
 */
#include "Sample.h"

namespace fennik
{

/** Samples without a holder, linked to one another. Pushing is all that the audio thread does. */
static std::atomic<Sample*> unusedSamples { nullptr };

static std::vector<Sample::Channel> getAllChannels (const std::shared_ptr<const SampleData>& data)
{
    std::vector<Sample::Channel> channels;

    for (int i = 0; i < data->getNumChannels(); ++i)
        channels.push_back ({ data, i, 0 });

    return channels;
}

Sample::Sample (juce::String pathOfFile, std::vector<Channel> audio, juce::int64 lengthInSamples)
    : path (std::move (pathOfFile)), start (0), end (lengthInSamples), channels (std::move (audio)), length (lengthInSamples)
{
}

Sample::Sample (juce::String pathOfFile, const std::shared_ptr<const SampleData>& data)
    : Sample (std::move (pathOfFile), getAllChannels (data), data->getLengthInSamples())
{
}

void Sample::lastReferenceDropped()
{
    nextUnused = unusedSamples.load (std::memory_order_relaxed);

    // A failed exchange puts the current head into nextUnused, so the next try links to the right
    // sample.
    while (! unusedSamples.compare_exchange_weak (nextUnused, this, std::memory_order_release, std::memory_order_relaxed))
    {
    }
}

void Sample::freeUnused()
{
    // The whole list is taken in one step, and each link is read before its sample is deleted.
    for (auto* sample = unusedSamples.exchange (nullptr, std::memory_order_acquire); sample != nullptr;)
        delete std::exchange (sample, sample->nextUnused);
}

} // namespace fennik
