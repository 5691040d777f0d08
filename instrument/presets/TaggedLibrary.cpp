/*
 * Collects the tags of a tree's children and caches them until a child comes, goes or gets other
 * tags. The tree's listener callbacks mark the cache as old and send a change message, and
 * getTags() gathers anew at the next call.
 */
#include "TaggedLibrary.h"

#include "instrument/common/Identifiers.h"

#include <unordered_set>

namespace fennik
{

TaggedLibrary::TaggedLibrary (juce::ValueTree tree) : library (std::move (tree))    { library.addListener (this); }
TaggedLibrary::~TaggedLibrary()    { library.removeListener (this); }

juce::StringArray TaggedLibrary::getTagsOf (const juce::ValueTree& item)
{
    // "bass|dark" gives two tags, but a bar within double quotes doesn't part them.
    return juce::StringArray::fromTokens (item[PresetIdentifiers::tags].toString(), "|", "\"");
}

const juce::StringArray& TaggedLibrary::getTags()
{
    if (std::exchange (tagsAreOld, false))
    {
        // The set leaves one of each tag but in no useful order, hence the sorting below.
        std::unordered_set<juce::String> all;

        for (const auto& item : library)
            for (auto& tag : getTagsOf (item))
                all.insert (tag);

        tags.clear();

        for (auto& tag : all)
            tags.add (tag);

        tags.sortNatural();
    }

    return tags;
}

void TaggedLibrary::removeTag (const juce::String& tag)
{
    for (auto item : library)
    {
        auto left = getTagsOf (item);

        // Items without the tag aren't written to, so they cause no change callback.
        if (! left.contains (tag))
            continue;

        left.removeString (tag);

        if (left.isEmpty())
            item.removeProperty (PresetIdentifiers::tags, nullptr);
        else
            item.setProperty (PresetIdentifiers::tags, left.joinIntoString ("|"), nullptr);
    }
}

void TaggedLibrary::itemsHaveChanged()
{
    tagsAreOld = true;
    sendChangeMessage();
}

void TaggedLibrary::valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier& property)
{
    if (property == PresetIdentifiers::tags)
        itemsHaveChanged();
}

} // namespace fennik
