/*
 * Reads the named colours, fonts and images of a definition once, in the constructor, and
 * afterwards only looks them up. A section that is missing leaves its map empty. Lookups don't add
 * entries, and an unknown name gives the caller's colour, a default font or an invalid image.
 */
#include "DefinitionResources.h"

#include "InstrumentPictures.h"
#include "PictureSize.h"

namespace fennik
{

static juce::Image loadImage (const juce::String& file, const juce::File& folder)
{
    // Built-in pictures are found by a name without spaces and dots, so "big knob.png" is looked
    // for as "big_knob_png". They win over a file of the same name in the folder.
    if (const auto* picture = InstrumentPictures::find (file.replaceCharacters (" .", "__").toStdString()))
        return juce::ImageCache::getFromMemory (picture->data, picture->size);

    const auto picture = folder.getChildFile (file);
    // An empty name would make the child file the folder itself. The size test stands before the
    // cache call, so a picture that fails it isn't loaded.
    return file.isNotEmpty() && isPictureOfBearableSize (picture) ? juce::ImageCache::getFromFile (picture) : juce::Image();
}

DefinitionResources::DefinitionResources (const juce::XmlElement& definition, const juce::File& pictureFolder)
{
    // Of two colours or fonts with the same name, the later one counts. The hex digits hold alpha
    // first: "ff00ff00" is opaque green.
    if (const auto* section = definition.getChildByName ("colours"))
        for (auto* entry : section->getChildIterator())
            colours[entry->getStringAttribute ("name")] = juce::Colour ((juce::uint32) entry->getStringAttribute ("argb").getHexValue32());

    if (const auto* section = definition.getChildByName ("fonts"))
    {
        defaultTypeface = section->getStringAttribute ("defaultTypeface");

        for (auto* entry : section->getChildIterator())
            fonts[entry->getStringAttribute ("name")] = juce::Font (entry->getStringAttribute ("typeface"), entry->getStringAttribute ("style"),
                                                                   (float) entry->getDoubleAttribute ("size"));
    }

    // Only images that could be loaded are kept, and of several with one name the first of these
    // stays.
    if (const auto* section = definition.getChildByName ("images"))
        for (auto* entry : section->getChildIterator())
            if (const auto image = loadImage (entry->getStringAttribute ("file"), pictureFolder); image.isValid())
                images.emplace (entry->getStringAttribute ("name"), image);
}

template <class Value>
static Value findOr (const std::map<juce::String, Value>& values, const juce::String& name, const Value& missing)
{
    const auto entry = values.find (name);
    return entry != values.end() ? entry->second : missing;
}

juce::Colour DefinitionResources::getColour (const juce::String& name, juce::Colour unknown) const { return findOr (colours, name, unknown); }
juce::Font DefinitionResources::getFont (const juce::String& name) const { return findOr (fonts, name, juce::Font()); }
juce::Image DefinitionResources::getImage (const juce::String& name) const { return findOr (images, name, juce::Image()); }

} // namespace fennik
