#pragma once

#include "TagManager.h"
#include "TagPills.h"

namespace fennik
{

/** All tags, to choose from. A click adds one to the choice or takes it away, a click with Ctrl chooses it alone, and one with the
    right button offers to remove it from all items.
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
    void tagClicked (const juce::String&, const juce::ModifierKeys&);
    void offerRemoval (const juce::String&);
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    TagManager& tagManager;
    TagPills pills { TagPills::Sign::none };
    bool isOpen = true, hasHeader = false, canRemoveTags = true;
};

} // namespace fennik
