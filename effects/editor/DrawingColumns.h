#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <algorithm>
#include <vector>

namespace corvane
{

/** Divides a component into columns, so that a curve is drawn only around the places where it has moved.

    The columns meet on whole pixels at all usual scales of a window: what is drawn in each of them joins without a seam.
*/
template <typename Function>
void forEachColumn (const juce::Component& component, Function&& function)
{
    constexpr auto width = 120; // a multiple of 20

    const auto* window = component.findParentComponentOfClass<juce::AudioProcessorEditor>();
    const auto left = window != nullptr ? window->getLocalPoint (&component, juce::Point<int>()).x : 0;

    for (auto x = -(left % width); x < component.getWidth(); x += width)
        function (juce::Rectangle<int> (x, 0, width, component.getHeight()));
}

/** Calls `draw` for each column that has to be painted, with nothing but that column to draw on. */
template <typename Draw>
void drawInColumns (juce::Graphics& g, const juce::Component& component, Draw&& draw)
{
    forEachColumn (component, [&] (juce::Rectangle<int> column)
    {
        const juce::Graphics::ScopedSaveState state (g);

        if (g.reduceClipRegion (column))
            draw (column);
    });
}

/** Strokes a line in no more than the room it takes: high ground costs time even where nothing is drawn. */
inline void strokeWithin (juce::Graphics& g, const juce::Path& line, const juce::PathStrokeType& stroke)
{
    const juce::Graphics::ScopedSaveState state (g);

    if (g.reduceClipRegion (line.getBounds().expanded (stroke.getStrokeThickness()).getSmallestIntegerContainer()))
        g.strokePath (line, stroke);
}

/** The points of a curve that matter in a column: with the last one before it and the first one behind it. */
inline juce::Range<size_t> findPointsIn (const std::vector<juce::Point<float>>& points, juce::Rectangle<int> column)
{
    constexpr auto lineWidth = 3.0f;

    const auto find = [&] (float x)
    {
        return (size_t) (std::lower_bound (points.begin(), points.end(), x, [] (auto point, float edge) { return point.x < edge; })
                         - points.begin());
    };

    const auto first = find ((float) column.getX() - lineWidth), last = find ((float) column.getRight() + lineWidth);
    return { first > 0 ? first - 1 : 0, std::min (last + 1, points.size()) };
}

} // namespace corvane
