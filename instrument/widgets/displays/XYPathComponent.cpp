/*
 * Draws two automation lanes against each other, one as x and the other as y, and a larger dot at
 * their present values. makeCurve samples both lanes into a path and notes the points on whole
 * beats, which paint then marks. New lanes or another cycle length renew the curve, while a change
 * of x or y repaints just the dot's surroundings.
 */
#include "XYPathComponent.h"

namespace fennik
{

XYPathComponent::XYPathComponent (const WidgetHost& widgetHost) : GraphicDisplayComponent ({ 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f }), host (widgetHost)
{
    style.insets = juce::BorderSize<int> (8); // for the whole dot
}

void XYPathComponent::setLanes (const AutomationLanes& newLanes)
{
    lanes = newLanes;
    updateCurve();
}

// Values from 0 to 1 fill the area, with 0 at the left and at the bottom: in an area of 200 by 100
// at the origin, 0.25 and 0.25 give the point (50, 75).
juce::Point<float> XYPathComponent::getPoint (float xValue, float yValue) const
{
    const auto area = getCurveArea();
    return { area.getX() + area.getWidth() * xValue, area.getBottom() - area.getHeight() * yValue };
}

void XYPathComponent::makeCurve (juce::Path& path)
{
    constexpr int stepsPerBeat = 8;
    const auto* xLane = lanes.find (getParameterLocation (getParameter (x)).index);
    const auto* yLane = lanes.find (getParameterLocation (getParameter (y)).index);
    // Cleared before the early return, so that no dots of an earlier figure stay behind when a
    // lane is missing.
    beats.clear();

    if (xLane == nullptr || yLane == nullptr)
        return;

    const auto id = getParameter (cycleEnd);
    // Without a parameter for the cycle's end, the lane that goes on longer sets the length.
    const double length = id != noParameter ? host.normalisedToPlain (id, getValue (cycleEnd)) : std::max (xLane->rbegin()->first, yLane->rbegin()->first);

    // Both ends are included: a length of 4 beats gives 33 points and, with the one at 0, 5 dots.
    for (int i = 0; i <= (int) (length * stepsPerBeat); ++i)
    {
        const double beat = (double) i / stepsPerBeat;
        const auto point = getPoint (AutomationLanes::getValueAt (*xLane, beat, length), AutomationLanes::getValueAt (*yLane, beat, length));

        if (i == 0)
            path.startNewSubPath (point);
        else
            path.lineTo (point);

        if (i % stepsPerBeat == 0)
            beats.push_back (point);
    }
}

/** The dot moves all the time, the figure seldom. */
void XYPathComponent::valueChanged (std::size_t place)
{
    if (place == cycleEnd)
        return updateCurve();

    if (place != x && place != y)
        return;

    // Both the old place and the new one. drawnDot changes only in paint, so after several changes
    // between two paints it still tells where the dot is on the screen.
    for (auto dot : { drawnDot, getPoint (getValue (x), getValue (y)) })
        repaint (juce::Rectangle<float> (dot, dot).expanded (style.marker.size.x + 2.0f).getSmallestIntegerContainer());
}

void XYPathComponent::paintGuides (juce::Graphics& g)
{
    const auto area = getCurveArea();
    g.setColour (findStateColour (guideColourId));

    for (float part : { 0.25f, 0.5f, 0.75f })
    {
        g.fillRect (area.getX() + area.getWidth() * part, area.getY(), 1.0f, area.getHeight());
        g.fillRect (area.getX(), area.getY() + area.getHeight() * part, area.getWidth(), 1.0f);
    }
}

void XYPathComponent::paint (juce::Graphics& g)
{
    // Has to come before the loop over the beats, which are filled along with the curve.
    makeCurveIfOld();
    paintGuides (g);
    paintLine (g);

    const auto line = findStateColour (lineColourId);

    for (auto beat : beats)
        style.marker.draw (g, beat, line, line, line);

    drawnDot = getPoint (getValue (x), getValue (y));
    auto dot = style.marker;
    dot.size *= 1.6f;
    dot.radius *= 1.6f;
    dot.draw (g, drawnDot, findStateColour (handleLineColourId), findStateColour (handleStartColourId), findStateColour (handleEndColourId));
}

} // namespace fennik
