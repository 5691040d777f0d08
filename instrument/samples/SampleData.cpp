/*
 * Keeps sample audio as padded float buffers, one per channel, and shares it across the process
 * through a cache of weak references. The cache is searched under one short lock, while the
 * reading itself runs under the lock of the single entry, so a slow file holds up only those who
 * want the same one.
 */
#include "SampleData.h"

#include <map>
#include <mutex>

namespace fennik
{

SampleData::SampleData (int numChannels, juce::int64 numFrames) : channels ((size_t) numChannels)
{
    setLength (numFrames);
}

void SampleData::setLength (juce::int64 numFrames)
{
    // The old rear guard is cut off before growing again: from 100 frames to 50, 32 + 50 floats
    // stay and zeros fill up to 114.
    const auto kept = (size_t) (guardFrames + std::min (length, numFrames)), all = (size_t) (numFrames + 2 * guardFrames);

    for (auto& channel : channels)
    {
        channel.resize (std::min (channel.size(), kept));
        channel.resize (all, 0.0f);
    }

    length = numFrames;
}

void SampleData::freeUnused()
{
    for (auto& channel : channels)
        channel.shrink_to_fit();
}

namespace
{

struct CacheEntry
{
    std::mutex reading;
    std::weak_ptr<const SampleData> data;
};

/** Holds nothing alive: an entry counts for as long as somebody plays or loads its data. */
class SampleDataCache
{
public:
    std::shared_ptr<CacheEntry> find (const juce::String& key)
    {
        const std::lock_guard<std::mutex> guard (lock);

        if (entries.size() > sizeToTidy)
            tidy();

        auto& entry = entries[key];

        if (entry == nullptr)
            entry = std::make_shared<CacheEntry>();

        return entry;
    }

private:
    void tidy()
    {
        // A count of 1 means that no thread is between find and its reading.
        for (auto entry = entries.begin(); entry != entries.end();)
            entry = entry->second.use_count() == 1 && entry->second->data.expired() ? entries.erase (entry) : std::next (entry);

        // With 150 entries left, the next tidying waits for more than 400.
        sizeToTidy = 2 * entries.size() + 100;
    }

    std::mutex lock;
    std::map<juce::String, std::shared_ptr<CacheEntry>> entries;
    size_t sizeToTidy = 100;
};

} // namespace

std::shared_ptr<const SampleData> findOrReadSampleData (const juce::String& key, const std::function<std::unique_ptr<SampleData>()>& read)
{
    static SampleDataCache cache;

    const auto entry = cache.find (key);
    const std::lock_guard<std::mutex> guard (entry->reading);

    if (auto data = entry->data.lock())
        return data;

    std::shared_ptr<const SampleData> data = read();
    entry->data = data;
    return data;
}

} // namespace fennik
