#pragma once

#include "FloatingWindow.h"

namespace corvane
{

/** A title, a message and buttons. Each button closes the box; the first also takes the return key, the last escape. */
class MessageBox : public FloatingWindow
{
public:
    MessageBox (const juce::String& title, const juce::String& message, juce::Component& opener);

    /** Adds the one line in which the user types. While it is blank, the first button is off. */
    void addTextField (const juce::String& name);
    juce::String getTypedText() const;

    void addButton (const juce::String& text, std::function<void()> onClick = {});

    void open();

private:
    void paint (juce::Graphics&) override;
    void resized() override;
    void focusGained (FocusChangeType) override;
    bool keyPressed (const juce::KeyPress&) override;

    const juce::String message;
    std::unique_ptr<juce::TextEditor> textField;
    std::vector<std::unique_ptr<juce::TextButton>> buttons;
};

} // namespace corvane
