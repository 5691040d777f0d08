#pragma once

#include "effects/framework/CorvaneAudioProcessor.h"

namespace corvane
{

/** One parameter's plain value, to be held in a juce::Value.

    Listeners hear of every change on the message thread, whoever made it: all sources are compared with their parameters
    60 times a second, so that automation costs the audio thread nothing. Setting the value sets the parameter, within
    its range and without a change gesture.
*/
class ParameterValueSource : public juce::Value::ValueSource
{
public:
    ParameterValueSource (juce::AudioProcessorValueTreeState&, const juce::String& parameterID);
    ~ParameterValueSource() override;

    juce::var getValue() const override;
    void setValue (const juce::var&) override;

    /** Tells all listeners now. A press of the mouse that comes right after a change then starts from it. */
    static void sendChanges();

private:
    class Poller;

    float getPlainValue() const noexcept;
    void sendChangeIfNeeded();

    const ParameterRef parameter;
    float lastValue;
    juce::SharedResourcePointer<Poller> poller;
};

juce::Value getParameterValue (CorvaneAudioProcessor&, int parameterIndex);

} // namespace corvane
