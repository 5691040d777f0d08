#include "EffectParameter.h"

namespace corvane
{

namespace
{

/** Single precision turns steps of 0.001 from -48 into 0.0000023 where 0 is meant. This counts the steps in decimals. */
std::function<float (float, float, float)> getSnapping (double interval)
{
    const auto stepsPerUnit = interval < 1.0 ? std::round (1.0e4 / interval) / 1.0e4 : 1.0 / interval;

    return [stepsPerUnit] (float start, float end, float value)
    {
        const auto offset = std::round (((double) value - start) * stepsPerUnit) / stepsPerUnit;
        return juce::jlimit (start, end, (float) (start + offset));
    };
}

float getPosition (float start, float end, float skew, double value)
{
    return (float) std::pow ((value - start) / ((double) end - start), skew);
}

/** Hosts keep a position from 0 to 1 in single precision, and in long ranges several steps share one. It then stands for
    the roundest of them, so that 5000 doesn't come back as 4999.999.
*/
float getRoundestValue (float start, float end, float skew, float position)
{
    const auto value = start + ((double) end - start) * std::pow (position, 1.0 / skew);

    for (const auto stepsPerUnit : { 0.01, 0.1, 1.0, 10.0, 100.0 })
        if (const auto rounded = std::round (value * stepsPerUnit) / stepsPerUnit; getPosition (start, end, skew, rounded) == position)
            return (float) rounded;

    return (float) value;
}

juce::NormalisableRange<float> withDecimalSteps (const juce::NormalisableRange<float>& range)
{
    // Some ranges round in a way of their own
    if (range.interval <= 0.0f || range.snapToLegalValue (range.start + 0.3f * range.interval) != range.start)
        return range;

    const auto snap = getSnapping (range.interval);
    juce::NormalisableRange<float> result (range.start, range.end, {}, {}, snap);

    if (const auto skew = range.skew; skew != 1.0f)
        result = { range.start, range.end,
                   [skew] (float start, float end, float position) { return getRoundestValue (start, end, skew, position); },
                   [skew] (float start, float end, float value) { return getPosition (start, end, skew, juce::jlimit (start, end, value)); },
                   snap };

    result.interval = range.interval;
    result.skew = range.skew;
    return result;
}

} // namespace

EffectParameter::EffectParameter (const juce::String& parameterID, const juce::String& displayName, const juce::String& unitOfTexts,
                                  const juce::NormalisableRange<float>& plainRange, float plainDefault,
                                  ValueToText toText, TextToValue toValue)
    : RangedAudioParameter (juce::ParameterID { parameterID, 1 }, displayName), unit (unitOfTexts.trimEnd()),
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
    constexpr juce::juce_wchar printedMinus = 0x2212; // a value may come from the manual
    const auto typed = textToValue (text.replaceCharacter (printedMinus, '-'));
    return std::isfinite (typed) ? convertTo0to1 (typed) : getValue();
}

void EffectParameter::setValue (float newNormalisedValue)
{
    if (std::isfinite (newNormalisedValue))
        value = convertFrom0to1 (newNormalisedValue);
}

} // namespace corvane
