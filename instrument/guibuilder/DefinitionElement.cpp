/*
 * Turns the attribute texts of an element into numbers, flags, places, colours, fonts and
 * parameters. Colours and fonts are names that the definition's resources look up. Where a missing
 * attribute must differ from an unreadable one, has is asked first, and the caller gets its own
 * default or an empty optional.
 */
#include "DefinitionElement.h"

#include "instrument/model/AurikParameterManager.h"

namespace fennik
{

bool DefinitionElement::isTrue (juce::StringRef attribute, bool missing) const
{
    // Only a missing attribute gives the default: one that is there but empty is false. "1", "-2"
    // and " Yes " are true, "0" and "no" are false.
    if (! has (attribute))
        return missing;

    const auto text = getText (attribute).trim();
    return text.getIntValue() != 0 || text.equalsIgnoreCase ("true") || text.equalsIgnoreCase ("yes");
}

std::array<int, 4> DefinitionElement::getNumbers (juce::StringRef attribute) const
{
    const auto separators = juce::StringRef (",; \t\r\n");
    std::array<int, 4> numbers {};
    auto text = getText (attribute).getCharPointer();

    for (auto& number : numbers)
    {
        // A run of separators counts as one, so "10,,20" gives 10, 20, 0, 0. The end of the text
        // is tested too, so that the pointer never passes it.
        while (separators.text.indexOf (*text) >= 0 && ! text.isEmpty())
            ++text;

        if (text.isEmpty())
            break;

        number = text.getIntValue32();

        // Reading a number doesn't move the pointer. The rest of the word is skipped here, so
        // "12px 7" gives 12 and 7.
        while (! text.isEmpty() && separators.text.indexOf (*text) < 0)
            ++text;
    }

    return numbers;
}

juce::Rectangle<int> DefinitionElement::getRectangle (juce::StringRef attribute, juce::Rectangle<int> missing) const
{
    // Nothing larger fits on a screen, or into the memory once it is drawn.
    constexpr int longestSide = 4096, furthest = 1 << 16;

    const auto numbers = getNumbers (attribute);
    const auto place = [&] (int i) { return juce::jlimit (-furthest, furthest, numbers[(size_t) i]); };
    const auto size = [&] (int i) { return juce::jlimit (0, longestSide, numbers[(size_t) i]); };
    // "-5, 10, 9000, -20" becomes x -5, y 10, width 4096, height 0. The default isn't limited.
    return has (attribute) ? juce::Rectangle<int> (place (0), place (1), size (2), size (3)) : missing;
}

juce::Point<int> DefinitionElement::getPoint (juce::StringRef attribute, juce::Point<int> missing) const
{
    const auto numbers = getNumbers (attribute);
    return has (attribute) ? juce::Point<int> (numbers[0], numbers[1]) : missing;
}

juce::Justification DefinitionElement::getJustification (juce::StringRef attribute) const
{
    using juce::Justification;
    const auto& text = getText (attribute);
    // When both words of a pair stand in the text, left wins over right and top over bottom.
    const auto horizontal = text.contains ("left") ? Justification::left : text.contains ("right") ? Justification::right : Justification::horizontallyCentred;
    const auto vertical = text.contains ("top") ? Justification::top : text.contains ("bottom") ? Justification::bottom : Justification::verticallyCentred;
    return horizontal | vertical | (text.contains ("justified") ? Justification::horizontallyJustified : 0);
}

std::optional<juce::Colour> DefinitionElement::getColour (juce::StringRef attribute, juce::Colour unknown) const
{
    if (! has (attribute))
        return {};

    return getColourOr (attribute, unknown);
}

std::optional<juce::Font> DefinitionElement::getFont (juce::StringRef attribute) const
{
    if (! has (attribute))
        return {};

    return resources.getFont (getText (attribute));
}

GlobalParameterId DefinitionElement::getParameter (juce::StringRef attribute) const
{
    const auto id = AurikParameterManager::findParameterIdByName (getText (attribute).toStdString());
    const auto part = getInt ("part", -1);

    if (part == -1 || id == noParameter)
        return id;

    // Only the part is exchanged: type and index stay those of the named parameter. An unknown
    // name has returned above, since it has no location to take apart.
    const auto location = getParameterLocation (id);
    return getParameterId (location.type, part, location.index);
}

} // namespace fennik
