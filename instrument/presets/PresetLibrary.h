#pragma once

#include "TaggedLibrary.h"
#include "instrument/common/Identifiers.h"
#include "instrument/model/ParameterIndices.h"
#include "platform/threads/Worker.h"

#include <unordered_map>

namespace fennik
{

/** All instrument files of the library, with what they say of themselves: a PRESETS tree with a PRESET for each file
    (PresetIdentifiers). One serves the whole process: juce::SharedResourcePointer<PresetLibrary>.

    The folders are read in the background; what is found, has changed or has gone reaches the tree in batches on the message
    thread, where everything else happens, too.
*/
class PresetLibrary : public TaggedLibrary, private juce::AsyncUpdater
{
public:
    /** Looks into the library's instrument folders. */
    PresetLibrary();
    PresetLibrary (std::vector<juce::File> folders, const juce::String& wildcard);
    ~PresetLibrary() override;

    /** Looks for new, changed and vanished files, unless it is about to. */
    void reload();

    /** Shows a file that was just saved at once. */
    void addPreset (const juce::File&);

    /** The tags that a preset's file can lose, all but its author: by the parameter that holds them, with their name in the tree. */
    static constexpr std::pair<int, const juce::Identifier*> ownTags[] { { InstrumentParameter::category, &PresetIdentifiers::category },
                                                                         { InstrumentParameter::style, &PresetIdentifiers::style },
                                                                         { InstrumentParameter::character, &PresetIdentifiers::character } };

    /** Their words, each once. */
    static juce::StringArray getOwnTags (const juce::ValueTree& preset);

    /** Puts a tag on the presets' files, or takes it off. Returns the presets whose files can't be read or written, and are as they were. */
    std::vector<juce::ValueTree> setTag (const std::vector<juce::ValueTree>& presets, const juce::String& tag, bool isWanted);

    /** An invalid tree when this is no instrument file. Any thread but the audio thread. */
    static juce::ValueTree readPresetInfo (const juce::File&);

private:
    /** What the worker has learnt of a file; no preset when there is none any longer. */
    struct News
    {
        juce::String path;
        juce::ValueTree preset;
    };

    /** By path, with a text that changes with the file */
    using KnownFiles = std::unordered_map<juce::String, juce::String>;

    /** The worker's look at the folders */
    struct Scan
    {
        void run (corvane::Worker::Owner&, const std::function<void (News)>& report) const;

        std::vector<juce::File> folders;
        juce::String wildcard;
        std::shared_ptr<KnownFiles> knownFiles; ///< from one look to the next
    };

    void tell (News);
    void deliver (const juce::ValueTree& preset);
    void remove (const juce::String& path);
    void handleAsyncUpdate() override;

    const std::vector<juce::File> folders;
    const juce::String wildcard;

    std::unordered_map<juce::String, juce::ValueTree> presetsByPath;

    juce::CriticalSection lock;
    std::vector<News> news; ///< in their order: a file may go and come back
    bool hasFinished = true;

    const std::shared_ptr<KnownFiles> knownFiles = std::make_shared<KnownFiles>(); ///< the worker's alone while it runs
    std::unique_ptr<corvane::Worker> worker;
};

} // namespace fennik
