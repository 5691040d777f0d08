#include "platform/text/ClearTypeface.h"

#include <gtest/gtest.h>
#include <juce_gui_basics/juce_gui_basics.h>

#include <algorithm>

using namespace corvane;

/** How much ink each row of pixels has, from the first that has some to the last. */
static std::vector<int> getRows (const juce::Font& font, juce::juce_wchar letter)
{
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
    rows.erase (std::find_if (rows.rbegin(), rows.rend(), hasInk).base(), rows.end());
    rows.erase (rows.begin(), std::find_if (rows.begin(), rows.end(), hasInk));
    return rows;
}

TEST (ClearTypeface, DotsStayApartFromTheirLettersAtAnySize)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;

    for (auto* file : { "instrument/fonts/OpenSans-Semibold.ttf", "fonts/OpenSans-Regular.ttf", "fonts/OpenSans-Bold.ttf" })
    {
        juce::MemoryBlock data;
        ASSERT_TRUE (juce::File (juce::String::fromUTF8 (SOURCE_FOLDER "/resources")).getChildFile (file).loadFileAsData (data));
        const juce::Typeface::Ptr face = new ClearTypeface (data.getData(), data.getSize());

        for (float height = 9.0f; height <= 44.0f; height += 0.25f)
        {
            const auto font = juce::Font (face).withHeight (height);

            for (juce::juce_wchar letter : { 0x69, 0x6a, 0xf6, 0x3a, 0x21 }) // i j ö : !
            {
                const auto rows = getRows (font, letter);
                const auto darkest = *std::max_element (rows.begin(), rows.end()), faintest = *std::min_element (rows.begin() + 1, rows.end() - 1);
                EXPECT_LT (faintest, 0.55 * darkest) << file << " " << height << " " << juce::String::charToString (letter);
            }

            // The dot is no taller than a pixel above the letters that reach highest.
            EXPECT_LE (getRows (font, 'i').size(), getRows (font, 'l').size() + 1) << file << " " << height;
        }
    }
}
