#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** False for pipes and devices, too: opening one may wait for ever, and reading it never end. */
bool isPlainFile (const juce::File&);

} // namespace corvane
