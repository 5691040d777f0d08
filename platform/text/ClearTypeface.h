#pragma once

#include "SystemFonts.h"

#include <unordered_map>

namespace corvane
{

/** A typeface whose dots and accents stay apart from their letters at any size.

    What lies between an "i" and its dot is thinner than a pixel in small text. Where it falls across two rows of pixels, neither
    is dark enough to be seen, and the "i" reads as an "l". Here such a dot lies up to a pixel higher.

    File names in another encoding are drawn as what they most likely say, and characters that the font lacks as in one of the system's.
*/
class ClearTypeface : public juce::Typeface
{
public:
    /** The file must be a font; JUCE doesn't survive another. */
    ClearTypeface (const void* fontFile, size_t size) : ClearTypeface (createSystemTypefaceFor (fontFile, size)) {}

    float getAscent() const override    { return face->getAscent(); }
    float getDescent() const override    { return face->getDescent(); }
    float getHeightToPointsFactor() const override    { return face->getHeightToPointsFactor(); }
    float getStringWidth (const juce::String&) override;
    void getGlyphPositions (const juce::String&, juce::Array<int>& glyphs, juce::Array<float>& x) override;
    bool getOutlineForGlyph (int glyph, juce::Path&) override;
    juce::EdgeTable* getEdgeTableForGlyph (int glyph, const juce::AffineTransform&, float fontHeight) override;

private:
    explicit ClearTypeface (Ptr original) : Typeface (original->getName(), original->getStyle()), face (std::move (original)) {}

    /** As long as the text: JUCE counts on a glyph for each character. */
    static juce::String decode (const juce::String& text);

    /** What is drawn in place of the face's own glyph, and how much wider that is. */
    struct Substitute
    {
        juce::Path outline;
        float extraWidth;
    };

    /** Null when the face has the character, or nobody has it. JUCE's numbers of glyphs are characters. */
    const Substitute* findSubstitute (int character);

    const Ptr face;
    std::unordered_map<int, std::optional<Substitute>> substitutes; ///< of all characters but ASCII that were drawn
    const juce::SharedResourcePointer<SystemFonts> systemFonts;
};

} // namespace corvane
