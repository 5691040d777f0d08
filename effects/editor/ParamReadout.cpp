#include "ParamReadout.h"

#include "PluginLookAndFeel.h"
#include "TextFont.h"

namespace corvane
{

constexpr float proportionPerPixel = 0.004f;

ParamReadout::ParamReadout (CorvaneAudioProcessor& processor, int parameterIndex, juce::Justification textJustification)
    : parameter (processor, parameterIndex, [this] { repaint(); }), justification (textJustification)
{
}

void ParamReadout::setJustification (juce::Justification newJustification)
{
    justification = newJustification;
    repaint();
}

juce::String ParamReadout::getDisplayText() const
{
    return parameter.parameter != nullptr ? parameter.parameter->getCurrentValueAsText().trim() : juce::String();
}

void ParamReadout::paint (juce::Graphics& g)
{
    if (isEditing())
        return;

    g.setColour (findColour (isEnabled() ? PluginLookAndFeel::accentColourId : PluginLookAndFeel::inactiveColourId));
    g.setFont (getTextFont());
    g.drawText (getDisplayText(), getLocalBounds(), justification);
}

void ParamReadout::resized()
{
    if (editor != nullptr)
        editor->setBounds (getLocalBounds());
}

//==============================================================================
void ParamReadout::mouseDown (const juce::MouseEvent& event)
{
    valueAtMouseDown = parameter.getNormalised();
    drag.start (event);

    if (event.getNumberOfClicks() == 2)
        openEditor();
}

void ParamReadout::mouseDrag (const juce::MouseEvent& event)
{
    const auto offset = drag.getOffset (event);

    if (isEditing() || offset.isOrigin())
        return;

    parameter.setNormalisedWithinGesture (valueAtMouseDown + (offset.x - offset.y) * proportionPerPixel);
    tellUserChange();
}

void ParamReadout::mouseUp (const juce::MouseEvent&)
{
    parameter.endGesture();
}

void ParamReadout::tellUserChange()
{
    repaint();

    if (onUserChange != nullptr)
        onUserChange();
}

//==============================================================================
void ParamReadout::openEditor()
{
    if (editor == nullptr)
    {
        editor = std::make_unique<CentredTextEditor>();
        editor->setFont (getTextFont());
        editor->onReturnKey = [this] { applyTypedText(); };
        editor->onFocusLost = [this] { applyTypedText(); };
        editor->onEscapeKey = [this] { closeEditor(); };
        addChildComponent (*editor);
        resized();
    }

    editor->setJustification (justification);
    editor->setText (getDisplayText(), false);
    editor->setVisible (true);
    editor->grabKeyboardFocus();
    editor->selectAll();
    repaint();
}

void ParamReadout::closeEditor()
{
    editor->setVisible (false);
    repaint();
}

void ParamReadout::applyTypedText()
{
    if (! isEditing())
        return;

    const auto text = editor->getText();
    closeEditor();

    // The text is less exact than the value, so what nobody changed is not read back.
    if (text == getDisplayText() || parameter.parameter == nullptr)
        return;

    parameter.setNormalisedWithinGesture (parameter.parameter->getValueForText (text));
    parameter.endGesture();
    tellUserChange();
}

} // namespace corvane
