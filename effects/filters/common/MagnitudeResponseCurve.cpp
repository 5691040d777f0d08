#include "MagnitudeResponseCurve.h"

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

    kept.push_back (points.back());
    return kept;
}

void MagnitudeResponseCurve::setPoints (const std::vector<juce::Point<float>>& newPoints, float lineThickness)
{
    points.clear();
    line.clear();
    outline.clear();

    if (newPoints.empty())
        return;

    points = simplify (newPoints);
    line.startNewSubPath (points.front());

    for (auto point : points)
        line.lineTo (point);

    constexpr auto accuracy = 4.0f;
    juce::PathStrokeType (lineThickness, juce::PathStrokeType::beveled).createStrokedPath (outline, line, {}, accuracy);
}

void MagnitudeResponseCurve::drawLine (juce::Graphics& g) const
{
    g.fillPath (outline);
}

void MagnitudeResponseCurve::fillTo (juce::Graphics& g, float y) const
{
    if (points.empty())
        return;

    auto area = line;
    area.lineTo (points.back().x, y);
    area.lineTo (points.front().x, y);
    area.closeSubPath();
    g.fillPath (area);
}

juce::Point<float> MagnitudeResponseCurve::findNearest (juce::Point<float> target) const
{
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
