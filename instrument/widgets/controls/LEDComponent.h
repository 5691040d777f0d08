#pragma once

#include "WidgetUpdater.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace fennik
{

/** A lamp that shines as brightly as its value, from 0 to 1. */
class LEDComponent : public juce::Component
{
public:
    enum ColourIds
    {
        lineColourId = 0x70000200,
        fillColourId = 0x70000201
    };

    LEDComponent();
    ~LEDComponent() override;

    void setValue (float);
    float getValue() const noexcept { return value; }

    /** Values are rounded to as many steps as this; 1 lights the lamp for all above 0, and 0 lets them as they are. */
    void setInterval (float newInterval) { interval = newInterval; }

    void setOutline (float lineWidth, float cornerRadius);

    /** Shows the newest value. The updater calls this every 20 ms. */
    void update();

    void paint (juce::Graphics&) override;

private:
    float value = 0.0f, drawnValue = 0.0f;
    float interval = 0.0f, lineWidth = 2.0f, cornerRadius = 0.0f;
    juce::SharedResourcePointer<WidgetUpdater<LEDComponent>> updater;
};

} // namespace fennik
