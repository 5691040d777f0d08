#pragma once

#include "BoundParameter.h"

namespace corvane
{

/** A list of a parameter's whole-number values: the first item stands for the range's start. With steps above 1, an item also
    stands for the values that lie between the one before and its own.
*/
class ParameterComboBox : public juce::ComboBox
{
public:
    ParameterComboBox (CorvaneAudioProcessor&, int parameterIndex, const juce::StringArray& items, int valuesPerItem = 1);

private:
    void update();

    const BoundParameter parameter;
    const int step;
};

} // namespace corvane
