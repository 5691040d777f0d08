#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** Puts a file where the user's file manager finds and restores it. False if it stays where it is. */
bool moveToTrash (const juce::File&);

} // namespace corvane
