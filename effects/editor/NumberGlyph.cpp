/*
 * Turns a digit into a path and fills it scaled to the area, keeping its proportions; the font's
 * own size therefore doesn't matter.
 */
#include "NumberGlyph.h"

namespace corvane
{

void drawNumberGlyph (juce::Graphics& g, int digit, juce::Rectangle<float> area)
{
    juce::GlyphArrangement glyphs;
    glyphs.addLineOfText (g.getCurrentFont(), juce::String (digit), 0.0f, 0.0f);

    juce::Path outline;
    glyphs.createPath (outline);
    g.fillPath (outline, outline.getTransformToScaleToFit (area, true));
}

} // namespace corvane
