#include "ParameterText.h"

#include "CorvaneAudioProcessor.h"
#include "EffectParameter.h"

namespace corvane
{

namespace
{

int decimalsForInterval (float interval)
{
    return interval >= 1.0f ? 0 : interval >= 0.1f ? 1 : interval >= 0.01f ? 2 : 3;
}

ValueToText twoStates (const char* on, const char* off)
{
    return [on, off] (float value) { return juce::String (value > 0.5f ? on : off); };
}

TextToValue isText (const char* name)
{
    return [name] (const juce::String& text)
    {
        const auto typed = text.trim();
        return typed.equalsIgnoreCase (name) || typed.equalsIgnoreCase ("on") ? 1.0f : 0.0f;
    };
}

} // namespace

double getTypedNumber (const juce::String& text)
{
    const auto typed = text.trimStart();
    const auto number = typed.initialSectionContainingOnly ("+-.0123456789");

    if (! number.containsAnyOf ("0123456789"))
        return std::numeric_limits<double>::quiet_NaN();

    const auto isThousands = typed.substring (number.length()).trimStart().startsWithIgnoreCase ("k");
    return typed.getDoubleValue() * (isThousands ? 1000.0 : 1.0);
}

ValueToText getGenericToTextFunction (CorvaneAudioProcessor* processor, int index)
{
    return [processor, index] (float value)
    {
        const ParameterRef parameter (processor->parameters, processor->getParameterIDForIndex (index));
        const auto unit = parameter.parameter != nullptr ? parameter.parameter->unit : juce::String();
        const auto decimals = decimalsForInterval (parameter.range.interval);

        // juce::String writes a float without decimals in exponent form
        const auto number = decimals == 0 ? juce::String ((juce::int64) std::llround (value)) : juce::String (value, decimals);
        return (number + " " + unit).trim();
    };
}

TextToValue getTextToGenericFunction (CorvaneAudioProcessor* processor, int index)
{
    return [processor, index] (const juce::String& text)
    {
        const auto range = ParameterRef (processor->parameters, processor->getParameterIDForIndex (index)).range;
        const auto isSwitch = range.interval == range.end - range.start;

        if (const auto typed = text.trim(); isSwitch && (typed.equalsIgnoreCase ("on") || typed.equalsIgnoreCase ("off")))
            return typed.equalsIgnoreCase ("on") ? range.end : range.start;

        const auto value = (float) getTypedNumber (text);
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
        const auto typed = text.trim();
        return typed.equalsIgnoreCase ("-INF") || typed.equalsIgnoreCase ("-INF dB") ? minusInfinityDb : (float) getTypedNumber (typed);
    };
}

ValueToText getOnOffToTextFunction()         { return twoStates ("On", "Off"); }
TextToValue getTextToOnOffFunction()         { return isText ("On"); }
ValueToText getTempoSyncToTextFunction()     { return twoStates ("Tempo", "None"); }
TextToValue getTextToTempoSyncFunction()     { return isText ("Tempo"); }

ValueToText getChoiceToTextFunction (const juce::StringArray& names, int first)
{
    return [names, first] (float value) { return names[juce::roundToInt (value) - first]; };
}

TextToValue getTextToChoiceFunction (const juce::StringArray& names, int first)
{
    return [names, first] (const juce::String& text)
    {
        const auto item = names.indexOf (text.trim(), true);
        return item >= 0 ? (float) (first + item) : (float) getTypedNumber (text);
    };
}

} // namespace corvane
