/*
 * Handles borrow buffers from a lock-free linked list by flipping an entry's flag; entries are
 * only added until the last removeUser() frees them.
 */
#include "ScratchBuffer.h"

namespace corvane
{

namespace
{
constexpr int initialEntries = 8;
constexpr int handlesPerBlock = 5; // both sides of a mono effect, the crossfade's copy and what an effect borrows beside them
} // namespace

ScratchBufferList& ScratchBufferList::getInstance()
{
    static ScratchBufferList instance;
    return instance;
}

ScratchBufferList::Entry& ScratchBufferList::addEntry (bool isFree)
{
    auto* entry = new Entry;
    entry->isFree = isFree;
    entry->next = first.load();

    // A failed exchange puts the current head into entry->next, so the empty loop retries with the
    // right link.
    while (! first.compare_exchange_weak (entry->next, entry))
    {
    }

    ++numEntries;
    return *entry;
}

void ScratchBufferList::addUser()
{
    // Hosts run as many blocks at a time as there are cores.
    const auto simultaneousBlocks = std::min (++numUsers, juce::SystemStats::getNumCpus());

    // One user gets 8 entries, though 5 would do; two users on two or more cores get 10.
    while (numEntries < std::max (initialEntries, simultaneousBlocks * handlesPerBlock))
        addEntry (true);
}

void ScratchBufferList::removeUser()
{
    if (--numUsers > 0)
        return;

    // No handle may be alive here, since it refers into its entry.
    for (auto* entry = first.exchange (nullptr); entry != nullptr; --numEntries)
        delete std::exchange (entry, entry->next);
}

ScratchBufferList::Entry& ScratchBufferList::claim()
{
    // The plain load skips taken entries cheaply; the exchange lets one thread win, and its
    // acquire pairs with the release in ~ScratchBuffer().
    for (auto* entry = first.load (std::memory_order_acquire); entry != nullptr; entry = entry->next)
        if (entry->isFree.load (std::memory_order_relaxed) && entry->isFree.exchange (false, std::memory_order_acquire))
            return *entry;

    return addEntry (false);
}

ScratchBuffer::ScratchBuffer (int numChannels, int numSamples)
    : entry (ScratchBufferList::getInstance().claim()), buffer (entry.buffer)
{
    // Shrinking keeps the memory: 2 x 512 samples fit a new entry without allocating.
    if (buffer.getNumChannels() != numChannels || buffer.getNumSamples() != numSamples)
        buffer.setSize (numChannels, numSamples, false, false, true);
}

ScratchBuffer::ScratchBuffer (const juce::AudioBuffer<float>& source)
    : ScratchBuffer (source.getNumChannels(), source.getNumSamples())
{
    for (int channel = 0; channel < source.getNumChannels(); ++channel)
        buffer.copyFrom (channel, 0, source, channel, 0, source.getNumSamples());
}

} // namespace corvane
