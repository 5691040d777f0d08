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

    void drawLine (juce::Graphics&) const;

    /** Fills what lies between the curve and a height. */
    void fillTo (juce::Graphics&, float y) const;

    /** The point on the curve that lies closest to another one. */
    juce::Point<float> findNearest (juce::Point<float>) const;

private:
    std::vector<juce::Point<float>> points;
    juce::Path line, outline;
};

} // namespace corvane
