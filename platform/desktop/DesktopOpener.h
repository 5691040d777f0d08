#pragma once

#include <juce_events/juce_events.h>

namespace corvane
{

/** These hand something to the user's own programs and return at once. What can't be opened is ignored. */
void openDocument (const juce::File&);
void openFolder (const juce::File&);

/** Accepts plain https addresses alone. False when there is no program that could open one. */
bool openWebPage (const juce::String& address);

} // namespace corvane
