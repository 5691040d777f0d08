#pragma once

#include "EffectParameter.h"

namespace corvane
{

/** Typed access to one parameter of an effect, for the user's hand; valid while the processor lives. An ID that the state doesn't
    hold gives a reference that ignores every change.
*/
struct ParameterRef
{
    ParameterRef (juce::AudioProcessorValueTreeState& state, const juce::String& parameterID);

    /** Takes a value in the parameter's own unit, without a change gesture. */
    void setValue (float plainValue) const;
    void setValueWithGesture (float plainValue) const;

    EffectParameter* parameter;
    std::atomic<float>* value;               ///< the live plain value; audio code reads it here
    juce::NormalisableRange<float> range;
};

} // namespace corvane
