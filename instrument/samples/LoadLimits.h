#pragma once

#include <juce_core/juce_core.h>

#include <functional>

namespace fennik
{

enum class LoadError
{
    none = 0,
    notFound = 1,    ///< no such file
    notReadable = 2, ///< a file of no kind that we know, or a damaged one
    tooLarge = 3     ///< its audio would fill the memory
};

/** What loading one file, with all the samples that it names, may take of the host. Packed silence can be three thousand times as
    long as its file; real audio comes to less than a hundredth of that.
*/
class LoadLimits
{
public:
    /** Asked again and again; false gives the loading up. */
    using GoOn = std::function<bool()>;

    explicit LoadLimits (GoOn g) : goOn (std::move (g)) {}

    static constexpr juce::int64 largestSample = 1 << 30;

    /** How large packed audio may get that lies in so many bytes. */
    juce::int64 getRoomFor (juce::int64 packedBytes) const    { return std::min (largestSample, roomForSilence + usualGrowth * packedBytes); }

    void packedAudioWasRead (juce::int64 packedBytes, juce::int64 bytes)    { roomForSilence -= std::max ((juce::int64) 0, bytes - usualGrowth * packedBytes); }

    const GoOn goOn;

private:
    static constexpr juce::int64 usualGrowth = 100;
    juce::int64 roomForSilence = 256 << 20;
};

} // namespace fennik
