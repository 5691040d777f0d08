/*
 * Lays out a row of parameter controls on a translucent panel. addKnob and addList have the window
 * create or take over each control with this popup as its parent, and keep a plain pointer for
 * colouring and layout. Controls share the width equally, in the order they were added. Add them
 * before setSize and setAccent, which reach just the controls present at that moment.
 */
#include "ControlPopup.h"

namespace corvane
{

ControlPopup::ControlPopup (CorvaneAudioProcessorEditor& w, CorvaneAudioProcessor& p, std::function<void()> onClose)
    : window (w), processor (p), closeButton (IconButton::Style::plain, PluginLookAndFeelInstances::getInstance()->icons.cross, 5)
{
    closeButton.onClick = std::move (onClose);
    addAndMakeVisible (closeButton);
}

void ControlPopup::addKnob (int parameter)
{
    controls.push_back (&window.addRotaryControl (parameter, this));
}

ParameterComboBox& ControlPopup::addList (int parameter, const juce::StringArray& items, int valuesPerItem)
{
    auto list = std::make_unique<ParameterComboBox> (processor, parameter, items, valuesPerItem);
    auto& added = window.addControl (parameter, std::move (list), true, this);
    controls.push_back (&added);
    return added;
}

void ControlPopup::setAccent (juce::Colour colour)
{
    for (auto* control : controls)
    {
        // Both colours are set on each control, whether knob or list; a component ignores the
        // colour ids that it doesn't use.
        control->setColour (juce::Slider::rotarySliderFillColourId, colour);
        control->setColour (juce::ComboBox::outlineColourId, colour);

        if (auto* readout = window.getReadoutForControl (control))
            readout->setColour (PluginLookAndFeel::accentColourId, colour);
    }
}

void ControlPopup::paint (juce::Graphics& g)
{
    constexpr auto corner = 5.0f, opacity = 0.92f;

    const auto area = getLocalBounds().toFloat().reduced (0.5f);
    const auto top = findColour (PluginLookAndFeel::backgroundTopColourId).withAlpha (opacity);
    const auto bottom = findColour (PluginLookAndFeel::backgroundBottomColourId).withAlpha (opacity);

    g.setGradientFill (juce::ColourGradient::vertical (top, area.getY(), bottom, area.getBottom()));
    g.fillRoundedRectangle (area, corner);
    g.setColour (findColour (PluginLookAndFeel::lineColourId));
    g.drawRoundedRectangle (area, corner, 1.0f);
}

void ControlPopup::resized()
{
    constexpr auto closeButtonSize = 17, knobSize = 60, textDistance = 3;

    auto area = getLocalBounds().reduced (5, 1);
    // At least one column, so an empty popup doesn't divide by zero. With a width of 348 and four
    // controls, each gets 338 / 4 = 84 pixels.
    const auto columnWidth = area.getWidth() / juce::jmax (1, (int) controls.size());

    for (auto* control : controls)
    {
        window.layoutControl (*control, area.removeFromLeft (columnWidth), knobSize);
        window.offsetLabelAndReadout (*control, textDistance, textDistance);
    }

    closeButton.setBounds (0, 0, closeButtonSize, closeButtonSize);
    // The controls were added after the button and would otherwise lie over it.
    closeButton.toFront (false);
}

} // namespace corvane
