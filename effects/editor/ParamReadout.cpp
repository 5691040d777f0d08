/*
 * Shows a parameter as text and changes it by dragging or typing. A press stores the starting
 * value, drags are measured from it, and the release ends the gesture. A second click opens a text
 * editor over the readout and makes the readout modal; Return, Tab, a loss of focus or a press
 * elsewhere then lead to applyTypedText(), while Escape closes without applying.
 */
#include "ParamReadout.h"

#include "PluginLookAndFeel.h"
#include "TextFont.h"

namespace corvane
{

// In normalised units, so 250 pixels cover the whole range. A drag of 50 pixels right and 25 up
// adds 75 * 0.004 = 0.3, since y is negative upwards.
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

// Decides which readouts Tab can reach: one that lets clicks through is passed over like a hidden
// or disabled one.
bool ParamReadout::canBeEdited() const
{
    bool takesClicks, childrenDo;
    getInterceptsMouseClicks (takesClicks, childrenDo);
    return takesClicks && isVisible() && isEnabled();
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
    if (! isEnabled())
        return;

    valueAtMouseDown = parameter.getNormalised();
    drag.start (event);

    // JUCE goes on counting when a double click soon follows another
    isSecondClick = event.getNumberOfClicks() > 1 && ! isSecondClick;

    if (isSecondClick)
        openEditor();
}

void ParamReadout::mouseDrag (const juce::MouseEvent& event)
{
    const auto offset = drag.getOffset (event);

    // A press without movement stops here and so sets nothing, and the movement of a double click
    // doesn't disturb the open editor.
    if (! isEnabled() || isEditing() || offset.isOrigin())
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
    // Made once, then only hidden and shown, so the callbacks are set a single time.
    if (editor == nullptr)
    {
        editor = std::make_unique<CentredTextEditor>();
        editor->setFont (getTextFont());
        editor->onReturnKey = [this] { applyTypedText(); };
        editor->onFocusLost = [this]
        {
            // A click into the editor and its own menu give the keyboard back.
            if (! editor->hasKeyboardFocus (true) && ! editor->isPopupMenuCurrentlyActive())
                applyTypedText();
        };
        editor->onEscapeKey = [this] { closeEditor(); };
        addChildComponent (*editor);
        resized();
    }

    // The baseline that applyTypedText() compares with to tell whether the user typed anything.
    textBeforeTyping = getDisplayText();
    editor->setJustification (justification);
    editor->setText (textBeforeTyping, false);
    editor->setVisible (true);
    // Being modal brings presses elsewhere to inputAttemptWhenModal(). The readout doesn't take
    // the keyboard itself, as the editor gets it next and has to be visible for that.
    enterModalState (false);
    editor->grabKeyboardFocus();
    editor->selectAll();
    repaint();
}

bool ParamReadout::keyPressed (const juce::KeyPress& key)
{
    if (! isEditing() || ! key.isKeyCode (juce::KeyPress::tabKey))
        return false;

    std::vector<ParamReadout*> readouts;

    for (auto* sibling : getParentComponent()->getChildren())
        if (auto* readout = dynamic_cast<ParamReadout*> (sibling); readout != nullptr && readout->canBeEdited())
            readouts.push_back (readout);

    const auto count = readouts.size();
    const auto own = (size_t) (std::find (readouts.begin(), readouts.end(), this) - readouts.begin());
    // Wraps round at both ends. With three readouts, Tab on the last gives (2 + 1) % 3 = 0, and
    // Shift+Tab on the first gives (0 + 2) % 3 = 2; adding count - 1 avoids going below zero in an
    // unsigned type.
    auto* next = readouts[(own + (key.getModifiers().isShiftDown() ? count - 1 : 1)) % count];

    // The next one takes the keyboard from this one, which applies its text
    next != this ? next->openEditor() : applyTypedText();
    return true;
}

void ParamReadout::closeEditor()
{
    exitModalState (0);
    editor->setVisible (false);
    repaint();
}

// Several events can end the same edit. The first one closes the editor, so later calls find
// isEditing() false and return.
void ParamReadout::applyTypedText()
{
    if (! isEditing())
        return;

    // The text is fetched before closing, and closing comes before the parameter changes, so a
    // loss of focus caused by hiding the editor can't apply the text twice.
    const auto text = editor->getText();
    closeEditor();

    // The text is less exact than the value, which may also have moved on by automation: what nobody changed is not read back.
    // Nothing is no value either.
    if (text == textBeforeTyping || text.trim().isEmpty() || parameter.parameter == nullptr)
        return;

    const auto typed = parameter.parameter->getValueForText (text);

    if (typed == parameter.parameter->getValue()) // as with a text that can't be read
        return;

    parameter.setNormalisedWithinGesture (typed);
    parameter.endGesture();
    tellUserChange();
    ParameterValueSource::sendChanges();
}

} // namespace corvane
