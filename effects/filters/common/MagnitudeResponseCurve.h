#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <vector>

namespace corvane
{

/** A response drawn across a graph. */
class MagnitudeResponseCurve
{
public:
    /** Each point lies to the right of the one before. None hide the curve. */
    void setPoints (const std::vector<juce::Point<float>>&, float lineThickness);

    /** Draws what lies in a column of the graph. */
    void drawLine (juce::Graphics&, juce::Rectangle<int> column) const;

    /** Fills what lies between the curve and a height there. */
    void fillTo (juce::Graphics&, juce::Rectangle<int> column, float y) const;

    /** The point on the curve that lies closest to another one. */
    juce::Point<float> findNearest (juce::Point<float>) const;

private:
    juce::Path makeLine (juce::Rectangle<int> column) const;

    std::vector<juce::Point<float>> points;
    float thickness = 1.0f;
};

} // namespace corvane
