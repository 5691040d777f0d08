#pragma once

#include "instrument/model/SoundDocument.h"

#include <array>

namespace fennik
{

/** The oldest format in which a sound is read as it is heard now. Filters of 24 dB among the effects and the highest octave of
    random arpeggios came with format 7: a 6 beside such settings means that the sound was made without.
*/
int getFormatToWrite (const SoundDocument&);

/** Makes a sound that was just read one of the current format, and adds a line to the report for each change that is heard.
    Sounds of format 4 took the level of their first two LFOs from the instrument, which passes it on here. True when the
    sound had to change.
*/
bool updateSound (SoundDocument&, std::array<float, 2> lfoLevels, juce::String& report);

} // namespace fennik
