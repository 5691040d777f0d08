/*
 * Keeps a combo box and a whole-number parameter in step, converting between item index and value.
 */
#include "ParameterComboBox.h"

namespace corvane
{

ParameterComboBox::ParameterComboBox (CorvaneAudioProcessor& processor, int parameterIndex, const juce::StringArray& items,
                                      int valuesPerItem)
    : parameter (processor, parameterIndex, [this] { update(); }), step (valuesPerItem)
{
    setWantsKeyboardFocus (false);
    setJustificationType (juce::Justification::centred);
    // Item IDs start at 1 because juce::ComboBox reserves 0 for no selection.
    addItemList (items, 1);
    update();

    onChange = [this] { parameter.setValueWithGesture (parameter.range.start + (float) (getSelectedItemIndex() * step)); };
}

void ParameterComboBox::update()
{
    const auto value = juce::roundToInt (parameter.get() - parameter.range.start);
    // Rounds up to the item that covers the value: with a step of 4, an offset of 5 gives (5 + 3)
    // / 4 = 2, the item for 8.
    setSelectedItemIndex ((value + step - 1) / step, juce::dontSendNotification);
}

} // namespace corvane
