#pragma once

#include "ParameterText.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace corvane
{

/** A parameter that keeps its value whatever number that isn't one a host or a user hands it. */
class EffectParameter : public juce::RangedAudioParameter
{
public:
    EffectParameter (const juce::String& parameterID, const juce::String& displayName, const juce::String& unitOfTexts,
                     const juce::NormalisableRange<float>& plainRange, float plainDefault,
                     ValueToText, TextToValue);

    const juce::NormalisableRange<float>& getNormalisableRange() const override    { return range; }
    float getValue() const override                                                { return normalised (value); }
    float getDefaultValue() const override                                         { return normalised (defaultValue); }
    juce::String getText (float normalisedValue, int maximumLength) const override;
    float getValueForText (const juce::String&) const override;

    /** For whatever turns it in the plug-in's own window: its processor makes a step of that, which can be undone. What the host sets
        comes by the ordinary way, and is none.
    */
    std::function<void (float newNormalisedValue)> setByUser;

    /** What becomes of a normalised value when it is set. */
    float getSettled (float normalisedValue) const { return convertTo0to1 (convertFrom0to1 (normalisedValue)); }

    /** What follows the number in a text. No label for hosts: they would write it behind the text, which has it already. */
    const juce::String unit;

private:
    void setValue (float newNormalisedValue) override;
    float normalised (float plain) const { return range.convertTo0to1 (juce::jlimit (range.start, range.end, plain)); }

    const juce::NormalisableRange<float> range;
    const float defaultValue;
    std::atomic<float> value;
    const ValueToText valueToText;
    const TextToValue textToValue;
};

} // namespace corvane
