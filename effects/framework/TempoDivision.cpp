#include "TempoDivision.h"

#include <cmath>

namespace corvane
{

TempoDivision getTempoDivision (float index) noexcept
{
    const auto row = std::nearbyint (index);
    return row >= 0.0f && row < (float) tempoDivisions.size() ? tempoDivisions[(size_t) row] : TempoDivision();
}

ValueToText getNoteToTextFunction()
{
    return [] (float index) { return juce::String (getTempoDivision (index).name); };
}

TextToValue getTextToNoteFunction()
{
    return [] (const juce::String& text)
    {
        for (size_t row = 0; row < tempoDivisions.size(); ++row)
            if (text == tempoDivisions[row].name)
                return (float) row;

        return 0.0f;
    };
}

} // namespace corvane
