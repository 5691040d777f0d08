#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane_utilities
{

/** A control with a point in an area. Look-and-feels draw it without knowing which one it is. */
class XYComponent : public juce::Component
{
public:
    struct LookAndFeelMethods
    {
        virtual ~LookAndFeelMethods() = default;

        /** x runs from 0 at the left to 1 at the right edge of the area, y from 0 at its lower to 1 at its upper edge. */
        virtual void drawXYComponent (juce::Graphics&, XYComponent&, juce::Rectangle<float> area, float x, float y) = 0;
    };
};

} // namespace corvane_utilities
