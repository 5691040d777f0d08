#pragma once

#include "TagManager.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace fennik
{

/** A button for each tag of the library, in as many lines as they need. A click adds a tag to the choice or takes it away, a
    click with Ctrl chooses it alone.
*/
class TagArea : public juce::Component, private juce::ChangeListener
{
public:
    explicit TagArea (TagManager&);
    ~TagArea() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    class TagButton;

    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void rebuildButtons();
    void showSelection();

    TagManager& tagManager;
    juce::Viewport view;
    juce::Component content;
    std::vector<std::unique_ptr<TagButton>> buttons;
};

} // namespace fennik
