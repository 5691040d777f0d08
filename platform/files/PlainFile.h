#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** False for pipes and devices, too: opening one may wait for ever, and reading it never end. */
bool isPlainFile (const juce::File&);

/** Whether anything can have this path. To make a file of one that is far longer takes JUCE many seconds. */
bool isPossiblePath (const juce::String&);

} // namespace corvane
