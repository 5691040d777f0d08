/*
 * Makes the pairs of functions that turn a parameter's plain value into text and typed text back
 * into a value. The readers compare the text with fixed names first, through findTypedName(), and
 * leave the rest to getTypedNumber(), whose not-a-number goes on to the caller. The generic pair
 * takes range and unit from the parameter itself; the others carry what they need inside the
 * function object.
 */
#include "ParameterText.h"

#include "CorvaneAudioProcessor.h"
#include "EffectParameter.h"

namespace corvane
{

namespace
{

// An interval of 0.5 gives one decimal; 0, a continuous range, gives three.
int decimalsForInterval (float interval)
{
    return interval >= 1.0f ? 0 : interval >= 0.1f ? 1 : interval >= 0.01f ? 2 : 3;
}

// Keeps the pointers, not the text, so only literals or strings that live as long may be passed.
ValueToText twoStates (const char* on, const char* off)
{
    return [on, off] (float value) { return juce::String (value > 0.5f ? on : off); };
}

/** Capitals and blanks don't matter in what is typed. */
juce::String simplified (const juce::String& text)
{
    constexpr juce::juce_wchar wideBlank = 0xa0, narrowBlank = 0x202f; // some languages part thousands with these
    juce::String result;

    for (auto letter : text)
        if (! juce::CharacterFunctions::isWhitespace (letter) && letter != wideBlank && letter != narrowBlank)
            result << letter;

    return result.toLowerCase();
}

juce::String getUnit (const ParameterRef& parameter)
{
    return parameter.parameter != nullptr ? parameter.parameter->unit : juce::String();
}

float textToSwitch (const juce::String& text)
{
    // Off and on names alternate, so that the place modulo 2 is the value: "Tempo" is at 3 and
    // gives 1. Another pair has to keep this order.
    const auto state = findTypedName ({ "Off", "On", "None", "Tempo" }, text);
    return state >= 0 ? (float) (state % 2) : (float) getTypedNumber (text);
}

} // namespace

double getTypedNumber (const juce::String& text, const juce::String& shownUnit)
{
    const auto typed = simplified (text);
    auto number = typed.initialSectionContainingOnly ("+-.,0123456789");
    const auto rest = typed.substring (number.length());
    const auto isFraction = rest.startsWithChar ('/'); // such as 1/8, which means a note

    if (! number.containsAnyOf ("0123456789") || isFraction)
        return std::numeric_limits<double>::quiet_NaN();

    // Where there are points and commas, the first ones part the thousands
    if (const auto point = number.lastIndexOfChar ('.'), comma = number.lastIndexOfChar (','); point >= 0 && comma >= 0)
        number = number.removeCharacters (point < comma ? "." : ",");

    const auto isInThousands = rest.startsWithChar ('k') || (rest.startsWithChar ('s') && shownUnit.endsWith ("ms"));
    // The rest goes along for exponents such as "1e3". By now "1.234,5" has become 1234,5 and
    // gives 1234.5; "2.5 kHz" gives 2500. A comma without a point is a decimal one: "1,234" is
    // 1.234.
    return (number.replaceCharacter (',', '.') + rest).getDoubleValue() * (isInThousands ? 1000.0 : 1.0);
}

int findTypedName (const juce::StringArray& names, const juce::String& text)
{
    const auto typed = simplified (text);
    const auto found = std::find_if (names.begin(), names.end(), [&] (auto& name) { return simplified (name) == typed; });
    return found != names.end() ? (int) (found - names.begin()) : -1;
}

ValueToText getGenericToTextFunction (CorvaneAudioProcessor* processor, int index)
{
    return [processor, index] (float value)
    {
        // Looked up at each call: the function may be made before its parameter exists, but the
        // processor has to outlive it.
        const ParameterRef parameter (processor->parameters, processor->getParameterIDForIndex (index));
        const auto decimals = decimalsForInterval (parameter.range.interval);

        // juce::String writes a float without decimals in exponent form
        const auto number = decimals == 0 ? juce::String ((juce::int64) std::llround (value)) : juce::String (value, decimals);
        return (number + " " + getUnit (parameter)).trim();
    };
}

TextToValue getTextToGenericFunction (CorvaneAudioProcessor* processor, int index)
{
    return [processor, index] (const juce::String& text)
    {
        const ParameterRef parameter (processor->parameters, processor->getParameterIDForIndex (index));
        const auto& range = parameter.range;
        // Only two values, such as 0 and 1 in steps of 1. In other ranges "On" is no number and
        // changes nothing.
        const auto isSwitch = range.interval == range.end - range.start;

        if (const auto state = findTypedName ({ "Off", "On" }, text); isSwitch && state >= 0)
            return state == 1 ? range.end : range.start;

        const auto value = (float) getTypedNumber (text, getUnit (parameter));
        // In a range that ends at 2000, a typed 5000 becomes 2000.
        return std::isfinite (value) ? juce::jlimit (range.start, range.end, value) : value;
    };
}

ValueToText getDecibelsToTextFunction (float minusInfinityDb)
{
    return [minusInfinityDb] (float value)
    {
        if (value <= minusInfinityDb)
            return juce::String ("-INF dB");

        return (value >= 0.0f ? "+" : "") + juce::String (value, 2) + " dB";
    };
}

TextToValue getTextToDecibelsFunction (float minusInfinityDb)
{
    return [minusInfinityDb] (const juce::String& text)
    {
        // "-INF" holds no digit, so getTypedNumber() couldn't read it.
        return findTypedName ({ "-INF", "-INF dB" }, text) >= 0 ? minusInfinityDb : (float) getTypedNumber (text);
    };
}

ValueToText getOnOffToTextFunction()         { return twoStates ("On", "Off"); }
TextToValue getTextToOnOffFunction()         { return textToSwitch; }
ValueToText getTempoSyncToTextFunction()     { return twoStates ("Tempo", "None"); }
TextToValue getTextToTempoSyncFunction()     { return textToSwitch; }

ValueToText getChoiceToTextFunction (const juce::StringArray& names, int first)
{
    // With first = 1, a value of 3 shows the name at place 2. juce::StringArray gives empty text
    // for a place outside the list.
    return [names, first] (float value) { return names[juce::roundToInt (value) - first]; };
}

TextToValue getTextToChoiceFunction (const juce::StringArray& names, int first)
{
    return [names, first] (const juce::String& text)
    {
        const auto item = findTypedName (names, text);
        return item >= 0 ? (float) (first + item) : (float) getTypedNumber (text);
    };
}

} // namespace corvane
