/*
 * Turns mouse drags into a point with coordinates from 0 to 1 and leaves its drawing to a
 * look-and-feel. mouseDown() fixes where a drag starts, mouseDrag() adds the mouse's way to that
 * same start, and endDrag() closes the gesture, so that listeners get one end for each start.
 */
#include "XYPad.h"

namespace fennik
{

/** The window may close while the mouse holds the point. */
XYPad::~XYPad() { endDrag(); }

void XYPad::setXPosition (float x)
{
    position.x = x;
    pointMoved();
}

void XYPad::setYPosition (float y)
{
    position.y = y;
    pointMoved();
}

void XYPad::paint (juce::Graphics& g)
{
    for (juce::Component* component = this; component != nullptr; component = component->getParentComponent())
    {
        if (auto* look = dynamic_cast<LookAndFeelMethods*> (&component->getLookAndFeel()))
        {
            look->drawXYComponent (g, *this, getArea(), position.x, position.y);
            return;
        }
    }

    const auto colour = getLookAndFeel().findColour (juce::Slider::textBoxTextColourId);
    g.fillAll (colour.withAlpha (0.2f));
    g.setColour (colour);
    g.drawFittedText ("No XY LAF found", getLocalBounds().reduced (2), juce::Justification::centred, 2, 1.0f);
}

void XYPad::mouseDown (const juce::MouseEvent& event)
{
    if (! isEnabled() || isDragging)
        return;

    drag.start (event);
    isDragging = true;

    const auto point = getPoint();
    // In a fine drag, or when grabbed within its radius, the point stays where it is; otherwise it
    // starts from the mouse.
    start = drag.getSpeed (event.mods) < 1.0f || point.getDistanceFrom (event.position) <= pointRadius ? point : event.position;
    listeners.call ([this] (Listener& l) { l.xyPadDragStarted (*this); });
}

void XYPad::mouseDrag (const juce::MouseEvent& event)
{
    const auto area = getArea();

    if (! isDragging || area.isEmpty())
        return;

    const auto point = area.getConstrainedPoint (start + drag.getOffset (event));
    // In an area from 10 to 110 pixels down, a point at 35 gives a y of 0.75.
    position = { (point.x - area.getX()) / area.getWidth(), (area.getBottom() - point.y) / area.getHeight() };
    pointMoved();

    listeners.call ([this] (Listener& l) { l.xyPadChanged (*this, position.x, position.y); });
}

void XYPad::mouseUp (const juce::MouseEvent&) { endDrag(); }

void XYPad::endDrag()
{
    // The flag is cleared before the call, so a second end isn't reported.
    if (std::exchange (isDragging, false))
        listeners.call ([this] (Listener& l) { l.xyPadDragEnded (*this); });
}

} // namespace fennik
