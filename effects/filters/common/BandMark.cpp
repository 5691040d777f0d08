/*
 * Fills a disc in the band's colour and draws its number in the background colour, so the digit
 * seems cut out.
 */
#include "BandMark.h"

#include "effects/editor/NumberGlyph.h"
#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

void drawBandMark (juce::Graphics& g, const juce::Component& component, int band, juce::Colour colour, bool isOn,
                   juce::Rectangle<float> area)
{
    const auto ground = component.findColour (PluginLookAndFeel::backgroundTopColourId);
    // Off means halfway to the ground. The colour's own alpha is dropped first.
    g.setColour (ground.interpolatedWith (colour.withAlpha (1.0f), isOn ? 1.0f : 0.5f));
    g.fillEllipse (area);

    g.setColour (ground);
    g.setFont (juce::Font (12.0f, juce::Font::bold));
    drawNumberGlyph (g, band + 1, area.reduced (4.0f));
}

} // namespace corvane
