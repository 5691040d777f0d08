#pragma once

#include "PresetLibrary.h"

namespace fennik
{

/** The tags of a library, and those that the user has chosen. Tells of changes to either. */
class TagManager : public juce::ChangeBroadcaster, private juce::ChangeListener
{
public:
    explicit TagManager (PresetLibrary&);
    ~TagManager() override;

    const juce::StringArray& getAllTags() const    { return library.getTags(); }

    /** In the order in which they were chosen. A tag that no preset has any longer isn't chosen either. */
    const juce::StringArray& getSelectedTags() const noexcept    { return selectedTags; }

    void toggleTag (const juce::String&);

    /** Chooses this one alone. */
    void selectOnlyTag (const juce::String&);

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    PresetLibrary& library;
    juce::StringArray selectedTags;
};

} // namespace fennik
