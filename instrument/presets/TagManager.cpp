/*
 * Merges the tags of the active libraries into one sorted list and keeps the user's choice among
 * them. A change in a library just sets needsRefresh and sends a message; the list is built when a
 * getter is next called. Listeners therefore read both lists through the getters, which also drop
 * chosen tags that have vanished.
 */
#include "TagManager.h"

#include <algorithm>

namespace fennik
{

static void remove (std::vector<TaggedLibrary*>& libraries, TaggedLibrary& library)
{
    libraries.erase (std::remove (libraries.begin(), libraries.end(), &library), libraries.end());
}

TagManager::~TagManager()
{
    for (auto* library : libraries)
        library->removeChangeListener (this);
}

void TagManager::addLibrary (TaggedLibrary& library)
{
    // A library added twice would otherwise be listed twice.
    removeLibrary (library);
    libraries.push_back (&library);
    activeLibraries.push_back (&library);
    library.addChangeListener (this);
    tagsHaveChanged();
}

void TagManager::removeLibrary (TaggedLibrary& library)
{
    remove (libraries, library);
    remove (activeLibraries, library);
    library.removeChangeListener (this);
    tagsHaveChanged();
}

void TagManager::setActiveLibraries (std::vector<TaggedLibrary*> newLibraries)
{
    // exchange() hands back the former list, so the same libraries in another order count as a
    // change.
    if (std::exchange (activeLibraries, newLibraries) != newLibraries)
        tagsHaveChanged();
}

void TagManager::tagsHaveChanged()
{
    needsRefresh = true;
    sendChangeMessage();
}

void TagManager::refreshTags()
{
    if (! needsRefresh)
        return;

    juce::StringArray all;

    for (auto* library : activeLibraries)
        all.addArray (library->getTags());

    // While a library is being read, the choice waits for its tags.
    if (all.isEmpty() && ! selectedTags.isEmpty())
        return;

    all.sort (false);
    all.removeDuplicates (false);
    tags.swapWith (all);
    needsRefresh = false;

    // Backwards, as a removal shifts what follows it.
    for (int i = selectedTags.size(); --i >= 0;)
        if (! tags.contains (selectedTags[i]))
            selectedTags.remove (i);
}

const juce::StringArray& TagManager::getAllTags()
{
    refreshTags();
    return tags;
}

const juce::StringArray& TagManager::getSelectedTags()
{
    refreshTags();
    return selectedTags;
}

void TagManager::toggleTag (const juce::String& tag)
{
    if (! selectedTags.contains (tag))
        return selectTag (tag, false);

    selectedTags.removeString (tag);
    sendChangeMessage();
}

void TagManager::selectTag (const juce::String& tag, bool isExclusive)
{
    // Clearing first means that an unknown tag, chosen alone, leaves nothing chosen.
    if (isExclusive)
        selectedTags.clear();

    if (getAllTags().contains (tag))
        selectedTags.addIfNotAlreadyThere (tag);

    sendChangeMessage();
}

void TagManager::removeTagFromAllItems (const juce::String& tag)
{
    // Inactive libraries lose the tag too.
    for (auto* library : libraries)
        library->removeTag (tag);

    // The libraries' own messages arrive later; this makes the next getter read their tags anew at
    // once.
    tagsHaveChanged();
}

} // namespace fennik
