/*
 * Writes a ratio with two decimals and reads typed text back as its absolute value.
 */
#include "RatioText.h"

namespace corvane
{

ValueToText getRatioToTextFunction()
{
    return [] (float ratio) { return juce::String (ratio, 2) + ":1"; };
}

TextToValue getTextToRatioFunction()
{
    return [] (const juce::String& text) { return (float) std::abs (getTypedNumber (text)); };
}

} // namespace corvane
