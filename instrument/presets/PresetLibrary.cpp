/*
 * Keeps a tree of presets in step with the files in the instrument folders. reload() starts a
 * worker whose scan compares the files with what the last one saw; tell() queues the differences
 * under the lock, and handleAsyncUpdate() brings them into the tree on the message thread.
 * presetsByPath finds the tree's entry for a file. setTag() rewrites files itself and reads them
 * again at once, without waiting for a scan.
 */
#include "PresetLibrary.h"

#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/LibraryLocation.h"
#include "platform/files/FolderWalk.h"
#include "platform/files/PlainFile.h"
#include "platform/files/WholeFile.h"
#include "platform/text/Readings.h"

#include <unordered_set>

namespace fennik
{

static std::vector<juce::File> getInstrumentFolders()
{
    std::vector<juce::File> folders;

    for (auto& location : getLibraryLocations())
        if (location.kind == "Instrument")
            folders.push_back (location.folder);

    return folders;
}

static juce::String getInstrumentWildcard()
{
    juce::StringArray patterns;

    for (auto& location : getLibraryLocations())
        if (location.kind == "Instrument")
            patterns.addTokens (location.wildcard, ";", {});

    // Ignores case, so a pattern that several locations share is tested once.
    patterns.removeDuplicates (true);
    return patterns.joinIntoString (";");
}

PresetLibrary::PresetLibrary() : PresetLibrary (getInstrumentFolders(), getInstrumentWildcard()) {}

PresetLibrary::PresetLibrary (std::vector<juce::File> foldersToRead, const juce::String& wildcardOfFiles)
    : TaggedLibrary (juce::ValueTree (PresetIdentifiers::presets)), folders (std::move (foldersToRead)), wildcard (wildcardOfFiles)
{
    // Only starts the reading; the presets arrive later through handleAsyncUpdate().
    reload();
}

PresetLibrary::~PresetLibrary()
{
    // The worker goes first: as long as it runs it can call tell(), which would trigger a new
    // update after the cancelling.
    worker = nullptr;
    cancelPendingUpdate();
}

//==============================================================================
static juce::StringArray getWords (const juce::String& text)
{
    // "Warm, Soft;;Pad" gives Warm, Soft and Pad.
    auto words = juce::StringArray::fromTokens (text, ",;", {});
    words.trim();
    words.removeEmptyStrings();
    return words;
}

juce::ValueTree PresetLibrary::readPresetInfo (const juce::File& file)
{
    // An invalid tree stands for a file that gives no preset. Scans call this on the worker's
    // thread, so it builds a tree of its own and leaves the library's alone.
    if (! corvane::isPlainFile (file))
        return {};

    juce::FileInputStream stream (file);

    if (! stream.openedOk())
        return {};

    const auto metadata = InstrumentDocument::readMetadata (stream);

    if (! metadata.isValid())
        return {};

    using namespace PresetIdentifiers;
    const auto get = [&] (const char* property) { return metadata[property].toString(); };

    juce::StringArray words;

    // Without an author, the category "Bass", the style "Warm, Deep" and the character "Soft"
    // become the tags "Bass|Warm|Deep|Soft".
    for (auto* property : { "author", "category", "style", "character" })
        words.addArray (getWords (get (property)));

    return { preset, { { name, corvane::toReadable (file.getFileNameWithoutExtension()) },
                       { path, file.getFullPathName() },
                       { manufacturer, get ("author") },
                       { category, get ("category") },
                       { style, get ("style") },
                       { character, get ("character") },
                       { description, get ("comment") },
                       { PresetIdentifiers::tags, words.joinIntoString ("|") } } };
}

juce::StringArray PresetLibrary::getOwnTags (const juce::ValueTree& preset)
{
    juce::StringArray words;

    for (auto& [index, property] : ownTags)
        words.addArray (getWords (preset[*property].toString()));

    words.removeDuplicates (false);
    return words;
}

static juce::File getFile (const juce::ValueTree& preset) { return preset[PresetIdentifiers::path].toString(); }

/** False when the file can't be read, or the new one not written. */
static bool addChangeOfTag (corvane::WholeFiles& files, const juce::File& file, const juce::String& tag, bool isWanted)
{
    // The file is read afresh, since the tree may lag behind it.
    const auto current = PresetLibrary::readPresetInfo (file);

    if (! current.isValid())
        return false;

    // A file that already is as wanted counts as done and isn't written.
    if (PresetLibrary::getOwnTags (current).contains (tag) == isWanted)
        return true;

    // The file is replaced as a whole, so all of the document is loaded, not just its metadata.
    InstrumentDocument document;

    if (juce::FileInputStream stream (file); ! stream.openedOk() || ! document.readFromStream (stream))
        return false;

    // What a user adds tells the sound's character.
    for (auto& [index, property] : PresetLibrary::ownTags)
    {
        auto words = getWords (current[*property].toString());
        // A tag may stand in several properties, so it is taken out of each. The words are joined
        // anew: "Warm;Soft" with "Deep" added becomes "Warm, Soft, Deep".
        words.removeString (tag);

        if (isWanted && index == InstrumentParameter::character)
            words.add (tag);

        document.setStringValueNoUndo (index, words.joinIntoString (", "));
    }

    juce::MemoryBlock state;
    document.getStateInformation (state);

    return files.add (file, state.getData(), state.getSize());
}

std::vector<juce::ValueTree> PresetLibrary::setTag (const std::vector<juce::ValueTree>& presets, const juce::String& tag, bool isWanted)
{
    corvane::WholeFiles files;
    juce::Array<juce::File> unchanged;

    for (auto& preset : presets)
        if (! addChangeOfTag (files, getFile (preset), tag, isWanted))
            unchanged.add (getFile (preset));

    // What finish() returns counts as failed too, so this has to come before any preset is read
    // again. The caller gets back the presets whose files failed.
    unchanged.addArray (files.finish());
    std::vector<juce::ValueTree> result;

    for (auto& preset : presets)
    {
        if (unchanged.contains (getFile (preset)))
            result.push_back (preset);
        else
            addPreset (getFile (preset));
    }

    return result;
}

//==============================================================================
void PresetLibrary::reload()
{
    {
        const juce::ScopedLock guard (lock);

        // Test and reset happen in one step under the lock. A call during a scan does nothing, so
        // there is one scan at a time, and run() can change the known files without a lock.
        if (! std::exchange (hasFinished, false))
            return;
    }

    // The scan gets its own copies of folders and wildcard, but the known files behind the pointer
    // carry over to the next scan.
    worker = std::make_unique<corvane::Worker> ([this, scan = Scan { folders, wildcard, knownFiles }] (corvane::Worker::Owner& owner)
    {
        scan.run (owner, [this] (News latest) { tell (std::move (latest)); });

        owner.tell ([this]
        {
            const juce::ScopedLock guard (lock);
            hasFinished = true;
        });
    });
}

/** Files that are as they were cost one look at their folder. */
void PresetLibrary::Scan::run (corvane::Worker::Owner& owner, const std::function<void (News)>& report) const
{
    constexpr int mostBehindLinks = 100000;
    std::unordered_set<juce::String> present;
    // The inner lambda holds a reference to latest, so it relies on being run before owner.tell()
    // returns.
    const auto tell = [&] (News latest) { owner.tell ([&] { report (std::move (latest)); }); };

    const juce::WildcardFileFilter filter (wildcard, {}, {});

    // A host that ends while it saves leaves a hidden piece of a file, which isn't visited.
    for (auto& folder : folders)
        corvane::visitFolder (folder, mostBehindLinks, [&] (const juce::DirectoryEntry& entry)
        {
            const auto file = entry.getFile();

            if (entry.isDirectory() || ! filter.isFileSuitable (file))
                return ! owner.isGone();

            // Time and size together, such as "1000|5120" for 5120 bytes changed one second into
            // 1970.
            const auto state = juce::String (entry.getModificationTime().toMilliseconds()) + "|" + juce::String (entry.getFileSize());
            present.insert (file.getFullPathName());

            // A new file gets an empty state here, which never equals one with a "|" in it, so it
            // is read. The state is kept even if reading fails; such a file is tried again only
            // when its time or size changes.
            if (auto& known = (*knownFiles)[file.getFullPathName()]; known != state)
            {
                known = state;
                tell ({ file.getFullPathName(), readPresetInfo (file) });
            }

            return ! owner.isGone();
        });

    // After a walk cut short, files not yet visited would look deleted.
    if (owner.isGone())
        return;

    for (auto file = knownFiles->begin(); file != knownFiles->end();)
    {
        if (present.count (file->first) != 0)
        {
            ++file;
            continue;
        }

        // The empty tree makes handleAsyncUpdate() remove the preset. The path is needed for that,
        // so erasing comes second.
        tell ({ file->first, {} });
        file = knownFiles->erase (file);
    }
}

void PresetLibrary::tell (News latest)
{
    const juce::ScopedLock guard (lock);
    news.push_back (std::move (latest));
    triggerAsyncUpdate();
}

void PresetLibrary::handleAsyncUpdate()
{
    std::vector<News> latest;

    {
        const juce::ScopedLock guard (lock);
        // Swapped out, so that the worker needn't wait for the lock while the tree and its
        // listeners are at work.
        latest.swap (news);
    }

    for (auto& [path, preset] : latest)
    {
        if (preset.isValid())
            deliver (preset);
        else
            remove (path);
    }
}

void PresetLibrary::addPreset (const juce::File& file)
{
    if (const auto preset = readPresetInfo (file); preset.isValid())
        deliver (preset);
}

void PresetLibrary::deliver (const juce::ValueTree& preset)
{
    auto& known = presetsByPath[preset[PresetIdentifiers::path].toString()];

    if (known.isValid())
    {
        // The entry stays the same node, so it keeps its place and whoever holds it sees the new
        // values.
        known.copyPropertiesFrom (preset, nullptr);
    }
    else
    {
        // Both refer to one node, which is how remove() can find the child through the map.
        known = preset;
        library.appendChild (preset, nullptr);
    }
}

void PresetLibrary::remove (const juce::String& path)
{
    const auto entry = presetsByPath.find (path);

    // News of a file that never gave a preset ends here.
    if (entry == presetsByPath.end())
        return;

    library.removeChild (entry->second, nullptr);
    presetsByPath.erase (entry);
}

} // namespace fennik
