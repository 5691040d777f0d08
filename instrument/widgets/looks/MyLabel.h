#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace fennik
{

/** The text box of a slider. It keeps to itself that its editor opens and closes, and tells only of a new text. */
class MyLabel : public juce::Label
{
public:
    using Label::Label;

private:
    void editorShown (juce::TextEditor*) override {}
    void editorAboutToBeHidden (juce::TextEditor*) override {}
};

} // namespace fennik
