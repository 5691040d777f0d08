/*
 * Checks which typeface a font request ends in and how the centred text editor fits its text into
 * its width. Both tests first start JUCE's GUI and then create the shared look and feel, before
 * they ask for any font.
 */
#include "effects/editor/CentredTextEditor.h"
#include "effects/editor/PluginLookAndFeel.h"

#include <gtest/gtest.h>

using namespace corvane;

TEST (Looks, FontsComeOutInTheEmbeddedFaces)
{
    const juce::ScopedJuceInitialiser_GUI messageThread;
    PluginLookAndFeelInstances::getInstance();

    const auto sans = juce::Font::getDefaultSansSerifFontName(), mono = juce::Font::getDefaultMonospacedFontName();

    struct Case
    {
        juce::Font font;
        const char *family, *style;
    };

    // A weight that a family lacks is replaced by one it has: bold comes out as Medium in Roboto
    // Mono and Barlow Condensed.
    for (auto& c : { Case { { sans, "Regular", 12.0f }, "Open Sans", "Regular" },
                     Case { { sans, "Bold", 12.0f }, "Open Sans", "Bold" },
                     Case { { mono, "Regular", 12.0f }, "Roboto Mono", "Regular" },
                     Case { { mono, "Bold", 12.0f }, "Roboto Mono", "Medium" },
                     Case { { "Titillium Web", "Regular", 12.0f }, "Titillium Web", "Regular" },
                     Case { { "Titillium Web", "Bold", 12.0f }, "Titillium Web", "Bold" },
                     Case { { "Titillium Web", "Light", 12.0f }, "Titillium Web", "Light" },
                     Case { { "Barlow Condensed", "Bold", 12.0f }, "Barlow Condensed", "Medium" } })
    {
        const auto face = c.font.getTypefacePtr();
        EXPECT_EQ (face->getName(), c.family) << c.style;
        EXPECT_EQ (face->getStyle(), c.style) << c.family;
    }
}

TEST (Looks, TypedTextIsSqueezedToFit)
{
    const juce::ScopedJuceInitialiser_GUI messageThread;
    PluginLookAndFeelInstances::getInstance();

    CentredTextEditor editor;
    editor.setText ("1234.56 Hz");
    const auto width = editor.getFont().getStringWidthFloat (editor.getText());

    // Text is never stretched: with 1.2 times its width it keeps scale 1. At 0.8 it shrinks to
    // match, and at 0.5 it stops at 0.7.
    for (auto [room, scale] : { std::pair (1.2f, 1.0f), std::pair (0.8f, 0.8f), std::pair (0.5f, 0.7f) })
    {
        editor.setSize (juce::roundToInt (width * room), 20);
        EXPECT_NEAR (editor.getFont().getHorizontalScale(), scale, 0.01f) << room;
    }

    // Selects everything and leaves the caret at the end, after the 10 characters of "1234.56 Hz".
    editor.keyPressed (juce::KeyPress ('a', juce::ModifierKeys::commandModifier, 0));
    EXPECT_EQ (editor.getHighlightedText(), editor.getText());
    EXPECT_EQ (editor.getCaretPosition(), 10);
}
