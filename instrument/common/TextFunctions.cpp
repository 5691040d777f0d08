/*
 * Converts between texts and the things they stand for: file names, numbers, notes and bytes.
 */
#include "instrument/common/TextFunctions.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace fennik
{

std::string withoutExtension (std::string& path)
{
    const size_t separator = path.find_last_of ("/\\");
    const size_t nameStart = separator == std::string::npos ? 0 : separator + 1;
    const size_t dot = path.rfind ('.');

    // In "/a.b/file" the last dot is at 2 and the name starts at 5, so nothing is cut.
    if (dot != std::string::npos && dot > nameStart)
        path.resize (dot);

    return path.substr (nameStart);
}

std::string formatSignificantDigits (int digits, double value)
{
    if (std::isnan (value))
        return {};

    int digitsBeforePoint = 1;
    // Stops at the wanted digits, so 1234.6 with three counts 3 before the point and gets none
    // after it.
    for (double limit = 10.0; std::abs (value) >= limit && digitsBeforePoint < digits; limit *= 10.0)
        ++digitsBeforePoint;

    char text[std::numeric_limits<double>::max_exponent10 + 32];
    const int digitsAfterPoint = std::max (0, digits - digitsBeforePoint);
    return { text, std::to_chars (text, std::end (text), value, std::chars_format::fixed, digitsAfterPoint).ptr };
}

std::string getMidiNoteName (int note)
{
    static constexpr const char* names[] = { "C ", "C#", "D ", "D#", "E ", "F ", "F#", "G ", "G#", "A ", "A#", "B " };
    // The remainder of a negative note is negative, hence the second step: note -1 gives 11 and
    // octave -3.
    const int noteInOctave = ((note % 12) + 12) % 12;
    const int octave = (note - noteInOctave) / 12 - 2;
    return names[noteInOctave] + std::to_string (octave);
}

juce::MemoryBlock decodeBytes (const juce::String& text)
{
    juce::MemoryBlock bytes;

    // The text begins with the number of bytes, for which memory is taken.
    if (juce::isPositiveAndNotGreaterThan (text.getIntValue(), text.length()))
        bytes.fromBase64Encoding (text);

    return bytes;
}

} // namespace fennik
