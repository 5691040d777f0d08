#pragma once

#include "instrument/widgets/controls/XYComponent.h"

namespace corvane_utilities
{

/** What the looks that can draw XY components share: colours, combo boxes, the places of faders, bars and the XY grid. */
class XYLookAndFeel : public juce::LookAndFeel_V4, public XYComponent::LookAndFeelMethods
{
public:
    enum ColourIds
    {
        accentColourId = 0x3000000,
        accentBrightColourId = 0x3000001
    };

    void drawComboBox (juce::Graphics&, int width, int height, bool isDown, int buttonX, int buttonY, int buttonWidth,
                       int buttonHeight, juce::ComboBox&) override;

    int getSliderThumbRadius (juce::Slider&) override;
    juce::Button* createSliderButton (juce::Slider&, bool isIncrement) override;
    juce::Slider::SliderLayout getSliderLayout (juce::Slider&) override;
    void drawLinearSlider (juce::Graphics&, int x, int y, int width, int height, float sliderPos, float minSliderPos,
                           float maxSliderPos, juce::Slider::SliderStyle, juce::Slider&) override;

    void drawXYComponent (juce::Graphics&, XYComponent&, juce::Rectangle<float> area, float x, float y) override;

protected:
    struct Palette
    {
        juce::Colour accent, accentBright, window, field, text, highlight, focus;
        juce::Colour sliderBack, sliderTrack, knobFill, knobOutline, button;
    };

    XYLookAndFeel (const Palette&, int railThickness, int numGridCells);

    using Area = juce::Rectangle<float>;

    /** Draws a fader; the rail is what its thumb moves along, and the groove lies around it. */
    virtual void drawFader (juce::Graphics&, Area rail, Area groove, float sliderPos, const juce::Slider&) = 0;
    virtual juce::Colour getGridColour() const = 0;

    /** Black or white, whichever can be read on a slider's thumb. */
    juce::Colour getMarkColour() const;

    static Area makeSquare (juce::Point<float> centre, float radius);

    /** A gradient from the area's upper to its lower edge. */
    static juce::ColourGradient shadeDown (Area, juce::Colour top, juce::Colour bottom);

    /** From black at the middle, up to this part of the radius, to nothing at the edge. */
    static void drawRoundShadow (juce::Graphics&, Area, double solidPart);

    /** Where a button's body lies; the rest of its height is for the text below. */
    static Area getButtonBody (const juce::Button&);

private:
    static Area getGroove (const juce::Slider&);

    const int maxRailThickness, numCells;
};

/** The way of a knob's pointer, which keeps clear of both ends of the slider's. */
struct KnobAngles
{
    KnobAngles (float sliderStart, float sliderEnd)
        : start (sliderStart + margin), end (sliderEnd - margin)
    {
    }

    float at (float proportion) const noexcept { return start + proportion * (end - start); }

    static constexpr float margin = juce::MathConstants<float>::pi / 20.0f;
    const float start, end;
};

} // namespace corvane_utilities
