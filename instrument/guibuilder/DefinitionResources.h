#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <map>

namespace fennik
{

/** The colours, fonts and images that a definition names for its elements. */
struct DefinitionResources
{
    /** Pictures that aren't in the plug-in are looked for in the folder. */
    DefinitionResources (const juce::XmlElement& definition, const juce::File& pictureFolder);
    DefinitionResources() = default;

    juce::Colour getColour (const juce::String& name, juce::Colour unknown) const;
    juce::Font getFont (const juce::String& name) const;
    juce::Image getImage (const juce::String& name) const;

    /** The face that texts have when they ask for no other; empty for the look's own. */
    juce::String defaultTypeface;

private:
    std::map<juce::String, juce::Colour> colours;
    std::map<juce::String, juce::Font> fonts;
    std::map<juce::String, juce::Image> images;
};

} // namespace fennik
