#pragma once

#include "KeyMap.h"
#include "Sample.h"

namespace fennik
{

/** Samples laid out over keys and velocities. Built by a loader and never changed afterwards, so that it can be read on the
    audio thread while others hold it.
*/
struct MultiSample
{
    /** Null where nothing plays. A voice that keeps the sample takes a reference of its own. */
    Sample* getSample (int key, int velocity) const noexcept
    {
        const auto index = keys.get (key, velocity);
        return index == KeyMap::nothing ? nullptr : samples[(size_t) index].get();
    }

    juce::String name; ///< of a set; empty for a single sample
    int numMissing = 0; ///< files of a set that can't be found
    KeyMap keys;
    std::vector<Ostrake::Reference<Sample>> samples;
};

} // namespace fennik
