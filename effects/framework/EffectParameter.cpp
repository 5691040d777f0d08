#include "EffectParameter.h"

namespace corvane
{

namespace
{

/** Single precision turns steps of 0.001 from -48 into 0.0000023 where 0 is meant. This counts the steps in decimals. */
juce::NormalisableRange<float> withDecimalSteps (const juce::NormalisableRange<float>& range)
{
    const double interval = range.interval;

    // Some ranges round in a way of their own
    if (interval <= 0.0 || range.snapToLegalValue (range.start + 0.3f * range.interval) != range.start)
        return range;

    const auto stepsPerUnit = interval < 1.0 ? std::round (1.0e4 / interval) / 1.0e4 : 1.0 / interval;

    juce::NormalisableRange<float> result (range.start, range.end, {}, {}, [stepsPerUnit] (float start, float end, float value)
    {
        const auto offset = std::round (((double) value - start) * stepsPerUnit) / stepsPerUnit;
        return juce::jlimit (start, end, (float) (start + offset));
    });

    result.interval = range.interval;
    result.skew = range.skew;
    result.symmetricSkew = range.symmetricSkew;
    return result;
}

} // namespace

EffectParameter::EffectParameter (const juce::String& parameterID, const juce::String& displayName, const juce::String& unit,
                                  const juce::NormalisableRange<float>& plainRange, float plainDefault,
                                  ValueToText toText, TextToValue toValue)
    : RangedAudioParameter (juce::ParameterID { parameterID, 1 }, displayName,
                            juce::AudioProcessorParameterWithIDAttributes().withLabel (unit)),
      range (withDecimalSteps (plainRange)), defaultValue (plainDefault), value (plainDefault),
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
