// JUCE's graphics module. By itself it would open every font of the machine, often thousands, before any plug-in writes its
// first text. Here it does so only once a font is needed that the plug-in doesn't bring along. And names in Japanese, for example,
// would be rows of boxes. Here characters that a font lacks come from one of the machine's that has them.

#include <cstdlib>
#include <stdlib.h>

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H

static bool needsSystemFonts = false;

/** JUCE looks for the fonts' folders in an environment variable before it asks the system. */
static const char* getFontPath (const char* variable)
{
    return needsSystemFonts ? std::getenv (variable) : "/dev/null";
}

static void loadSystemFonts();

/** Where the face lacks the character, but another one has it, `face` becomes that one: JUCE then takes the glyph from there. */
static FT_UInt findCharacter (FT_Face& face, FT_ULong character);

// The constructor that sets this member runs when the first such font is looked for
#define defaultSans(name) defaultSans ((loadSystemFonts(), name))
#define getenv getFontPath
#define FT_Get_Char_Index findCharacter
#include <juce_graphics/juce_graphics.cpp>
#undef FT_Get_Char_Index

static void loadSystemFonts()
{
    // The next who asks for the list gets a new one
    needsSystemFonts = true;
    juce::FTTypefaceList::deleteInstance();
}

/** One font for each character, in the order that the desktop prefers. */
static std::vector<juce::FTFaceWrapper::Ptr> openFontsForOtherCharacters()
{
    const juce::FTLibWrapper::Ptr library = new juce::FTLibWrapper();
    std::vector<juce::FTFaceWrapper::Ptr> faces;

    auto* config = FcInitLoadConfigAndFonts(); // one of our own goes when it has been read; the common one would outlive the plug-in
    auto* wanted = FcNameParse (reinterpret_cast<const FcChar8*> ("sans-serif:scalable=true:color=false"));
    FcConfigSubstitute (config, wanted, FcMatchPattern);
    FcDefaultSubstitute (wanted);

    FcResult result;
    auto* fonts = FcFontSort (config, wanted, FcTrue, nullptr, &result);

    for (int i = 0; fonts != nullptr && i < fonts->nfont; ++i)
    {
        FcChar8* file = nullptr;
        int index = 0;
        FcPatternGetString (fonts->fonts[i], FC_FILE, 0, &file);
        FcPatternGetInteger (fonts->fonts[i], FC_INDEX, 0, &index);

        juce::FTFaceWrapper::Ptr face = new juce::FTFaceWrapper (library, juce::String::fromUTF8 (reinterpret_cast<const char*> (file)), index);

        if (face->face != nullptr && FT_IS_SCALABLE (face->face) && ! FT_HAS_COLOR (face->face)) // others have no outlines
            faces.push_back (std::move (face));
    }

    if (fonts != nullptr)
        FcFontSetDestroy (fonts);

    FcPatternDestroy (wanted);
    FcConfigDestroy (config);
    return faces;
}

static FT_UInt findCharacter (FT_Face& face, FT_ULong character)
{
    if (const auto glyph = FT_Get_Char_Index (face, character); glyph != 0 || character < 0x80)
        return glyph;

    static const auto others = openFontsForOtherCharacters();

    if (others.empty())
        return 0;

    const auto hasIt = [=] (auto& other) { return FT_Get_Char_Index (other->face, character) != 0; };
    const auto found = std::find_if (others.begin(), others.end(), hasIt);
    auto* const other = (found != others.end() ? *found : others.front())->face; // the first one's box where nobody has it

    // JUCE scales by these two. All letters on a line are of one size.
    other->ascender = (FT_Short) (face->ascender * other->units_per_EM / face->units_per_EM);
    other->descender = (FT_Short) (face->descender * other->units_per_EM / face->units_per_EM);
    face = other;
    return FT_Get_Char_Index (face, character);
}
