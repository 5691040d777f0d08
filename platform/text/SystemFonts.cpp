/*
 * Finds the outline of a character in the fonts that are installed. Fontconfig lists them once, in
 * order of preference, and FreeType opens those that findGlyph() comes to. The opened faces are
 * kept under their font's place in that list, so it has to stay as it is while they are in use.
 */
#include "SystemFonts.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace corvane
{

using Point = const FT_Vector*;

static juce::Point<float> at (Point p)    { return { (float) p->x, (float) p->y }; }
static juce::Path& in (void* path)    { return *static_cast<juce::Path*> (path); }

static juce::Path toPath (FT_Outline& outline)
{
    // Each function returns 0 to go on; anything else would stop FreeType there.
    constexpr FT_Outline_Funcs functions {
        [] (Point to, void* path) { in (path).startNewSubPath (at (to)); return 0; },
        [] (Point to, void* path) { in (path).lineTo (at (to)); return 0; },
        [] (Point bend, Point to, void* path) { in (path).quadraticTo (at (bend), at (to)); return 0; },
        [] (Point bend1, Point bend2, Point to, void* path) { in (path).cubicTo (at (bend1), at (bend2), at (to)); return 0; },
        0, 0
    };

    juce::Path path;
    FT_Outline_Decompose (&outline, &functions, &path);
    return path;
}

SystemFonts::~SystemFonts()
{
    FT_Done_FreeType (library); // with its faces

    if (fonts != nullptr)
        FcFontSetDestroy (fonts);
}

void SystemFonts::list()
{
    FT_Init_FreeType (&library);

    auto* wanted = FcNameParse (reinterpret_cast<const FcChar8*> ("sans-serif"));
    // Sorting relies on these two steps, which bring the desktop's settings and the defaults into
    // the pattern.
    FcConfigSubstitute (nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute (wanted);

    FcResult result;
    // FcFalse keeps fonts that add no new characters. They are needed when an earlier font has the
    // character but no outline for it.
    fonts = FcFontSort (nullptr, wanted, FcFalse, nullptr, &result);
    FcPatternDestroy (wanted);
}

std::optional<SystemFonts::Glyph> SystemFonts::findGlyph (juce::juce_wchar character)
{
    if (library == nullptr)
        list();

    if (fonts == nullptr || fonts->nfont == 0)
        return {};

    // A font that lists the character may still give nothing, for instance a coloured one; then
    // the next is tried.
    for (int i = 0; i < fonts->nfont; ++i)
    {
        FcCharSet* characters = nullptr;

        if (FcPatternGetCharSet (fonts->fonts[i], FC_CHARSET, 0, &characters) == FcResultMatch && FcCharSetHasChar (characters, character))
            if (auto glyph = loadGlyph (i, character))
                return glyph;
    }

    return loadGlyph (0, character); // its box
}

std::optional<SystemFonts::Glyph> SystemFonts::loadGlyph (int font, juce::juce_wchar character)
{
    // A new entry starts as null and stays so when the file can't be opened, so that it isn't
    // tried again for each character.
    const auto [known, isNew] = faces.try_emplace (font);
    auto*& face = known->second;

    if (isNew)
    {
        FcChar8* file = nullptr;
        int index = 0;
        FcPatternGetString (fonts->fonts[font], FC_FILE, 0, &file);
        FcPatternGetInteger (fonts->fonts[font], FC_INDEX, 0, &index);

        // Left in, it would make the index negative, and FreeType then only examines the file
        // instead of opening a face.
        constexpr int isVariable = 1 << 31; // only a mark of the list's
        FT_New_Face (library, reinterpret_cast<const char*> (file), index & ~isVariable, &face);
    }

    // Coloured pictures have no outlines.
    if (face == nullptr || FT_HAS_COLOR (face) || FT_Load_Char (face, character, FT_LOAD_NO_SCALE) != 0
        || face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return {};

    // Unscaled outlines are in the font's own units, with y upwards, while JUCE's goes down. With
    // 1000 units, a height of 700 becomes -0.7 and a width of 500 becomes 0.5.
    const auto scale = 1.0f / (float) face->units_per_EM;
    auto outline = toPath (face->glyph->outline);
    outline.applyTransform (juce::AffineTransform::scale (scale, -scale));
    return Glyph { std::move (outline), scale * (float) face->glyph->metrics.horiAdvance };
}

} // namespace corvane
