/*
 * Puts up a box with a title, a message, an optional text field and a row of buttons. The field
 * and the buttons have to be added before open(), which derives the height from them and the
 * message; resized() then stacks the controls from the bottom up, and paint() gives the message
 * what is left above. The order of the buttons matters, because the keys and the check for blank
 * text go by first and last. At least one button is required.
 */
#include "MessageBox.h"

#include "PluginLookAndFeel.h"
#include "TextFont.h"

namespace corvane
{

namespace
{

constexpr int width = 380, border = 20, titleHeight = 24, lineHeight = 20, fieldHeight = 26, buttonHeight = 28, buttonWidth = 120;

} // namespace

MessageBox::MessageBox (const juce::String& title, const juce::String& messageToShow, juce::Component& openedBy)
    : FloatingWindow (title, openedBy), message (messageToShow)
{
}

void MessageBox::addTextField (const juce::String& name)
{
    textField = std::make_unique<juce::TextEditor> (name);
    textField->setFont (getTextFont());
    textField->setJustification (juce::Justification::centredLeft);
    // Lets both keys travel on to keyPressed() while the user types.
    textField->setEscapeAndReturnKeysConsumed (false);
    textField->setColour (juce::TextEditor::backgroundColourId, findColour (PluginLookAndFeel::sectionFillColourId));
    addAndMakeVisible (*textField);
}

juce::String MessageBox::getTypedText() const
{
    return textField != nullptr ? textField->getText() : juce::String();
}

void MessageBox::addButton (const juce::String& text, std::function<void()> onClick)
{
    buttons.push_back (std::make_unique<juce::TextButton> (text));
    buttons.back()->setWantsKeyboardFocus (false);
    buttons.back()->setColour (juce::TextButton::buttonColourId, findColour (PluginLookAndFeel::sectionFillColourId));
    buttons.back()->setColour (juce::TextButton::textColourOffId, findColour (PluginLookAndFeel::textColourId));
    buttons.back()->onClick = [this, action = std::move (onClick)]
    {
        close();

        // An empty function is allowed and makes a button that only closes; calling it would
        // throw.
        if (action != nullptr)
            action();
    };

    addAndMakeVisible (*buttons.back());
}

void MessageBox::open()
{
    // A message 700 pixels wide over the 340 between the borders gives 3 lines.
    const auto numLines = (int) std::ceil (getTextFont().getStringWidthFloat (message) / (float) (width - 2 * border));
    if (textField != nullptr)
    {
        // The field starts blank, and onTextChange comes only with the first edit.
        buttons.front()->setEnabled (false);
        textField->onTextChange = [this] { buttons.front()->setEnabled (getTypedText().trim().isNotEmpty()); };
    }

    const auto fieldSpace = textField != nullptr ? fieldHeight + border / 2 : 0;

    // One line without a field makes 20 + 24 + 20 + 10 + 10 + 28 + 20 = 132, and a field adds 36.
    // The gaps have to match those in resized() and paint().
    setSize (width, border + titleHeight + numLines * lineHeight + border / 2 + fieldSpace + border / 2 + buttonHeight + border);
    FloatingWindow::open (true);
}

void MessageBox::focusGained (FocusChangeType)
{
    // Hands the focus on, so that the user can type at once.
    if (textField != nullptr)
        textField->grabKeyboardFocus();
}

bool MessageBox::keyPressed (const juce::KeyPress& key)
{
    // A single button answers to both keys. triggerClick() acts later, from the message loop, and
    // does nothing on a disabled button, so return can't confirm a blank field.
    if (key == juce::KeyPress::returnKey || key == juce::KeyPress::escapeKey)
    {
        (key == juce::KeyPress::returnKey ? buttons.front() : buttons.back())->triggerClick();
        return true;
    }

    return false;
}

void MessageBox::paint (juce::Graphics& g)
{
    FloatingWindow::paint (g);

    auto area = getLocalBounds().reduced (border);
    g.setColour (findColour (PluginLookAndFeel::textColourId));
    g.setFont (getTextFont().withPointHeight (16.0f));
    g.drawText (getName(), area.removeFromTop (titleHeight), juce::Justification::centredLeft);

    const auto controlsTop = textField != nullptr ? textField->getY() : buttons.front()->getY();
    g.setFont (getTextFont());
    // The scale of 1 forbids squeezing the text to fit.
    g.drawFittedText (message, area.withBottom (controlsTop - border / 2), juce::Justification::centredLeft, 10, 1.0f);
}

void MessageBox::resized()
{
    auto area = getLocalBounds().reduced (border);
    auto row = area.removeFromBottom (buttonHeight);

    // Goes from the last button to the first, from the right edge inwards: of two, the last stands
    // at 240 to 360 and the first at 110 to 230.
    for (auto i = buttons.size(); i-- > 0;)
    {
        buttons[i]->setBounds (row.removeFromRight (buttonWidth));
        row.removeFromRight (border / 2);
    }

    area.removeFromBottom (border / 2);

    if (textField != nullptr)
        textField->setBounds (area.removeFromBottom (fieldHeight));
}

} // namespace corvane
