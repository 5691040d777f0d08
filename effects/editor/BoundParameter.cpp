/*
 * Ties a widget to one parameter: the setters pass values to it inside a host gesture, and a
 * juce::Value listener reports changes back through the callback. The first set opens the gesture;
 * endGesture() or destruction closes it.
 */
#include "BoundParameter.h"

namespace corvane
{

BoundParameter::BoundParameter (CorvaneAudioProcessor& processor, int parameterIndex, std::function<void()> callback)
    : ParameterRef (processor.parameters, processor.getParameterIDForIndex (parameterIndex)),
      onChange (std::move (callback)), source (getParameterValue (processor, parameterIndex))
{
    source.addListener (this);
}

BoundParameter::~BoundParameter()
{
    endGesture();
}

void BoundParameter::setWithinGesture (float plainValue)
{
    openGesture();
    setValue (plainValue);
}

void BoundParameter::setNormalisedWithinGesture (float proportion)
{
    openGesture();

    if (parameter != nullptr)
        parameter->setByUser (juce::jlimit (0.0f, 1.0f, proportion));
}

void BoundParameter::openGesture()
{
    if (parameter != nullptr && ! std::exchange (isGestureOpen, true))
        parameter->beginChangeGesture();
}

void BoundParameter::endGesture()
{
    // Only openGesture() sets the flag, after its null check, so parameter needs none here.
    if (std::exchange (isGestureOpen, false))
        parameter->endChangeGesture();
}

} // namespace corvane
