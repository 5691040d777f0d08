#pragma once

#include "KeyMap.h"
#include "MultiSampleSet.h"

namespace fennik
{

/** Lays the zones of a bank's presets over keys and velocities, but for those that are missing. The last preset lies on top.
    Where several of its zones cover a note, the one plays that comes nearest to all of them together.
*/
KeyMap layOutBank (juce::InputStream& bank, const std::vector<Zone>&, const std::vector<bool>& isMissing);

} // namespace fennik
