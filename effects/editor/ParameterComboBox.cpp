#include "ParameterComboBox.h"

namespace corvane
{

ParameterComboBox::ParameterComboBox (CorvaneAudioProcessor& processor, int parameterIndex, const juce::StringArray& items)
    : parameter (processor, parameterIndex, [this] { update(); })
{
    setWantsKeyboardFocus (false);
    setJustificationType (juce::Justification::centred);
    addItemList (items, 1);
    update();

    onChange = [this] { parameter.setValueWithGesture (parameter.range.start + (float) getSelectedItemIndex()); };
}

void ParameterComboBox::update()
{
    setSelectedItemIndex (juce::roundToInt (parameter.get() - parameter.range.start), juce::dontSendNotification);
}

} // namespace corvane
