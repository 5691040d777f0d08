#pragma once

#include "BoundParameter.h"

namespace corvane
{

/** A list of a parameter's whole-number values: the first item stands for the range's start. */
class ParameterComboBox : public juce::ComboBox
{
public:
    ParameterComboBox (CorvaneAudioProcessor&, int parameterIndex, const juce::StringArray& items);

private:
    void update();

    const BoundParameter parameter;
};

} // namespace corvane
