#include "RatioText.h"

namespace corvane
{

ValueToText getRatioToTextFunction()
{
    return [] (float ratio) { return juce::String (ratio, 2) + ":1"; };
}

TextToValue getTextToRatioFunction()
{
    return [] (const juce::String& text) { return std::abs (text.upToFirstOccurrenceOf (":", false, false).getFloatValue()); };
}

} // namespace corvane
