#include "BoundParameter.h"

namespace corvane
{

BoundParameter::BoundParameter (CorvaneAudioProcessor& processor, int parameterIndex, std::function<void()> callback)
    : ParameterRef (processor.parameters, processor.getParameterIDForIndex (parameterIndex)),
      onChange (std::move (callback)), source (getParameterValue (processor, parameterIndex))
{
    source.addListener (this);
}

void BoundParameter::setNormalised (float proportion) const
{
    if (parameter != nullptr)
        parameter->setValueNotifyingHost (juce::jlimit (0.0f, 1.0f, proportion));
}

} // namespace corvane
