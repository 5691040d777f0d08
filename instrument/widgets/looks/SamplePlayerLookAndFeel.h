#pragma once

#include "InstrumentLookAndFeel.h"

namespace fennik
{

/** A second look for parts of the window, which the preset browser builds on: shaded knobs with a pointer, bevelled buttons and
    plain group boxes with an accent along their top.
*/
class SamplePlayerLookAndFeel : public InstrumentLookAndFeel
{
public:
    SamplePlayerLookAndFeel();

    /** Text that seems pressed into its background; flat when it isn't enabled. */
    virtual void drawEmbossedText (juce::Graphics&, const juce::String&, juce::Colour, bool isEnabled, juce::Rectangle<float>,
                                   juce::Justification, bool useEllipses);

    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour&, bool isMouseOver, bool isDown) override;

    void drawRotarySlider (juce::Graphics&, int x, int y, int width, int height, float position, float startAngle, float endAngle,
                           juce::Slider&) override;
    void drawLinearSliderBackground (juce::Graphics&, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                                     float maxSliderPos, juce::Slider::SliderStyle, juce::Slider&) override;
    void drawLinearSliderThumb (juce::Graphics&, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                                float maxSliderPos, juce::Slider::SliderStyle, juce::Slider&) override;

private:
    static Palette makePalette();

    void drawKnobBody (juce::Graphics&, juce::Rectangle<float>, const juce::Slider&) const;

    void drawButtonLabel (juce::Graphics&, const juce::Button&, juce::Colour, juce::Rectangle<int>) override;
    void drawGroupBox (juce::Graphics&, juce::Rectangle<float>, juce::Colour outline, const juce::GroupComponent&) override;
};

} // namespace fennik
