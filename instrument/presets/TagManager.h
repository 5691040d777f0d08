#pragma once

#include "TaggedLibrary.h"

#include <vector>

namespace fennik
{

/** The tags of one or several libraries, and those that the user has chosen. Tells of changes to either. The libraries must outlive
    it or be removed before.
*/
class TagManager : public juce::ChangeBroadcaster, private juce::ChangeListener
{
public:
    TagManager() = default;
    ~TagManager() override;

    void addLibrary (TaggedLibrary&);
    void removeLibrary (TaggedLibrary&);

    /** Only the tags of these are known, until the next call. Every added library counts at first. */
    void setActiveLibraries (std::vector<TaggedLibrary*>);

    /** Sorted, capitals first. */
    const juce::StringArray& getAllTags();

    /** In the order in which they were chosen. A tag that no item has any longer isn't chosen either. */
    const juce::StringArray& getSelectedTags();

    void toggleTag (const juce::String&);

    /** Adds a tag to the choice, or chooses it alone. */
    void selectTag (const juce::String&, bool isExclusive);

    void removeTagFromAllItems (const juce::String&);

private:
    void refreshTags();
    void tagsHaveChanged();
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { tagsHaveChanged(); }

    std::vector<TaggedLibrary*> libraries, activeLibraries;
    juce::StringArray tags, selectedTags;
    bool needsRefresh = true;
};

} // namespace fennik
