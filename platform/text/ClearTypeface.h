#pragma once

#include <juce_graphics/juce_graphics.h>

namespace corvane
{

/** A typeface whose dots and accents stay apart from their letters at any size.

    What lies between an "i" and its dot is thinner than a pixel in small text. Where it falls across two rows of pixels, neither
    is dark enough to be seen, and the "i" reads as an "l". Here such a dot lies up to a pixel higher.

    File names in another encoding are drawn as what they most likely say.
*/
class ClearTypeface : public juce::Typeface
{
public:
    /** The file must be a font; JUCE doesn't survive another. */
    ClearTypeface (const void* fontFile, size_t size) : ClearTypeface (createSystemTypefaceFor (fontFile, size)) {}

    float getAscent() const override    { return face->getAscent(); }
    float getDescent() const override    { return face->getDescent(); }
    float getHeightToPointsFactor() const override    { return face->getHeightToPointsFactor(); }
    float getStringWidth (const juce::String& text) override    { return face->getStringWidth (decode (text)); }
    void getGlyphPositions (const juce::String& text, juce::Array<int>& glyphs, juce::Array<float>& x) override    { face->getGlyphPositions (decode (text), glyphs, x); }
    bool getOutlineForGlyph (int glyph, juce::Path& path) override    { return face->getOutlineForGlyph (glyph, path); }
    juce::EdgeTable* getEdgeTableForGlyph (int glyph, const juce::AffineTransform&, float fontHeight) override;

private:
    explicit ClearTypeface (Ptr original) : Typeface (original->getName(), original->getStyle()), face (std::move (original)) {}

    /** As long as the text: JUCE counts on a glyph for each character. */
    static juce::String decode (const juce::String& text);

    const Ptr face;
};

} // namespace corvane
