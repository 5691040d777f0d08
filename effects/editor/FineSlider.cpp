#include "FineSlider.h"

namespace corvane
{

FineSlider::FineSlider (SliderStyle style)
    : Slider (style, NoTextBox), drag (isTwoValue())
{
    // JUCE's own way to go slowly stands still while the mouse moves by single pixels
    setVelocityModeParameters (1.0, 1, 0.0, false);
}

void FineSlider::mouseDown (const juce::MouseEvent& event)
{
    const auto isFine = drag.getSpeed (event.mods) < 1.0f;
    start = event.position;

    // The thumb of a straight slider jumps to the mouse, but not when it is to move finely
    setSliderSnapsToMousePosition (! isFine);

    if (isTwoValue() && isFine)
    {
        const auto low = getPositionOfValue (getMinValue()), high = getPositionOfValue (getMaxValue());
        start.x = std::abs (start.x - low) < std::abs (start.x - high) ? low : high;
    }

    drag.start (event);
    Slider::mouseDown (event.withNewPosition (start));
}

void FineSlider::mouseDrag (const juce::MouseEvent& event)
{
    Slider::mouseDrag (event.withNewPosition (start + drag.getOffset (event)));
}

void FineSlider::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    auto turned = wheel;
    turned.deltaX *= drag.getSpeed (event.mods);
    turned.deltaY *= drag.getSpeed (event.mods);
    Slider::mouseWheelMove (event, turned);
}

} // namespace corvane
