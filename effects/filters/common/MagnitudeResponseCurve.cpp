/*
 * Keeps a curve as a thinned list of points and strokes or fills the part that a column of the
 * graph needs. setPoints() does the thinning once, so that later drawing and searching work on few
 * points. The points must rise strictly in x, since the thinning divides by the distance between
 * them.
 */
#include "MagnitudeResponseCurve.h"

#include "effects/editor/DrawingColumns.h"

namespace corvane
{

/** Leaves out what a straight line between other points meets anyway: most of a curve that is drawn many times a second. */
static std::vector<juce::Point<float>> simplify (const std::vector<juce::Point<float>>& points)
{
    constexpr auto tolerance = 0.05f;
    constexpr auto anySlope = std::numeric_limits<float>::infinity();

    std::vector<juce::Point<float>> kept { points.front() };
    auto flattest = -anySlope, steepest = anySlope; // of the lines from the last kept point that meet all points since

    for (size_t i = 1; i < points.size(); ++i)
    {
        auto way = points[i] - kept.back();

        // The allowed slopes form a wedge that narrows with each point. From (0, 0), a point at
        // (1, 0) allows slopes from -0.05 to 0.05. A next one at (2, 0.2) lies above 0.05 * 2 =
        // 0.1, so (1, 0) is kept and a new wedge opens from there.
        if (way.y < flattest * way.x || way.y > steepest * way.x)
        {
            kept.push_back (points[i - 1]);
            way = points[i] - kept.back();
            flattest = -anySlope;
            steepest = anySlope;
        }

        flattest = juce::jmax (flattest, (way.y - tolerance) / way.x);
        steepest = juce::jmin (steepest, (way.y + tolerance) / way.x);
    }

    // The loop keeps only points before the last, so the curve's end has to be added here.
    kept.push_back (points.back());
    return kept;
}

void MagnitudeResponseCurve::setPoints (const std::vector<juce::Point<float>>& newPoints, float lineThickness)
{
    // simplify() reads the first and last point, so an empty list must not reach it.
    points = newPoints.empty() ? newPoints : simplify (newPoints);
    thickness = lineThickness;
}

juce::Path MagnitudeResponseCurve::makeLine (juce::Rectangle<int> column) const
{
    const auto part = findPointsIn (points, column);
    juce::Path line;

    if (part.isEmpty())
        return line;

    line.startNewSubPath (points[part.getStart()]);

    for (auto i = part.getStart() + 1; i < part.getEnd(); ++i)
        line.lineTo (points[i]);

    return line;
}

void MagnitudeResponseCurve::drawLine (juce::Graphics& g, juce::Rectangle<int> column) const
{
    strokeWithin (g, makeLine (column), { thickness, juce::PathStrokeType::beveled });
}

void MagnitudeResponseCurve::fillTo (juce::Graphics& g, juce::Rectangle<int> column, float y) const
{
    auto area = makeLine (column);

    if (area.isEmpty())
        return;

    const auto ends = area.getBounds();
    // The line ends at its right, so the outline goes down there first; the other order would make
    // it cross itself.
    area.lineTo (ends.getRight(), y);
    area.lineTo (ends.getX(), y);
    area.closeSubPath();
    g.fillPath (area);
}

juce::Point<float> MagnitudeResponseCurve::findNearest (juce::Point<float> target) const
{
    // Without points, the answer is so far away that it fails a caller's test for nearness.
    auto nearest = points.empty() ? juce::Point<float> (-1.0e6f, -1.0e6f) : points.front();
    auto distance = target.getDistanceFrom (nearest);

    for (size_t i = 1; i < points.size(); ++i)
    {
        juce::Point<float> candidate;
        const auto candidateDistance = juce::Line<float> (points[i - 1], points[i]).getDistanceFromPoint (target, candidate);

        if (candidateDistance < distance)
        {
            nearest = candidate;
            distance = candidateDistance;
        }
    }

    return nearest;
}

} // namespace corvane
