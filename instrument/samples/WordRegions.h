#pragma once

#include "MultiSampleSet.h"

#include <algorithm>

namespace fennik
{

/** The parts of a set's file that its zones play as bare words. Where zones overlap, they share one region, which is held once. */
class WordRegions
{
public:
    struct Region
    {
        juce::int64 start, end; ///< bytes in the file
    };

    /** Before the first call of find(). */
    void add (const Zone& zone)
    {
        if (zone.source != Zone::Source::wordsInSet)
            return;

        regions.push_back ({ zone.byteOffset, zone.byteOffset + zone.byteCount });

        if (zone.rightByteOffset.has_value())
            regions.push_back ({ *zone.rightByteOffset, *zone.rightByteOffset + zone.byteCount });
    }

    void join()
    {
        std::sort (regions.begin(), regions.end(), [] (auto& a, auto& b) { return a.start < b.start; });
        std::vector<Region> joined;

        for (auto& region : regions)
        {
            if (joined.empty() || region.start >= joined.back().end)
                joined.push_back (region);
            else
                joined.back().end = std::max (joined.back().end, region.end);
        }

        regions = std::move (joined);
    }

    /** The one that holds this byte of a zone. */
    const Region& find (juce::int64 byteOffset) const
    {
        return *std::prev (std::upper_bound (regions.begin(), regions.end(), byteOffset, [] (auto offset, auto& region) { return offset < region.start; }));
    }

private:
    std::vector<Region> regions;
};

} // namespace fennik
