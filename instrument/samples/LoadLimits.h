#pragma once

#include "SampleData.h"

#include <set>

namespace fennik
{

enum class LoadError
{
    none = 0,
    notFound = 1,    ///< no such file
    notReadable = 2, ///< a file of no kind that we know, or a damaged one
    tooLarge = 3     ///< its audio would fill the memory
};

/** How much memory packed silence may take in the samples of one instrument. It can be three thousand times as long as its file;
    real audio comes to less than a hundredth of that.
*/
class PackedSilence
{
public:
    static constexpr juce::int64 usualGrowth = 100;

    /** How large packed audio may get that lies in so many bytes. */
    juce::int64 getRoomFor (juce::int64 packedBytes) const    { return room + usualGrowth * packedBytes; }

    /** Counts audio once, however many zones and layers play it. False when there is no room for it. */
    bool add (const std::shared_ptr<const SampleData>& data)
    {
        if (data->bytesOfSilence == 0 || counted.count (data) > 0)
            return true;

        if (data->bytesOfSilence > room)
            return false;

        room -= data->bytesOfSilence;
        counted.insert (data);
        return true;
    }

private:
    std::set<std::shared_ptr<const SampleData>> counted;
    juce::int64 room = 256 << 20;
};

/** What loading one file, with all the samples that it names, may take of the host. */
struct LoadLimits
{
    /** Asked again and again; false gives the loading up. */
    using GoOn = std::function<bool()>;

    static constexpr juce::int64 largestSample = 1 << 30;

    const GoOn goOn;
    PackedSilence& silence;
};

} // namespace fennik
