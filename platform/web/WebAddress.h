#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** True for an address that can be handed to a browser whoever it comes from. */
bool isPlainHttpsAddress (const juce::String&);

} // namespace corvane
