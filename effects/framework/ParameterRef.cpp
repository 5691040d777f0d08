/*
 * Turns plain values into legal, normalised ones and hands them to the parameter as the user's
 * changes.
 */
#include "ParameterRef.h"

namespace corvane
{

// The cast isn't checked: the state may hold EffectParameters only.
ParameterRef::ParameterRef (juce::AudioProcessorValueTreeState& state, const juce::String& parameterID)
    : parameter (static_cast<EffectParameter*> (state.getParameter (parameterID))),
      value (state.getRawParameterValue (parameterID)),
      range (state.getParameterRange (parameterID))
{
}

void ParameterRef::setValue (float plainValue) const
{
    // Not a number, as from unreadable text, changes nothing.
    if (parameter != nullptr && std::isfinite (plainValue))
        parameter->setByUser (range.convertTo0to1 (range.snapToLegalValue (plainValue)));
}

void ParameterRef::setValueWithGesture (float plainValue) const
{
    if (parameter == nullptr)
        return;

    parameter->beginChangeGesture();
    setValue (plainValue);
    parameter->endChangeGesture();
}

} // namespace corvane
