/*
 * Loads the embedded font files at construction and then picks among them by a font's family name
 * and style. PluginLookAndFeel holds the set through a SharedResourcePointer, so one copy serves
 * all of its instances for as long as one of them lives.
 */
#include "PluginTypefaces.h"

#include "FontData.h"
#include "platform/text/ClearTypeface.h"

namespace corvane
{

static juce::Typeface::Ptr load (const EmbeddedFile& file)
{
    return new ClearTypeface (file.data, (size_t) file.size);
}

PluginTypefaces::PluginTypefaces()
    : sans (load (FontData::OpenSans_Regular_ttf)),
      sansBold (load (FontData::OpenSans_Bold_ttf)),
      mono (load (FontData::RobotoMono_Regular_ttf)),
      monoMedium (load (FontData::RobotoMono_Medium_ttf)),
      condensed (load (FontData::BarlowCondensed_Medium_ttf)),
      title (load (FontData::TitilliumWeb_Regular_ttf)),
      titleBold (load (FontData::TitilliumWeb_Bold_ttf)),
      titleLight (load (FontData::TitilliumWeb_Light_ttf))
{
}

juce::Typeface::Ptr PluginTypefaces::find (const juce::Font& font) const
{
    const auto name = font.getTypefaceName();

    if (name == juce::Font::getDefaultSansSerifFontName() || name == sans->getName())
        return font.isBold() ? sansBold : sans;

    if (name == juce::Font::getDefaultMonospacedFontName() || name == mono->getName())
        return font.isBold() ? monoMedium : mono;

    if (name == condensed->getName())
        return condensed;

    if (name == title->getName())
    {
        // Light is told by its style name and has to be looked for first, because isBold() would
        // turn it into the regular face.
        if (font.getTypefaceStyle() == titleLight->getStyle())
            return titleLight;

        return font.isBold() ? titleBold : title;
    }

    return nullptr;
}

} // namespace corvane
