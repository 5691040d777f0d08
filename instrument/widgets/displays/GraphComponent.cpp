/*
 * Draws a graph's two axes with their markers and subdivisions. For each axis paint makes a
 * Painter, which gathers lines and dots in separate paths, since the former are stroked and the
 * latter filled. Painter works in coordinates along and across the axis and swaps them only when
 * it adds to a path, so one set of rules serves both directions.
 */
#include "GraphComponent.h"

#include <cmath>

namespace fennik
{

/** Draws one axis. "Along" runs in its direction, "across" away from the upper or left edge. */
class GraphComponent::Painter
{
public:
    // A width of 1 or 3 gives a half of 0.5, a width of 2 gives 0.
    Painter (juce::Rectangle<float> area, bool isHorizontalAxis, float lineWidth)
        : isHorizontal (isHorizontalAxis), half (0.5f * lineWidth - std::floor (0.5f * lineWidth)),
          start (isHorizontal ? area.getX() : area.getY()), end (isHorizontal ? area.getRight() : area.getBottom()),
          edge (isHorizontal ? area.getY() : area.getX()), depth (isHorizontal ? area.getHeight() : area.getWidth())
    {
    }

    void add (const Axis& axis, juce::Justification axisSide, juce::Justification markerSide)
    {
        const float place = edge + depth * getSide (axisSide);

        if (axis.isShown)
            addLine ({ start, place + half }, { end, place + half });

        // Whole pixels keep the markers evenly spaced. A length of 101 with 10 markers gives a
        // step of 10 and ticks from 0 to 100, the last one still inside. The max avoids a division
        // by zero before the count is checked.
        const int step = (int) (end - start - 1.0f) / std::max (1, axis.markers.count);

        // A step of 0 would keep the loop below from ever ending.
        if (axis.markers.count <= 0 || step < 1)
            return;

        // With a step of 10, 5 subdivisions and an offset of 0.5, fine ticks fall at 1, 3, 5, 7
        // and 9 after each marker.
        const int fineStep = axis.subdivisions.count > 0 ? step / axis.subdivisions.count : 2 * step;

        for (float marker = start; marker < end; marker += (float) step)
        {
            addTick (axis.markers, marker, place, getSide (markerSide));

            // More subdivisions than pixels in a step make fineStep 0, which would loop for ever.
            if (fineStep > 0)
                for (float fine = marker + axis.subdivisions.offset * (float) fineStep; fine < marker + (float) step; fine += (float) fineStep)
                    addTick (axis.subdivisions, fine, place, getSide (juce::Justification::bottomLeft));
        }
    }

    juce::Path lines, dots;

private:
    /** 0 for the upper or left side, 1 for the other one */
    float getSide (juce::Justification side) const
    {
        const auto isFirst = side.testFlags (isHorizontal ? juce::Justification::top : juce::Justification::left);
        const auto isLast = side.testFlags (isHorizontal ? juce::Justification::bottom : juce::Justification::right);
        return isFirst ? 0.0f : isLast ? 1.0f : 0.5f;
    }

    // Swaps the two for the vertical axis, where along is y.
    juce::Point<float> getPoint (juce::Point<float> alongAndAcross) const
    {
        return isHorizontal ? alongAndAcross : juce::Point<float> (alongAndAcross.y, alongAndAcross.x);
    }

    void addLine (juce::Point<float> from, juce::Point<float> to)
    {
        lines.startNewSubPath (getPoint (from));
        lines.lineTo (getPoint (to));
    }

    void addTick (const Ticks& ticks, float along, float axis, float side)
    {
        // For a line of size 6 on an axis at 50, side 0 covers 44 to 50, side 1 covers 50 to 56,
        // and 0.5 is centred on the axis.
        const float across = axis - ticks.size * (1.0f - side);

        if (ticks.areDots)
            dots.addEllipse (juce::Rectangle<float> (ticks.size, ticks.size).withCentre (getPoint ({ along + half, across + half })));
        else
            addLine ({ along + half, across }, { along + half, across + ticks.size });
    }

    const bool isHorizontal;
    const float half; ///< puts lines of odd width on whole pixels
    const float start, end, edge, depth;
};

// Both axes share each justification and read only their own flags from it: bottomLeft puts the
// horizontal axis at the bottom and the vertical one at the left.
void GraphComponent::setAxes (const Axis& horizontal, const Axis& vertical, juce::Justification axes, juce::Justification markers)
{
    xAxis = horizontal;
    yAxis = vertical;
    axisSide = axes;
    markerSide = markers;
    repaint();
}

void GraphComponent::paint (juce::Graphics& g)
{
    const auto area = style.insets.subtractedFrom (getLocalBounds()).toFloat();

    for (const auto isHorizontal : { true, false })
    {
        // Direction is fixed for a Painter and its paths only grow, so each axis needs a new one.
        Painter painter (area, isHorizontal, style.lineWidth);
        painter.add (isHorizontal ? xAxis : yAxis, axisSide, markerSide);

        g.setColour (findColour (lineColourId));
        g.strokePath (painter.lines, juce::PathStrokeType (style.lineWidth));
        g.setColour (findColour (startColourId));
        g.fillPath (painter.dots);
    }
}

} // namespace fennik
