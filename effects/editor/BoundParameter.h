#pragma once

#include "ParameterValueSource.h"

namespace corvane
{

/** A parameter as a widget knows it: with its value, and a call on the message thread whenever that has changed. */
class BoundParameter : public ParameterRef,
                       private juce::Value::Listener
{
public:
    BoundParameter (CorvaneAudioProcessor&, int parameterIndex, std::function<void()> onChange);

    /** The plain value; 0 if there is no such parameter. */
    float get() const noexcept                   { return value != nullptr ? value->load (std::memory_order_relaxed) : 0.0f; }
    float getNormalised() const noexcept         { return range.convertTo0to1 (get()); }

    /** These do nothing if there is no such parameter. */
    void beginGesture() const                    { if (parameter != nullptr) parameter->beginChangeGesture(); }
    void endGesture() const                      { if (parameter != nullptr) parameter->endChangeGesture(); }
    void setNormalised (float proportion) const;

private:
    void valueChanged (juce::Value&) override    { onChange(); }

    const std::function<void()> onChange;
    juce::Value source;

    JUCE_DECLARE_NON_COPYABLE (BoundParameter)
};

} // namespace corvane
