#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

namespace corvane
{

/** The process-wide pool behind ScratchBuffer. Entries are claimed and returned without a lock, and stay until the last processor
    goes. The end of the process leaves them alone: hosts may call exit() while audio still runs.
*/
class ScratchBufferList
{
public:
    struct Entry
    {
        juce::AudioBuffer<float> buffer { 2, 44100 };
        std::atomic<bool> isFree { true };
        Entry* next = nullptr;
    };

    static ScratchBufferList& getInstance();

    /** Makes sure that audio threads find free buffers; each processor calls it once when it is built. */
    void addUser();
    void removeUser();

    /** Allocates only when every entry is in use. */
    Entry& claim();

    int getNumEntries() const noexcept { return numEntries; }

private:
    ScratchBufferList() = default;

    Entry& addEntry (bool isFree);

    std::atomic<Entry*> first { nullptr };
    std::atomic<int> numEntries { 0 }, numUsers { 0 };
};

/** A temporary buffer for one block hook, borrowed from the pool for the handle's lifetime. */
class ScratchBuffer
{
public:
    /** The contents are undefined. */
    ScratchBuffer (int numChannels, int numSamples);

    explicit ScratchBuffer (const juce::AudioBuffer<float>& source);
    ~ScratchBuffer() { entry.isFree.store (true, std::memory_order_release); }

private:
    ScratchBufferList::Entry& entry;

public:
    juce::AudioBuffer<float>& buffer;

    JUCE_DECLARE_NON_COPYABLE (ScratchBuffer)
};

} // namespace corvane
