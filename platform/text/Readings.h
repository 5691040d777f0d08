#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** False for a text that another machine wrote in its own encoding, or with accents behind their letters. */
bool isPlain (const juce::String&) noexcept;

/** What such a text may say: in each encoding that it may have, the likeliest first, and with the accents on their letters. A plain text
    says one thing.
*/
std::vector<juce::String> getReadings (const juce::String&);

/** The likeliest: to show it. A file is only found under its own name. */
juce::String toReadable (const juce::String&);

} // namespace corvane
