#pragma once

#include "ParameterValueSource.h"

namespace corvane
{

/** A parameter as a widget knows it: with its value, and a call on the message thread whenever that has changed.

    Setting a parameter that doesn't exist does nothing.
*/
class BoundParameter : public ParameterRef,
                       private juce::Value::Listener
{
public:
    BoundParameter (CorvaneAudioProcessor&, int parameterIndex, std::function<void()> onChange);
    ~BoundParameter() override;

    /** The plain value; 0 if there is no such parameter. */
    float get() const noexcept              { return value != nullptr ? value->load (std::memory_order_relaxed) : 0.0f; }
    float getNormalised() const noexcept    { return range.convertTo0to1 (get()); }

    /** For drags and the like: the first value opens a gesture, which lasts until endGesture(). */
    void setWithinGesture (float plainValue);
    void setNormalisedWithinGesture (float proportion);
    void endGesture();

private:
    void valueChanged (juce::Value&) override    { onChange(); }
    void openGesture();

    const std::function<void()> onChange;
    juce::Value source;
    bool isGestureOpen = false;

    JUCE_DECLARE_NON_COPYABLE (BoundParameter)
};

} // namespace corvane
