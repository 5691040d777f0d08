/*
 * Draws the whole axis with a box for the visible range, and turns drags of the box or its edges
 * into a new range. A press stores the grip and the view, and each drag event computes the range
 * afresh from that stored view and the total offset, so rounding does not add up. The result goes
 * into the shared view, and the release clears the grip.
 */
#include "TapSelectorOverview.h"

#include "QuillonProcessor.h"
#include "effects/editor/PluginLookAndFeel.h"

namespace corvane
{

constexpr auto axisEnd = TapEngine::longestDelaySeconds;
constexpr int edgeWidth = 6;

TapSelectorOverview::TapSelectorOverview (const MultiTapAudioProcessor& p, SharedTapView& v) : processor (p), view (v)
{
    setRepaintsOnMouseActivity (true);
}

int TapSelectorOverview::getX (double seconds) const
{
    return juce::roundToInt (seconds / axisEnd * getWidth());
}

void TapSelectorOverview::paint (juce::Graphics& g)
{
    const auto ink = findColour (PluginLookAndFeel::textColourId);
    const auto fill = [&] (juce::Rectangle<int> area, float alpha)
    {
        g.setColour (ink.withAlpha (alpha));
        g.fillRect (area);
    };

    const auto left = getX (view.get().left);
    // However far the view is zoomed in, the box keeps at least one pixel.
    auto box = getLocalBounds().withLeft (left).withWidth (juce::jmax (1, getX (view.get().right) - left));
    // A held grip stays lit even if the mouse leaves it; otherwise the one under the mouse is lit.
    const auto active = grip != Grip::none ? grip : isMouseOver() ? getGripAt (getMouseXYRelative().x) : Grip::none;

    fill (getLocalBounds(), 0.1f);

    // Taking the edge off the box first keeps the translucent fills from overlapping.
    if (active == Grip::leftEdge)
        fill (box.removeFromLeft (edgeWidth), 0.4f);
    else if (active == Grip::rightEdge)
        fill (box.removeFromRight (edgeWidth), 0.4f);

    // This relies on the order of Grip: box, boxSideways and boxUpright come last.
    fill (box, active >= Grip::box ? 0.3f : 0.2f);

    g.setColour (findColour (PluginLookAndFeel::accentColourId));

    for (int tap = 0; tap < MultiTapAudioProcessor::numTaps; ++tap)
        if (processor.isTapEnabled (tap))
            g.fillRect (juce::jmin (getWidth() - 1, getX (processor.getTapDelaySeconds (tap))), 0, 1, getHeight());
}

//==============================================================================
TapSelectorOverview::Grip TapSelectorOverview::getGripAt (int x) const
{
    constexpr auto reach = 5, narrowestWithEdges = 18;

    // A box from 40 to 60 has its left edge at 35 to 45, its right edge at 55 to 65, and the box
    // grip between them. One from 40 to 50 is too narrow for that and is a box from 35 to 55.
    const auto left = getX (view.get().left), right = getX (view.get().right);

    // A narrow box has no edges, but is as easy to hit.
    if (right - left < narrowestWithEdges)
        return x >= left - reach && x <= right + reach ? Grip::box : Grip::none;

    return std::abs (x - left) <= reach    ? Grip::leftEdge
           : std::abs (x - right) <= reach ? Grip::rightEdge
           : x > left && x < right         ? Grip::box
                                           : Grip::none;
}

void TapSelectorOverview::showCursorFor (Grip g)
{
    switch (g)
    {
        case Grip::none:          setMouseCursor (juce::MouseCursor::NormalCursor); break;
        case Grip::box:           setMouseCursor (juce::MouseCursor::UpDownLeftRightResizeCursor); break;
        case Grip::boxUpright:    setMouseCursor (juce::MouseCursor::UpDownResizeCursor); break;
        default:                  setMouseCursor (juce::MouseCursor::LeftRightResizeCursor); break;
    }
}

void TapSelectorOverview::mouseMove (const juce::MouseEvent& event)
{
    showCursorFor (getGripAt (event.x));
}

void TapSelectorOverview::mouseDown (const juce::MouseEvent& event)
{
    grip = getGripAt (event.x);
    viewAtStart = view.get();
}

void TapSelectorOverview::mouseDrag (const juce::MouseEvent& event)
{
    constexpr auto narrowest = TapView::narrowest;

    if (grip == Grip::none || ! event.mouseWasDraggedSinceMouseDown())
        return;

    const auto offset = event.getOffsetFromDragStart();

    // The first real movement decides between scrolling and zooming, and the choice holds until
    // the release. Equal distances count as sideways.
    if (grip == Grip::box)
    {
        grip = std::abs (offset.x) < std::abs (offset.y) ? Grip::boxUpright : Grip::boxSideways;
        showCursorFor (grip);
    }

    const auto& start = viewAtStart;
    // Both directions are scaled by the width, so a pixel down zooms by as much time as a pixel
    // sideways scrolls.
    const auto x = (double) offset.x / getWidth() * axisEnd, y = (double) offset.y / getWidth() * axisEnd;
    // Only the range is replaced; mode and selected tap stay as they are now.
    auto changed = view.get();

    if (grip == Grip::leftEdge)
    {
        changed.left = juce::jlimit (0.0, start.right - narrowest, start.left + x);
    }
    else if (grip == Grip::rightEdge)
    {
        changed.right = juce::jlimit (start.left + narrowest, axisEnd, start.right + x);
    }
    else if (grip == Grip::boxSideways)
    {
        // Limiting the distance instead of the two ends keeps the length: a view from 1 to 2
        // seconds dragged by -3 moves by -1, to 0 to 1.
        const auto distance = juce::jlimit (-start.left, axisEnd - start.right, x);
        changed.left = start.left + distance;
        changed.right = start.right + distance;
    }
    else
    {
        // The ends move in opposite directions around the middle. A drag down by 0.5 seconds turns
        // 1 to 3 into 1.5 to 2.5, and a drag up widens the range until its ends meet those of the
        // axis.
        const auto middle = (start.left + start.right) / 2.0;
        changed.left = std::max (0.0, std::min (middle - narrowest, start.left + y));
        changed.right = std::min (axisEnd, std::max (middle + narrowest, start.right - y));
    }

    view.set (changed);
}

void TapSelectorOverview::mouseUp (const juce::MouseEvent& event)
{
    grip = Grip::none;
    // The cursor still shows the drag, so it is chosen again for what is now under the mouse.
    mouseMove (event);
}

} // namespace corvane
