#pragma once

#include "FineDrag.h"

namespace corvane
{

/** A slider without a text box that drags and the wheel move a tenth as far while Ctrl or Shift is held. Of two thumbs,
    Shift moves both.
*/
class FineSlider : public juce::Slider
{
public:
    explicit FineSlider (SliderStyle);

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

protected:
    /** Whether a drag that begins so moves the value from where it is. Others move it to the mouse at once. */
    bool startsFromValue (const juce::MouseEvent&) const;

private:
    juce::Point<float> getThumbPosition (juce::Point<float> mouse);

    FineDrag drag;
    juce::Point<float> start;
};

} // namespace corvane
