#pragma once

#include <juce_core/juce_core.h>

#include <string>

namespace fennik
{

/** Cuts the extension off the path and answers the bare name of the file. Only a dot inside the file name counts, and not as
    its first character. */
std::string withoutExtension (std::string& path);

/** Writes a number with this many digits in all, or with all those before the point when they are more: 1.23, 12.3, 1235 for
    three digits. A value that is no number gives an empty text. The point stays a point in every locale. */
std::string formatSignificantDigits (int digits, double value);

/** Two characters for the note, then its octave: "C 3" is note 60. */
std::string getMidiNoteName (int note);

/** What juce::MemoryBlock::toBase64Encoding wrote; nothing when the text is damaged. */
juce::MemoryBlock decodeBytes (const juce::String& text);

} // namespace fennik
