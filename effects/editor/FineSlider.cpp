#include "FineSlider.h"

namespace corvane
{

FineSlider::FineSlider (SliderStyle style)
    : Slider (style, NoTextBox)
{
    // JUCE's own way to go slowly stands still while the mouse moves by single pixels
    setVelocityModeParameters (1.0, 1, 0.0, false);
}

void FineSlider::mouseDown (const juce::MouseEvent& event)
{
    // The thumb of a straight slider jumps to the mouse, but not when it is to move finely
    setSliderSnapsToMousePosition (FineDrag::getSpeed (event.mods) == 1.0f);
    drag.start (event);
    Slider::mouseDown (event);
}

void FineSlider::mouseDrag (const juce::MouseEvent& event)
{
    Slider::mouseDrag (event.withNewPosition (event.mouseDownPosition + drag.getOffset (event)));
}

void FineSlider::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    auto turned = wheel;
    turned.deltaX *= FineDrag::getSpeed (event.mods);
    turned.deltaY *= FineDrag::getSpeed (event.mods);
    Slider::mouseWheelMove (event, turned);
}

} // namespace corvane
