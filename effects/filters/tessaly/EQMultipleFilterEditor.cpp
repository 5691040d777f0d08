/*
 * Adds soloing to the common graph. One parameter holds the soloed band's number, or -1 for none,
 * so soloing a band ends the solo of another. Double clicks and the removal of a band both go
 * through toggleSolo(), and the overlay marks the range that the processor reports.
 */
#include "EQMultipleFilterEditor.h"

#include "EqualiserFilterCollection.h"
#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

EQMultipleFilterEditor::EQMultipleFilterEditor (EqualiserAudioProcessor& p)
    : MultipleFilterEditor (p, std::make_unique<EqualiserFilterCollection> (p), { PluginLookAndFeel::firstHueColourId, true }),
      processor (p), soloBand (p, EqualiserAudioProcessor::soloBand, [this] { repaint(); })
{
}

void EQMultipleFilterEditor::toggleSolo (int band)
{
    soloBand.setValueWithGesture (isSoloed (band) ? -1.0f : (float) band);
}

void EQMultipleFilterEditor::setBandState (int band, int state)
{
    // Nothing on the screen could end the solo of a band that is gone.
    if (state == BandParameters::removed && isSoloed (band))
        toggleSolo (band);

    MultipleFilterEditor::setBandState (band, state);
}

void EQMultipleFilterEditor::paintOverlay (juce::Graphics& g)
{
    // Comes from the processor, not from the band's handle; an empty range draws nothing.
    const auto range = processor.getSoloRange();

    if (range.isEmpty())
        return;

    const auto colour = findColour (PluginLookAndFeel::textColourId);
    const auto area = getLocalBounds().toFloat().withLeft (getX (range.getStart())).withRight (getX (range.getEnd()));

    g.setColour (colour.withAlpha (0.2f));
    g.fillRect (area);
    g.setColour (colour.withAlpha (0.5f));

    // Each line is one pixel wide and centred on its edge, half inside the area and half outside.
    for (auto edge : { area.getX(), area.getRight() })
        g.fillRect (juce::Rectangle<float> (1.0f, area.getHeight()).withCentre ({ edge, area.getCentreY() }));
}

// The handle of a shelf with 12 dB of gain stands at 6 dB, so it rises by half a unit per decibel.
float EQMultipleFilterEditor::getHandleRise (const BandParameters& band) const
{
    // At its frequency, a shelf has half its gain.
    return band.shape == BiquadFilter::lowShelf || band.shape == BiquadFilter::highShelf ? 0.5f : 1.0f;
}

} // namespace corvane
