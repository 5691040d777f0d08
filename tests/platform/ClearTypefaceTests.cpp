/*
 * These tests draw glyphs with a ClearTypeface and measure the result instead of comparing
 * pictures. The first renders letters into a software image, sums the ink of each pixel row and
 * looks for a pale row between dot and stem at many sizes. The second gives the process a
 * fontconfig setup with a single font and compares outlines and caret positions with those of
 * plain JUCE typefaces made from the same font data.
 */
#include "platform/text/ClearTypeface.h"
#include "tests/host/ScopedFolder.h"

#include <gtest/gtest.h>
#include <juce_gui_basics/juce_gui_basics.h>

#include <algorithm>
#include <fstream>

using namespace corvane;

/** How much ink each row of pixels has, from the first that has some to the last. */
static std::vector<int> getRows (const juce::Font& font, juce::juce_wchar letter)
{
    // A software image keeps its pixels in memory, where getPixelAt can read them. The baseline at
    // 50 leaves room for the tallest size tested, 44, and for what hangs below the line.
    juce::Image image (juce::Image::ARGB, 60, 80, true, juce::SoftwareImageType());
    juce::Graphics g (image);
    g.setColour (juce::Colours::white);
    g.setFont (font);
    g.drawSingleLineText (juce::String::charToString (letter), 10, 50);

    std::vector<int> rows;

    for (int y = 0; y < image.getHeight(); ++y)
    {
        rows.push_back (0);

        for (int x = 0; x < image.getWidth(); ++x)
            rows.back() += image.getPixelAt (x, y).getAlpha();
    }

    const auto hasInk = [] (int ink) { return ink > 0; };
    // The end is trimmed first: base() turns the last inked row into the position just behind it.
    // So {0, 3, 0, 5, 0} becomes {0, 3, 0, 5} and then {3, 0, 5}; blank rows inside stay, because
    // they are the gap looked for. A letter without ink gives an empty vector.
    rows.erase (std::find_if (rows.rbegin(), rows.rend(), hasInk).base(), rows.end());
    rows.erase (rows.begin(), std::find_if (rows.begin(), rows.end(), hasInk));
    return rows;
}

static juce::MemoryBlock load (const char* file)
{
    juce::MemoryBlock data;
    EXPECT_TRUE (juce::File (juce::String::fromUTF8 (SOURCE_FOLDER "/resources")).getChildFile (file).loadFileAsData (data));
    return data;
}

TEST (ClearTypeface, DotsStayApartFromTheirLettersAtAnySize)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;

    for (auto* file : { "instrument/fonts/OpenSans-Semibold.ttf", "fonts/OpenSans-Regular.ttf", "fonts/OpenSans-Bold.ttf" })
    {
        const auto data = load (file);
        const juce::Typeface::Ptr face = new ClearTypeface (data.getData(), data.getSize());

        // Steps of 0.25 are exact in binary, so the loop does reach 44: 141 heights for each font.
        for (float height = 9.0f; height <= 44.0f; height += 0.25f)
        {
            const auto font = juce::Font (face).withHeight (height);

            for (juce::juce_wchar letter : { 0x69, 0x6a, 0xf6, 0x3a, 0x21 }) // i j ö : !
            {
                const auto rows = getRows (font, letter);
                // The first and last row are left out, as smoothing can make them faint without
                // any gap. For {40, 200, 60, 210, 90} the darkest is 210 and the faintest inner
                // row 60, which is below 115.5 and passes. This needs at least three rows, or
                // there is no inner row to read.
                const auto darkest = *std::max_element (rows.begin(), rows.end()), faintest = *std::min_element (rows.begin() + 1, rows.end() - 1);
                EXPECT_LT (faintest, 0.55 * darkest) << file << " " << height << " " << juce::String::charToString (letter);
            }

            // The dot is no taller than a pixel above the letters that reach highest.
            EXPECT_LE (getRows (font, 'i').size(), getRows (font, 'l').size() + 1) << file << " " << height;
        }
    }
}

TEST (ClearTypeface, CharactersThatTheFontLacksComeFromAFontOfTheSystem)
{
    // A machine whose only font knows Cyrillic, but no Japanese
    const host::ScopedFolder machine ("FONTCONFIG_PATH", "fonts-");
    const std::filesystem::path fonts (SOURCE_FOLDER "/resources/instrument/fonts");
    std::filesystem::copy (fonts / "OpenSans-Semibold.ttf", machine.path);
    // This has to be written before JUCE starts, as fontconfig reads its configuration when it is
    // first used. The font folder is also the cache folder, so nothing is left elsewhere.
    std::ofstream (machine.path / "fonts.conf")
        << "<fontconfig><dir>" << machine.path.string() << "</dir><cachedir>" << machine.path.string() << "</cachedir></fontconfig>";

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const auto own = load ("fonts/TitilliumWeb-Regular.ttf"), systems = load ("instrument/fonts/OpenSans-Semibold.ttf");
    // The plain typefaces are the references: "before" for glyphs that the font has itself,
    // "system" for the one that must be borrowed.
    const juce::Typeface::Ptr face = new ClearTypeface (own.getData(), own.getSize()),
                              before = juce::Typeface::createSystemTypefaceFor (own.getData(), own.getSize()),
                              system = juce::Typeface::createSystemTypefaceFor (systems.getData(), systems.getSize());

    const auto getShape = [] (juce::Typeface& typeface, juce::juce_wchar character)
    {
        juce::Path path;
        // The character code is passed as the glyph number, so this works just for typefaces that
        // number their glyphs by character.
        typeface.getOutlineForGlyph ((int) character, path);
        return path.getBounds();
    };

    const juce::String text (juce::CharPointer_UTF8 ("\xc3\xa9\xc2\xa0\xd0\x96\xe6\xbc\xa2")); // e with an accent, a hard space, Zhe, Kan
    const auto zhe = getShape (*face, text[2]), capital = getShape (*face, 'H');
    EXPECT_EQ (getShape (*face, text[0]), getShape (*before, text[0]));
    // The aspect ratio doesn't depend on scale, so it shows whose shape this is. The height and
    // bottom are then compared with the font's own H, because a borrowed capital has to be scaled
    // to match its neighbours and stand on the same baseline.
    EXPECT_NEAR (zhe.getAspectRatio(), getShape (*system, text[2]).getAspectRatio(), 0.001f);
    EXPECT_NEAR (zhe.getHeight(), capital.getHeight(), 0.1f);
    EXPECT_NEAR (zhe.getBottom(), capital.getBottom(), 0.01f);
    EXPECT_GT (getShape (*face, text[3]).getHeight(), 0.3f) << "a box";

    // Where the caret goes
    juce::Array<int> glyphs;
    juce::Array<float> x;
    face->getGlyphPositions (text, glyphs, x);
    // Four characters give five positions, the last being the end of the text. x[2] is where Zhe
    // begins, so the two characters before it must be as wide as in the plain typeface.
    ASSERT_EQ (x.size(), 5);
    EXPECT_FLOAT_EQ (x[2], before->getStringWidth (text.substring (0, 2)));
    EXPECT_GT (x[3] - x[2], zhe.getRight());
    EXPECT_FLOAT_EQ (x[4], face->getStringWidth (text));
}
