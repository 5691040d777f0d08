#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** One line for typing a value: the text stands in the middle, without a frame, and is squeezed a little before it has
    to scroll. Listeners are those of any juce::TextEditor.
*/
class CentredTextEditor : public juce::TextEditor
{
public:
    explicit CentredTextEditor (const juce::String& name = {});

    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;
    void performPopupMenuAction (int menuItemID) override;

    /** The wheel belongs to what the editor stands on. */
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

    /** Leaves the caret behind the text. */
    void selectAll();

private:
    void fitText();

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (CentredTextEditor)
};

} // namespace corvane
