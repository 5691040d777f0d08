#include "ControlFigures.h"

namespace manuals
{

namespace
{

juce::String getNumber (const juce::String& text) { return text.initialSectionContainingOnly ("+-0123456789."); }

/** "+50.00 dB" as "+50 dB" and "+0.00 dB" as "0 dB". Single precision, in which parameters are kept, ends after six
    digits.
*/
juce::String shorten (const juce::String& text)
{
    const auto number = getNumber (text);

    if (! number.containsChar ('.'))
        return text;

    const auto digitsBefore = number.trimCharactersAtStart ("+-").indexOfChar ('.');
    const auto digitsBehind = number.length() - 1 - number.indexOfChar ('.');
    auto shortened = juce::String (number.getDoubleValue(), juce::jlimit (1, digitsBehind, 6 - digitsBefore));
    shortened = shortened.trimCharactersAtEnd ("0").trimCharactersAtEnd (".");

    if (shortened.getDoubleValue() == 0.0)
        shortened = "0";
    else if (number.startsWithChar ('+'))
        shortened = "+" + shortened;

    return shortened + text.substring (number.length());
}

/** What the plug-in shows for a value, with its unit, which some leave to the host; choices go by the names that the manual gives
    them.
*/
juce::String getText (const ManualText::Entry& entry, const juce::AudioProcessorParameter& parameter, float normalised)
{
    if (entry.choices.isEmpty())
    {
        const auto text = shorten (parameter.getText (normalised, 0)), unit = parameter.getLabel();
        return unit.isEmpty() || text.endsWithIgnoreCase (unit) ? text : text + " " + unit;
    }

    const auto& range = dynamic_cast<const juce::RangedAudioParameter&> (parameter).getNormalisableRange();
    return entry.choices[juce::roundToInt (range.convertFrom0to1 (normalised) - range.start)];
}

/** Lines break between choices, not within them. */
juce::String joinChoices (const juce::StringArray& choices)
{
    constexpr juce::juce_wchar noBreakSpace = 0xa0;
    return choices.joinIntoString ("\n").replaceCharacter (' ', noBreakSpace).replace ("\n", ", ");
}

} // namespace

juce::String getRange (const ManualText::Entry& entry, const Parameters& parameters)
{
    if (! entry.choices.isEmpty())
        return joinChoices (entry.choices);

    const auto& parameter = *parameters.front();
    auto first = getText (entry, parameter, 0.0f), last = getText (entry, parameter, 1.0f);

    if (first == "Off" && last == "On") // some switches count as continuous
        return joinChoices ({ first, last });

    if (const auto numSteps = parameter.getNumSteps(); numSteps < 10 && getNumber (last).isEmpty())
    {
        juce::StringArray choices;

        for (int i = 0; i < numSteps; ++i)
            choices.add (getText (entry, parameter, (float) i / (float) (numSteps - 1)));

        return joinChoices (choices);
    }

    const auto unit = last.substring (getNumber (last).length());

    // Some count down
    if (getNumber (first) + unit == first && first.getFloatValue() > last.getFloatValue())
        std::swap (first, last);

    const auto isUnitSaidOnce = first.endsWith (unit) && ! unit.startsWithChar (':');
    return (isUnitSaidOnce ? first.dropLastCharacters (unit.length()) : first) + " to " + last;
}

juce::String getDefaults (const ManualText::Entry& entry, const Parameters& parameters)
{
    juce::StringArray defaults;

    for (auto* parameter : parameters)
        defaults.addIfNotAlreadyThere (getText (entry, *parameter, parameter->getDefaultValue()));

    return joinChoices (defaults);
}

} // namespace manuals
