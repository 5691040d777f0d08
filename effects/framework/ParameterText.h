#pragma once

#include <juce_core/juce_core.h>

#include <functional>

namespace corvane
{

class CorvaneAudioProcessor;

/** Formats a parameter's plain value for display. */
using ValueToText = std::function<juce::String (float)>;

/** Reads a plain value from typed text. Not a number if the text can't be read: the parameter then keeps its value. */
using TextToValue = std::function<float (const juce::String&)>;

/** Not a number if the text doesn't begin with one. Decimals may follow a point or a comma; a "k" stands for thousands, and so do
    seconds where milliseconds are shown.
*/
double getTypedNumber (const juce::String&, const juce::String& shownUnit = {});

/** The name's place in the list, or -1. Capitals and blanks don't matter. */
int findTypedName (const juce::StringArray& names, const juce::String& text);

/** The value with as many decimals as the parameter's interval needs, and its unit. */
ValueToText getGenericToTextFunction (CorvaneAudioProcessor* processor, int index);
TextToValue getTextToGenericFunction (CorvaneAudioProcessor* processor, int index);

/** Values at or below minusInfinityDb read "-INF dB". */
ValueToText getDecibelsToTextFunction (float minusInfinityDb);
TextToValue getTextToDecibelsFunction (float minusInfinityDb);

ValueToText getOnOffToTextFunction();
TextToValue getTextToOnOffFunction();

ValueToText getTempoSyncToTextFunction();
TextToValue getTextToTempoSyncFunction();

/** The pair for a parameter that chooses from a list: value = first + item. Typed text is compared with the names first, and
    read as a number after that.
*/
ValueToText getChoiceToTextFunction (const juce::StringArray& names, int first = 0);
TextToValue getTextToChoiceFunction (const juce::StringArray& names, int first = 0);

//==============================================================================
/** Both ways, as the effects' tables name them. Whatever is empty becomes the generic function. */
struct ParameterTexts
{
    ValueToText toText;
    TextToValue toValue;
};

inline ParameterTexts inDecibels (float minusInfinityDb = -100.0f)
{
    return { getDecibelsToTextFunction (minusInfinityDb), getTextToDecibelsFunction (minusInfinityDb) };
}

inline ParameterTexts onOrOff() { return { getOnOffToTextFunction(), getTextToOnOffFunction() }; }
inline ParameterTexts oneOf (const juce::StringArray& names) { return { getChoiceToTextFunction (names), getTextToChoiceFunction (names) }; }

} // namespace corvane
