#pragma once

#include "GraphicDisplayComponent.h"

#include "instrument/common/AutomationLanes.h"
#include "instrument/widgets/WidgetHost.h"

namespace fennik
{

/** The figure that two recorded parameters draw together, with a dot at every beat and one where they are now. */
class XYPathComponent final : public GraphicDisplayComponent
{
public:
    enum Values
    {
        active,
        record,
        cycleActive,
        cycleEnd, ///< the length in beats
        position,
        x,
        y
    };

    explicit XYPathComponent (const WidgetHost&);

    void setLanes (const AutomationLanes&);

    void paint (juce::Graphics&) override;

private:
    void valueChanged (std::size_t place) override;
    void makeCurve (juce::Path&) override;
    void paintGuides (juce::Graphics&) override;

    juce::Point<float> getPoint (float xValue, float yValue) const;

    const WidgetHost& host;
    AutomationLanes lanes;
    std::vector<juce::Point<float>> beats;
    juce::Point<float> drawnDot;
};

} // namespace fennik
