#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace corvane
{

/** How large a document from outside may be. Each caller knows its own. */
struct TreeLimits
{
    size_t bytes;
    int levels, nodes;
};

/** Readers for documents that come from outside: host chunks, preset files, answers from the web. They take only what is
    complete and keeps to the limits, and return an invalid tree or a null pointer for everything else.
*/
juce::ValueTree readValueTreeFromUntrustedData (const void* data, size_t size, const TreeLimits&);
juce::ValueTree readValueTreeFromUntrustedXml (const juce::File&, const TreeLimits&);
juce::ValueTree readValueTreeFromUntrustedXml (const juce::String& text, const TreeLimits&);
std::unique_ptr<juce::XmlElement> parseUntrustedXml (const juce::File&, const TreeLimits&);
std::unique_ptr<juce::XmlElement> parseUntrustedXml (const juce::String& text, const TreeLimits&);

} // namespace corvane
