#pragma once

#include "DefinitionResources.h"
#include "instrument/model/GlobalParameterId.h"

#include <optional>
#include <set>

namespace fennik
{

/** An element of a definition: what a widget is made of. Numbers that can't be read count as 0, other texts as false, and unknown
    names as the default.
*/
class DefinitionElement
{
public:
    /** Notes the names of all attributes that it is asked for, if there is a place for them. */
    DefinitionElement (const juce::XmlElement& elementToRead, const DefinitionResources& names, std::set<juce::String>* notedAttributes = nullptr)
        : element (elementToRead), resources (names), askedFor (notedAttributes) {}

    bool has (juce::StringRef attribute) const    { return note (attribute).hasAttribute (attribute); }

    const juce::String& getText (juce::StringRef attribute) const    { return note (attribute).getStringAttribute (attribute); }
    int getInt (juce::StringRef attribute, int missing = 0) const    { return note (attribute).getIntAttribute (attribute, missing); }
    float getNumber (juce::StringRef attribute, float missing = 0.0f) const    { return (float) note (attribute).getDoubleAttribute (attribute, missing); }
    bool isTrue (juce::StringRef attribute, bool missing) const;

    juce::Rectangle<int> getRectangle (juce::StringRef attribute, juce::Rectangle<int> missing) const;
    juce::Point<int> getPoint (juce::StringRef attribute, juce::Point<int> missing) const;

    /** Made of the words left, right, justified, top and bottom; centred where none stands. */
    juce::Justification getJustification (juce::StringRef attribute) const;

    /** Nothing when the attribute is missing, the other colour when it names none. */
    std::optional<juce::Colour> getColour (juce::StringRef attribute, juce::Colour unknown) const;
    juce::Colour getColourOr (juce::StringRef attribute, juce::Colour unknown) const    { return resources.getColour (getText (attribute), unknown); }
    std::optional<juce::Font> getFont (juce::StringRef attribute) const;
    juce::Image getImage (juce::StringRef attribute) const    { return resources.getImage (getText (attribute)); }

    /** The parameter of this long name, in the instance that "part" tells; without one, in the selected instance. */
    GlobalParameterId getParameter (juce::StringRef attribute) const;

    const DefinitionResources& getResources() const noexcept    { return resources; }

private:
    std::array<int, 4> getNumbers (juce::StringRef attribute) const;

    const juce::XmlElement& note (juce::StringRef attribute) const
    {
        if (askedFor != nullptr)
            askedFor->insert (attribute);

        return element;
    }

    const juce::XmlElement& element;
    const DefinitionResources& resources;
    std::set<juce::String>* const askedFor;
};

} // namespace fennik
