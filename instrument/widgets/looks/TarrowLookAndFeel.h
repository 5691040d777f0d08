/*
 * JUCE calls the public overrides while controls paint themselves. The private ones are called
 * back from XYLookAndFeel, which has settled a fader's rail and groove by then. Nothing is stored
 * here between calls: colours and states are read afresh at each painting.
 */
#pragma once

#include "XYLookAndFeel.h"

namespace corvane_utilities
{

/** Grey fields with amber text, flat framed buttons, and knobs and faders between tick marks. */
class TarrowLookAndFeel : public XYLookAndFeel
{
public:
    TarrowLookAndFeel();

    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour&, bool isMouseOver, bool isDown) override;
    void drawButtonText (juce::Graphics&, juce::TextButton&, bool isMouseOver, bool isDown) override;
    void drawToggleButton (juce::Graphics&, juce::ToggleButton&, bool isMouseOver, bool isDown) override;

    void drawRotarySlider (juce::Graphics&, int x, int y, int width, int height, float position, float startAngle, float endAngle,
                           juce::Slider&) override;

private:
    void drawFader (juce::Graphics&, Area rail, Area groove, float sliderPos, const juce::Slider&) override;
    juce::Colour getGridColour() const override;

    // Neither of these two dims a disabled button; drawToggleButton does so around both.
    void drawBody (juce::Graphics&, const juce::Button&, bool isMouseOver, bool isDown) const;
    void drawLabel (juce::Graphics&, const juce::Button&) const;
};

} // namespace corvane_utilities
