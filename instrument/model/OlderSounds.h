#pragma once

#include "instrument/model/SoundDocument.h"

#include <array>

namespace fennik
{

/** Makes a sound that was just read one of the current format, and adds a line to the report for each change that is heard.
    Sounds of format 4 took the level of their first two LFOs from the instrument, which passes it on here. True when the
    sound was of an older format.
*/
bool updateSound (SoundDocument&, std::array<float, 2> lfoLevels, juce::String& report);

} // namespace fennik
