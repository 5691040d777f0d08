#pragma once

#include <juce_graphics/juce_graphics.h>

#include <map>
#include <optional>

struct FT_FaceRec_;
struct FT_LibraryRec_;
struct _FcFontSet;

namespace corvane
{

/** The machine's fonts, for characters that none of ours has. They are only listed once there is such a character. */
class SystemFonts
{
public:
    SystemFonts() = default;
    ~SystemFonts();

    /** Its outline stands on the baseline. Both are in parts of the font's size. */
    struct Glyph
    {
        juce::Path outline;
        float width;
    };

    /** From the font that the desktop prefers among those that have the character, or a box when none has it. Nothing without any font. */
    std::optional<Glyph> findGlyph (juce::juce_wchar);

private:
    void list();
    std::optional<Glyph> loadGlyph (int font, juce::juce_wchar);

    FT_LibraryRec_* library = nullptr;
    _FcFontSet* fonts = nullptr;
    std::map<int, FT_FaceRec_*> faces; ///< of the fonts that were needed

    JUCE_DECLARE_NON_COPYABLE (SystemFonts)
};

} // namespace corvane
