#pragma once

#include <juce_events/juce_events.h>

namespace corvane
{

/** These hand something to the user's own programs and return at once. What can't be opened is ignored. */
void openDocument (const juce::File&);
void openFolder (const juce::File&);

/** Accepts plain https addresses alone. The answer says, now or in a moment, whether a program has taken it. */
void openWebPage (const juce::String& address, std::function<void (bool wasTaken)> answer = {});

} // namespace corvane
