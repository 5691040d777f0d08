#pragma once

#include "TagManager.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <memory>

namespace fennik
{

/** A button for each tag, in as many lines as they need. A click adds a tag to the choice or takes it away, a click with Ctrl
    chooses it alone, and one with the right button offers to remove it from all items.
*/
class TagComponent : public juce::Component, private juce::ChangeListener
{
public:
    explicit TagComponent (TagManager&);
    ~TagComponent() override;

    /** A title that folds the tags away and back. Without it they are always there. */
    void setHeaderShown (bool);
    void setTagRemovalEnabled (bool isEnabled)    { canRemoveTags = isEnabled; }

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    class TagButton;

    void tagClicked (const juce::String&, const juce::ModifierKeys&);
    void offerRemoval (const juce::String&);
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void rebuildButtons();
    void showSelection();

    TagManager& tagManager;
    juce::Viewport view;
    juce::Component content;
    std::vector<std::unique_ptr<TagButton>> buttons;
    bool isOpen = true, hasHeader = false, canRemoveTags = true;
};

} // namespace fennik
