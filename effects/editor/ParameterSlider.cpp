/*
 * Lets a slider follow its parameter's own range, text and default. Changes from outside set the
 * slider silently, so they don't return through valueChanged(); the user's changes go out there,
 * and the gesture ends with the drag or, outside a drag, at once.
 */
#include "ParameterSlider.h"

namespace corvane
{

namespace
{

// Passes each conversion on to the parameter's range, of which the lambdas hold copies, so skew
// and snapping are the same in both.
juce::NormalisableRange<double> makeSliderRange (const juce::NormalisableRange<float>& range)
{
    juce::NormalisableRange<double> result (
        range.start, range.end,
        [range] (double, double, double proportion) { return (double) range.convertFrom0to1 ((float) proportion); },
        [range] (double, double, double value) { return (double) range.convertTo0to1 ((float) value); },
        [range] (double, double, double value) { return (double) range.snapToLegalValue ((float) value); });

    // This constructor leaves the interval at 0. The slider derives its number of decimal places
    // from it.
    result.interval = range.interval;
    return result;
}

} // namespace

ParameterSlider::ParameterSlider (CorvaneAudioProcessor& processor, int parameterIndex, SliderStyle style)
    : FineSlider (style),
      parameter (processor, parameterIndex, [this] { setValue (parameter.get(), juce::dontSendNotification); })
{
    jassert (parameter.parameter != nullptr);

    setNormalisableRange (makeSliderRange (parameter.range));
    setDoubleClickReturnValue (true, parameter.range.convertFrom0to1 (parameter.parameter->getDefaultValue()));
    setValue (parameter.get(), juce::dontSendNotification);

    textFromValueFunction = [this] (double value)
    {
        return parameter.parameter->getText (parameter.range.convertTo0to1 ((float) value), 0);
    };
}

void ParameterSlider::startedDragging()
{
    isDragging = true;
}

void ParameterSlider::stoppedDragging()
{
    isDragging = false;
    parameter.endGesture();
}

void ParameterSlider::valueChanged()
{
    parameter.setWithinGesture ((float) getValue());

    if (! isDragging)
        parameter.endGesture();
}

} // namespace corvane
