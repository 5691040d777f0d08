#include "EffectParameter.h"

namespace corvane
{

EffectParameter::EffectParameter (const juce::String& parameterID, const juce::String& displayName, const juce::String& unit,
                                  const juce::NormalisableRange<float>& plainRange, float plainDefault,
                                  ValueToText toText, TextToValue toValue)
    : RangedAudioParameter (juce::ParameterID { parameterID, 1 }, displayName,
                            juce::AudioProcessorParameterWithIDAttributes().withLabel (unit)),
      range (plainRange), defaultValue (plainDefault), value (plainDefault),
      valueToText (std::move (toText)), textToValue (std::move (toValue))
{
}

juce::String EffectParameter::getText (float normalisedValue, int maximumLength) const
{
    const auto text = valueToText (std::isfinite (normalisedValue) ? convertFrom0to1 (normalisedValue) : value.load());
    return maximumLength > 0 ? text.substring (0, maximumLength) : text;
}

float EffectParameter::getValueForText (const juce::String& text) const
{
    const auto typed = textToValue (text);
    return std::isfinite (typed) ? convertTo0to1 (typed) : getValue();
}

void EffectParameter::setValue (float newNormalisedValue)
{
    if (std::isfinite (newNormalisedValue))
        value = convertFrom0to1 (newNormalisedValue);
}

} // namespace corvane
