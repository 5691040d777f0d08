#pragma once

#include "GraphicDisplayComponent.h"

namespace fennik
{

/** The frame of a chart: axes with ticks, and finer ticks between them. */
class GraphComponent final : public GraphicDisplayComponent
{
public:
    struct Ticks
    {
        int count = 0; ///< parts that they divide the whole into, or those between two larger ones
        bool areDots = false;
        float size = 4.0f;
        float offset = 0.0f; ///< of the finer ones behind a larger one, in parts
    };

    struct Axis
    {
        bool isShown = false;
        Ticks markers, subdivisions;
    };

    GraphComponent() : GraphicDisplayComponent ({}) {}

    /** Justifications tell at which edge an axis lies, and on which side of it its ticks. */
    void setAxes (const Axis& horizontal, const Axis& vertical, juce::Justification axes, juce::Justification markers);

    void paint (juce::Graphics&) override;

private:
    class Painter;

    Axis xAxis, yAxis;
    juce::Justification axisSide { juce::Justification::bottomLeft }, markerSide { juce::Justification::bottomLeft };
};

} // namespace fennik
