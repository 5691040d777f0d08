#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** True for an address that can be handed to a browser whoever it comes from. */
bool isPlainHttpsAddress (const juce::String&);

/** Nobody on the way may answer for the maker; a server on this machine needs no encryption. */
bool isTrustworthyService (const juce::String& address);

} // namespace corvane
