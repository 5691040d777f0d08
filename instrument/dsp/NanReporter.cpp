/*
 * Reporters count bad numbers without a lock. The first count links a reporter into a shared list,
 * which logNewCounts later walks to write the counts that have changed.
 */
#include "NanReporter.h"

#include <algorithm>

namespace fennik
{

namespace
{

std::atomic<int> lastOrder { 0 };
std::atomic<NanReporter*> newestReporter { nullptr }; ///< of those that ever counted anything

} // namespace

bool NanReporter::checkBuffer (float* samples, std::size_t numSamples) noexcept
{
    int numBad = 0;

    for (std::size_t i = 0; i < numSamples; ++i)
        numBad += isFinite (samples[i]) ? 0 : 1;

    if (numBad == 0)
        return false;

    std::replace_if (samples, samples + numSamples, [] (float x) { return ! isFinite (x); }, 0.0f);
    countCall();
    return true;
}

void NanReporter::countCall() noexcept
{
    // Only the call that raises the count from 0 goes on, so a reporter enters the list once.
    if (count++ > 0)
        return;

    order = ++lastOrder;
    next = newestReporter;

    // A failed exchange stores the head it found in next, so the retry links to that one.
    while (! newestReporter.compare_exchange_weak (next, this)) {}
}

void NanReporter::logNewCounts()
{
    for (auto* reporter = newestReporter.load(); reporter != nullptr; reporter = reporter->next)
    {
        const std::int64_t counted = reporter->count;

        if (reporter->loggedCount.exchange (counted) != counted)
            juce::Logger::writeToLog (juce::String (reporter->name) + " order: " + juce::String (reporter->order)
                                      + " count:" + juce::String (counted));
    }
}

} // namespace fennik
