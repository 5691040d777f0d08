#pragma once

#include <juce_data_structures/juce_data_structures.h>

#include <atomic>
#include <thread>
#include <unordered_map>

namespace fennik
{

/** All instrument files of the library, with what they say of themselves. One serves the whole process:
    juce::SharedResourcePointer<PresetLibrary>.

    The folders are read in the background; what is found, has changed or has gone reaches the tree in batches on the message
    thread, where everything else happens, too. A change message tells that the tags may be others.
*/
class PresetLibrary : public juce::ChangeBroadcaster, private juce::AsyncUpdater
{
public:
    /** Looks into the library's instrument folders. */
    PresetLibrary();
    PresetLibrary (std::vector<juce::File> folders, const juce::String& wildcard);
    ~PresetLibrary() override;

    /** A PRESETS tree with a PRESET for each file (PresetIdentifiers). */
    juce::ValueTree getLibraryTree() const    { return library; }

    /** Every tag that a preset has, in natural order. */
    const juce::StringArray& getTags();

    /** Looks for new, changed and vanished files, unless it is about to. */
    void reload();

    /** Shows a file that was just saved at once. */
    void addPreset (const juce::File&);

    /** An invalid tree when this is no instrument file. Any thread but the audio thread. */
    static juce::ValueTree readPresetInfo (const juce::File&);

    static juce::StringArray getTagsOf (const juce::ValueTree& preset);

private:
    void scan();
    void deliver (const juce::ValueTree& preset);
    void remove (const juce::String& path);
    void tagsHaveChanged();
    void handleAsyncUpdate() override;

    const std::vector<juce::File> folders;
    const juce::String wildcard;

    juce::ValueTree library;
    std::unordered_map<juce::String, juce::ValueTree> presetsByPath;
    juce::StringArray tags;
    bool tagsAreOld = true;

    // The worker's alone while it runs
    std::unordered_map<juce::String, juce::String> knownFiles; ///< by path, with a text that changes with the file
    std::thread worker;
    std::atomic<bool> shouldStop { false };

    juce::CriticalSection lock;
    std::vector<juce::ValueTree> found;
    juce::StringArray gone;
    bool hasFinished = true;
};

} // namespace fennik
