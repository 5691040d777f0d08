/*
 * Lays two labels on the same strip at the slider's lower edge and crossfades them as the mouse
 * comes and goes. The value's text is written on entry and then follows the slider's value objects
 * for as long as it is shown.
 */
#include "LabelSlider.h"

#include "instrument/widgets/WidgetProperties.h"

namespace fennik
{

LabelSlider::LabelSlider (const WidgetHost& widgetHost, GlobalParameterId id) : PSlider (widgetHost, id)
{
    getProperties().set (WidgetProperties::showValueText, false);
    getProperties().set (WidgetProperties::showPopup, false);

    for (auto* label : { &nameLabel, &valueLabel })
    {
        label->setFont (juce::Font (13.0f));
        label->setJustificationType (juce::Justification::centred);
        // The labels cover part of the slider, so they let the mouse through; presses there still
        // reach it.
        label->setInterceptsMouseClicks (false, false);
        addAndMakeVisible (label);
    }

    // Hidden by its alpha and not by its visibility, so that showValue can fade it in.
    valueLabel.setAlpha (0.0f);

    // A slider with two values shows its minimum and maximum, so all three are followed.
    for (auto* value : { &getValueObject(), &getMinValueObject(), &getMaxValueObject() })
        value->addListener (this);
}

void LabelSlider::setName (const juce::String& name)
{
    nameLabel.setText (name, juce::dontSendNotification);
}

void LabelSlider::setLabelFont (const juce::Font& font)
{
    nameLabel.setFont (font);
    valueLabel.setFont (font);
    // The strip's height comes from the font, so the labels are laid out again.
    resized();
}

void LabelSlider::mouseEnter (const juce::MouseEvent& event)
{
    // Changes are ignored while the value is hidden, so its text may be stale until this line.
    valueLabel.setText (getValueText (*this), juce::dontSendNotification);
    showValue (true);
    PSlider::mouseEnter (event);
}

void LabelSlider::mouseExit (const juce::MouseEvent& event)
{
    showValue (false);
    PSlider::mouseExit (event);
}

void LabelSlider::showValue (bool shouldShow)
{
    // Without this, a repeated call would start the fades again.
    if (showsValue == shouldShow)
        return;

    showsValue = shouldShow;

    const auto fade = [] (juce::Label& label, float alpha)
    {
        juce::Desktop::getInstance().getAnimator().animateComponent (&label, label.getBounds(), alpha, 150, false, 1.0, 1.0);
    };

    fade (valueLabel, showsValue ? 1.0f : 0.0f);
    fade (nameLabel, showsValue ? 0.0f : 1.0f);
}

void LabelSlider::resized()
{
    PSlider::resized();

    const auto height = std::max (0, (int) getLabelFont().getHeight());
    const auto strip = getLocalBounds().removeFromBottom (height);
    nameLabel.setBounds (strip);
    valueLabel.setBounds (strip);
}

void LabelSlider::colourChanged()
{
    PSlider::colourChanged();
    copyAllExplicitColoursTo (nameLabel);
    copyAllExplicitColoursTo (valueLabel);
}

void LabelSlider::valueChanged (juce::Value&)
{
    if (showsValue)
        valueLabel.setText (getValueText (*this), juce::dontSendNotification);
}

} // namespace fennik
