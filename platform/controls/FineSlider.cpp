#include "FineSlider.h"

#include <cmath>

namespace corvane
{

FineSlider::FineSlider (SliderStyle style)
    : Slider (style, NoTextBox)
{
    // JUCE's own way to go slowly stands still while the mouse moves by single pixels
    setVelocityModeParameters (1.0, 1, 0.0, false);
}

bool FineSlider::startsFromValue (const juce::MouseEvent& event) const
{
    return drag.getSpeed (event.mods) < 1.0f || (isRotary() ? getSliderStyle() != Rotary : ! getSliderSnapsToMousePosition());
}

void FineSlider::mouseDown (const juce::MouseEvent& event)
{
    drag.movesRange = isTwoValue() || isThreeValue();
    drag.start (event);

    // A thumb that jumps to the mouse must not do so when it is to move finely
    start = drag.getSpeed (event.mods) < 1.0f ? getThumbPosition (event.position) : event.position;
    Slider::mouseDown (event.withNewPosition (start));
}

/** The position at which the thumb nearest to the mouse would stay where it is. */
juce::Point<float> FineSlider::getThumbPosition (juce::Point<float> mouse)
{
    if (getSliderStyle() == Rotary)
    {
        const auto centre = getLookAndFeel().getSliderLayout (*this).sliderBounds.getCentre().toFloat();
        const auto angles = getRotaryParameters();
        const auto way = (float) valueToProportionOfLength (getValue());
        return centre.getPointOnCircumference (std::max (20.0f, mouse.getDistanceFrom (centre)),
                                               angles.startAngleRadians
                                                   + way * (angles.endAngleRadians - angles.startAngleRadians));
    }

    if (! isHorizontal() && ! isVertical())
        return mouse;

    auto& place = isHorizontal() ? mouse.x : mouse.y;
    auto nearest = isTwoValue() ? getPositionOfValue (getMinValue()) : getPositionOfValue (getValue());

    if (isTwoValue() || isThreeValue())
        for (auto value : { getMinValue(), getMaxValue() })
            if (const auto thumb = getPositionOfValue (value); std::abs (place - thumb) < std::abs (place - nearest))
                nearest = thumb;

    place = nearest;
    return mouse;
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
