#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace corvane
{

/** Readers for value trees that come from outside: host chunks and preset files. They take only what is complete, of
    sensible size and flat enough to be one of our programs, and return an invalid tree for everything else.
*/
juce::ValueTree readValueTreeFromUntrustedData (const void* data, size_t size);
juce::ValueTree readValueTreeFromUntrustedXml (const juce::File& file);
juce::ValueTree readValueTreeFromUntrustedXml (const juce::String& text);

constexpr juce::int64 largestPresetFile = 1 << 20;

} // namespace corvane
