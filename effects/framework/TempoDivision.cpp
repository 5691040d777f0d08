/*
 * Converts between a division parameter's value, its table row and its name.
 */
#include "TempoDivision.h"

#include <cmath>

namespace corvane
{

TempoDivision getTempoDivision (float index) noexcept
{
    const auto row = std::nearbyint (index);
    // NaN fails both comparisons and gives "off", as does 35.6, which rounds to 36.
    return row >= 0.0f && row < (float) tempoDivisions.size() ? tempoDivisions[(size_t) row] : TempoDivision();
}

ValueToText getNoteToTextFunction()
{
    return [] (float index) { return juce::String (getTempoDivision (index).name); };
}

TextToValue getTextToNoteFunction()
{
    juce::StringArray names;

    for (const auto& division : tempoDivisions)
        names.add (division.name);

    return [names] (const juce::String& text)
    {
        const auto row = findTypedName (names, text);
        // Row 0 is valid, so NaN stands for no match.
        return row >= 0 ? (float) row : std::numeric_limits<float>::quiet_NaN();
    };
}

} // namespace corvane
