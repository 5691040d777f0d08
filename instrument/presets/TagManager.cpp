#include "TagManager.h"

namespace fennik
{

TagManager::TagManager (PresetLibrary& presets) : library (presets)    { library.addChangeListener (this); }
TagManager::~TagManager()    { library.removeChangeListener (this); }

void TagManager::toggleTag (const juce::String& tag)
{
    if (selectedTags.contains (tag))
        selectedTags.removeString (tag);
    else if (getAllTags().contains (tag))
        selectedTags.add (tag);

    sendChangeMessage();
}

void TagManager::selectOnlyTag (const juce::String& tag)
{
    selectedTags.clear();
    toggleTag (tag);
}

void TagManager::changeListenerCallback (juce::ChangeBroadcaster*)
{
    // While a library is being read, the choice waits for its tags.
    if (const auto& all = getAllTags(); ! all.isEmpty())
        for (int i = selectedTags.size(); --i >= 0;)
            if (! all.contains (selectedTags[i]))
                selectedTags.remove (i);

    sendChangeMessage();
}

} // namespace fennik
