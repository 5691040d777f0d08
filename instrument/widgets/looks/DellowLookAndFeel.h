/*
 * Declares a look that overrides the painting of buttons, groups and knobs, and leaves the general
 * layout of faders to its base class. The public methods are called by JUCE while it paints a
 * widget. The private const ones are the shared pieces they are put together from.
 */
#pragma once

#include "XYLookAndFeel.h"

namespace corvane_utilities
{

/** Pale blue fields with dark blue text, glossy buttons with a lamp, and knobs and faders with rows of green lights. */
class DellowLookAndFeel : public XYLookAndFeel
{
public:
    DellowLookAndFeel();

    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour&, bool isMouseOver, bool isDown) override;
    void drawButtonText (juce::Graphics&, juce::TextButton&, bool isMouseOver, bool isDown) override;
    void drawToggleButton (juce::Graphics&, juce::ToggleButton&, bool isMouseOver, bool isDown) override;

    void drawGroupComponentOutline (juce::Graphics&, int width, int height, const juce::String& text, const juce::Justification&,
                                    juce::GroupComponent&) override;

    void drawRotarySlider (juce::Graphics&, int x, int y, int width, int height, float position, float startAngle, float endAngle,
                           juce::Slider&) override;

private:
    // Comes with rail and groove already measured, so only the painting is decided here. Rail and
    // groove are passed by value, and changing them doesn't affect the caller.
    void drawFader (juce::Graphics&, Area rail, Area groove, float sliderPos, const juce::Slider&) override;
    juce::Colour getGridColour() const override;

    void drawBody (juce::Graphics&, const juce::Button&) const;
    void drawLabel (juce::Graphics&, const juce::Button&, juce::Colour) const;
    void drawRingOfLights (juce::Graphics&, Area knob, const KnobAngles&, float position, const juce::Slider&) const;
    void drawLights (juce::Graphics&, Area rail, float sliderPos, const juce::Slider&) const;
};

} // namespace corvane_utilities
