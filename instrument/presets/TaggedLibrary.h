#pragma once

#include <juce_data_structures/juce_data_structures.h>

namespace fennik
{

/** Items with tags: the children of a tree. A change message tells that the tags may be others. Message thread. */
class TaggedLibrary : public juce::ChangeBroadcaster, private juce::ValueTree::Listener
{
public:
    explicit TaggedLibrary (juce::ValueTree);
    ~TaggedLibrary() override;

    juce::ValueTree getLibraryTree() const    { return library; }

    /** Every tag that an item has, in natural order. */
    const juce::StringArray& getTags();

    /** Takes the tag away from all items, not from the files that they stand for. */
    void removeTag (const juce::String&);

    static juce::StringArray getTagsOf (const juce::ValueTree& item);

protected:
    juce::ValueTree library;

private:
    void itemsHaveChanged();

    void valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier&) override;
    void valueTreeChildAdded (juce::ValueTree&, juce::ValueTree&) override    { itemsHaveChanged(); }
    void valueTreeChildRemoved (juce::ValueTree&, juce::ValueTree&, int) override    { itemsHaveChanged(); }

    juce::StringArray tags;
    bool tagsAreOld = true;
};

} // namespace fennik
