#pragma once

#include <juce_core/juce_core.h>

namespace fennik
{

/** How many bytes of a WAV or AIFF file, from its start, are sound: up to the first chunk that reaches beyond the file's end and
    isn't audio. 0 for other files. JUCE's readers believe every size that a file states and ask for that much memory, so they
    should see no more than this part. Leaves the stream at its start.
*/
juce::int64 findSoundPart (juce::InputStream&);

} // namespace fennik
