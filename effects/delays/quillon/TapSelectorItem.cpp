/*
 * Draws one tap's column and turns drags of its handle into a new delay, while a child slider
 * edits the value of the current mode. A press selects the tap, a drag writes the time and the
 * release ends the gesture. The column does not move itself during this: its parent places it by
 * the processor's delay, and moved() then updates the bubble.
 */
#include "TapSelectorItem.h"

#include "TapAxis.h"

namespace corvane
{

TapSelectorItem::TapSelectorItem (MultiTapAudioProcessor& p, SharedTapView& v, int tapIndex)
    : processor (p), view (v), tap (tapIndex), time (p, tap),
      enable (p, p.getIndex (tap, MultiTapAudioProcessor::tapEnable), [] {})
{
    setRepaintsOnMouseActivity (true);
    showView();
}

void TapSelectorItem::showView()
{
    // A slider serves one mode for its whole life, so a new mode replaces it. As mode starts at
    // -1, the constructor's call makes the first one, on which resized() and hitTest() rely.
    if (std::exchange (mode, view.get().mode) != view.get().mode)
    {
        slider = std::make_unique<TapSlider> (processor, tap, mode);
        slider->onUserChange = [this] { view.selectTap (tap); };
        addAndMakeVisible (*slider);
        resized();
    }

    // Columns of close taps overlap, and the selected one has to be in reach. It comes forward
    // without taking the keyboard focus.
    if (isSelected())
        toFront (false);

    repaint();
}

void TapSelectorItem::place (double seconds)
{
    // The time is set before the tap goes on, so it does not start at its old place. No mouse
    // release follows here, hence the explicit end of the gesture.
    time.set (seconds);
    time.endGesture();
    enable.setValueWithGesture (1.0f);
}

void TapSelectorItem::resized()
{
    constexpr auto gap = 4;
    slider->setBounds (getLocalBounds().withTrimmedBottom (getHandle().getHeight() + gap));
}

void TapSelectorItem::paint (juce::Graphics& g)
{
    const auto handle = getHandle().toFloat();
    const auto accent = findColour (PluginLookAndFeel::accentColourId);

    if (isSelected())
    {
        g.setColour (accent.withMultipliedAlpha (0.12f));
        g.fillRoundedRectangle (getLocalBounds().toFloat(), 3.0f);
    }

    // What lies behind the handle must not mix with its number.
    g.setColour (findColour (PluginLookAndFeel::backgroundBottomColourId));
    g.fillRoundedRectangle (handle, 3.0f);
    g.setColour (isSelected() ? accent : accent.withMultipliedAlpha (isMouseOver() ? 0.5f : 0.3f));
    g.fillRoundedRectangle (handle, 3.0f);

    g.setColour (findColour (isSelected() ? PluginLookAndFeel::backgroundBottomColourId : PluginLookAndFeel::textColourId));
    g.setFont (13.0f);
    g.drawText (juce::String (tap + 1), handle, juce::Justification::centred, false);
}

//==============================================================================
bool TapSelectorItem::hitTest (int x, int y)
{
    // The slider expects x in its own coordinates; it ignores y.
    return getHandle().contains (x, y) || slider->hitTest (x - slider->getBounds().getX(), y);
}

void TapSelectorItem::mouseEnter (const juce::MouseEvent&)
{
    bubble = std::make_unique<ValueBubble> (*this);
    // The bubble would otherwise stay empty until the column moves.
    moved();
}

void TapSelectorItem::mouseExit (const juce::MouseEvent&)
{
    bubble.reset();
}

void TapSelectorItem::mouseDown (const juce::MouseEvent& event)
{
    // The column moves under the mouse during the drag, so positions are taken relative to the
    // parent, which stays in place.
    drag.start (event.getEventRelativeTo (getParentComponent()));
    // The drag's offset is added to the centre, not to the point that was grabbed, so the handle
    // does not jump: from a centre of 200, an offset of 15 leads to 215 wherever the press was.
    grabbedCentre = getX() + TapAxis::columnWidth / 2;
    view.selectTap (tap);
}

void TapSelectorItem::mouseDrag (const juce::MouseEvent& event)
{
    const auto way = drag.getOffset (event.getEventRelativeTo (getParentComponent())).x;

    // A click with an unsteady hand only selects.
    if (event.mouseWasDraggedSinceMouseDown())
        time.set (TapAxis { getParentWidth() }.getSeconds (grabbedCentre + way));
}

void TapSelectorItem::mouseUp (const juce::MouseEvent&)
{
    time.endGesture();
}

void TapSelectorItem::mouseDoubleClick (const juce::MouseEvent&)
{
    enable.setValueWithGesture (0.0f);
}

void TapSelectorItem::moved()
{
    // The text comes from the processor, so it shows the delay that was really set.
    if (bubble != nullptr)
        bubble->show (getMillisecondsText (processor.getTapDelaySeconds (tap)), getHandle(), ValueBubble::Side::above);
}

} // namespace corvane
