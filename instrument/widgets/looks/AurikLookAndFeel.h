#pragma once

#include "InstrumentLookAndFeel.h"

namespace fennik
{

/** The look of the instrument's window: flat and dark, with knobs that are a ring and a dot. Being JUCE's default
    look-and-feel, it also finds the typeface of every text in the window.
*/
class AurikLookAndFeel : public InstrumentLookAndFeel
{
public:
    AurikLookAndFeel();

    void fillTextEditorBackground (juce::Graphics&, int width, int height, juce::TextEditor&) override;
    void drawButtonBackground (juce::Graphics&, juce::Button&, const juce::Colour&, bool isMouseOver, bool isDown) override;

    void drawRotarySlider (juce::Graphics&, int x, int y, int width, int height, float position, float startAngle, float endAngle,
                           juce::Slider&) override;
    void drawLinearSliderBackground (juce::Graphics&, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                                     float maxSliderPos, juce::Slider::SliderStyle, juce::Slider&) override;
    void drawLinearSliderThumb (juce::Graphics&, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                                float maxSliderPos, juce::Slider::SliderStyle, juce::Slider&) override;

private:
    void dressDialogs();
    static Palette makePalette();

    void drawKnobText (juce::Graphics&, juce::Rectangle<float>, juce::Slider&) const;
    void drawButtonLabel (juce::Graphics&, const juce::Button&, juce::Colour, juce::Rectangle<int>) override;
    void drawGroupBox (juce::Graphics&, juce::Rectangle<float>, juce::Colour outline, const juce::GroupComponent&) override;
};

} // namespace fennik
