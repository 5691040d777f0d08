#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** True when the chunks of a WAV or AIFF file lie within the stream, apart from its audio. JUCE's readers believe every size
    that a file states and ask for that much memory. Leaves the stream at its start.
*/
bool isSampleFileSound (juce::InputStream&);

} // namespace fennik
