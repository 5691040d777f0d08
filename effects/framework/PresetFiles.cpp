/*
 * Unpacks an effect's factory presets into its folder, reads these and the user's presets as
 * trees, and writes new ones. installFactoryPresets() comes before load(), as it also keeps the
 * archive that load() turns to when there is no factory folder. load() remembers each file's
 * version and tree, parses again only what has changed, and then settles which file keeps an
 * identity that several carry. A folder lock keeps instances apart while they install or name
 * presets.
 */
#include "PresetFiles.h"

#include "ProgramIDs.h"
#include "platform/desktop/UserFolders.h"
#include "platform/files/FolderLock.h"
#include "platform/files/FolderWalk.h"
#include "platform/files/PlainFile.h"
#include "platform/files/SafeValueTree.h"
#include "platform/files/WholeFile.h"

#include <juce_cryptography/juce_cryptography.h>

#include <sys/stat.h>

#include <filesystem>
#include <unordered_map>
#include <unordered_set>

namespace corvane
{

namespace
{

const char* const presetSuffix = ".preset";
constexpr TreeLimits presetLimits { 1 << 20, 8, 20000 };
constexpr int longestWait = 5000; // ms, for somebody else who installs or names presets
constexpr size_t longestFileName = 200; // leaves room for the suffix and a number

/** Works while others create the same folders, which juce::File takes for a failure. */
const juce::File& created (const juce::File& folder)
{
    std::error_code failure; // shows when something is written there
    std::filesystem::create_directories (folder.getFullPathName().toStdString(), failure);
    return folder;
}

/** The path below the archive's top folder, or nothing for an entry that is no preset or would leave its folder. */
juce::String getPresetPath (const juce::ZipFile::ZipEntry& entry)
{
    // "Top/Bass\Deep.preset" gives "Bass/Deep.preset". An entry outside any folder leaves no text
    // and drops out.
    const auto path = entry.filename.replaceCharacter ('\\', '/').fromFirstOccurrenceOf ("/", false, false);
    const auto parts = juce::StringArray::fromTokens (path, "/", {});

    const auto isSafe = path.endsWith (presetSuffix) && ! entry.isSymbolicLink && entry.uncompressedSize <= (juce::int64) presetLimits.bytes
                        && ! parts.contains ("..") && ! parts.contains (".") && ! parts.contains ("");
    return isSafe ? path : juce::String();
}

/** Hands each preset of an archive and its path to a function, until that returns false or an entry is damaged. */
template <typename Take>
bool forEachPreset (const EmbeddedFile& file, Take&& take)
{
    // Reads the embedded bytes in place, without a copy.
    juce::ZipFile archive (new juce::MemoryInputStream (file.data, (size_t) file.size, false), true);

    for (int i = 0; i < archive.getNumEntries(); ++i)
    {
        const auto path = getPresetPath (*archive.getEntry (i));

        if (path.isEmpty())
            continue;

        const std::unique_ptr<juce::InputStream> stream (archive.createStreamForEntry (i));
        juce::MemoryBlock bytes;

        // The size in the archive's directory is only a claim: reading stops at the limit whatever
        // it says, and a different count afterwards means damage.
        if (stream != nullptr)
            stream->readIntoMemoryBlock (bytes, (ssize_t) presetLimits.bytes);

        if (stream == nullptr || (juce::int64) bytes.getSize() != archive.getEntry (i)->uncompressedSize || ! take (path, bytes))
            return false;
    }

    return true;
}

bool unpack (const EmbeddedFile& archive, const juce::File& target)
{
    return forEachPreset (archive, [&target] (const juce::String& path, const juce::MemoryBlock& bytes)
    {
        const auto file = target.getChildFile (path);
        return file.getParentDirectory().createDirectory() && writeWholeFile (file, bytes.getData(), bytes.getSize(), Content::canBeMadeAgain);
    });
}

juce::Array<juce::File> findPresets (const juce::File& folder)
{
    constexpr int mostBehindLinks = 20000;
    juce::Array<juce::File> presets;

    visitFolder (folder, mostBehindLinks, [&] (const juce::DirectoryEntry& entry)
    {
        if (! entry.isDirectory() && entry.getFile().hasFileExtension (presetSuffix))
            presets.add (entry.getFile());

        return true;
    });

    return presets;
}

/** Each save puts another file in the place of the old one, and whoever writes into a file moves its time. */
std::array<juce::int64, 4> getVersion (const juce::File& file)
{
    // The change time can't be set back as the modification time can. A failed stat() leaves
    // zeros, the version of an entry that hasn't been read.
    struct stat status {};
    stat (file.getFullPathName().toRawUTF8(), &status);
    return { (juce::int64) status.st_ino, status.st_ctim.tv_sec, status.st_ctim.tv_nsec, status.st_size };
}

} // namespace

// Without slashes the name stays one folder. Nothing is created until a folder is asked for.
PresetFiles::PresetFiles (const juce::String& pluginName)
    : folder (getUserConfigFolder().getChildFile ("Corvane/Plugin Presets").getChildFile (pluginName.removeCharacters ("\\/")))
{
}

juce::File PresetFiles::getFolder() const
{
    return created (folder);
}

juce::File PresetFiles::getUserFolder() const
{
    return created (folder.getChildFile ("user"));
}

void PresetFiles::installFactoryPresets (const void* archiveData, size_t archiveSize)
{
    // Keeps the pointer, so the data has to live as long as load() may be called. It is kept even
    // if nothing gets installed, for load() to fall back on.
    archive = { static_cast<const char*> (archiveData), (int) archiveSize };

    const auto factory = getFactoryFolder();
    const auto hashFile = factory.getChildFile (".hash");
    const auto digest = juce::MD5 (archiveData, archiveSize).toHexString();
    const auto areInstalled = [&]
    {
        if (! isPlainFile (hashFile) || hashFile.loadFileAsString() != digest)
            return false;

        // A preset that the user has deleted isn't missed here, so it stays deleted until the
        // archive changes or the whole folder goes.
        const auto presets = findPresets (factory);
        return std::none_of (presets.begin(), presets.end(), [] (auto& file) { return file.getSize() == 0; }); // as after a power cut
    };

    if (areInstalled())
        return;

    const FolderLock lock (getFolder(), longestWait);

    // Another instance may have finished the job during the wait.
    if (lock.isTakenByOthers() || areInstalled())
        return;

    const auto fresh = folder.getChildFile (".factory-new");
    const auto old = folder.getChildFile (".factory-old");
    fresh.deleteRecursively();
    old.deleteRecursively();

    // The hash comes last, so that only a complete folder carries it.
    const auto isComplete = fresh.createDirectory() && unpack (archive, fresh)
                            && fresh.getChildFile (".hash").replaceWithText (digest, false, false, nullptr);

    // The old folder makes way only for a complete new one, and comes back if that can't take its
    // place.
    if (isComplete && (! factory.exists() || factory.moveFileTo (old)) && ! fresh.moveFileTo (factory))
        old.moveFileTo (factory);

    fresh.deleteRecursively();
    old.deleteRecursively();
}

/** An identity that outlives this session, or projects would lose their program's name. */
juce::String PresetFiles::makeIdentity (const juce::File& file) const
{
    return juce::MD5 (file.getRelativePathFrom (folder).toUTF8()).toHexString();
}

juce::ValueTree PresetFiles::complete (juce::ValueTree preset, const juce::File& file, const juce::String& identity) const
{
    // Copies of a ValueTree share their data, so this also changes the tree in known. load() has
    // taken the file's own identity and path out by then.
    return preset.setProperty (ids::programID, identity, nullptr)
                 .setProperty (ids::path, file.getFullPathName(), nullptr)
                 .setProperty (ids::userProgram, ! file.isAChildOf (getFactoryFolder()), nullptr);
}

std::vector<juce::ValueTree> PresetFiles::load()
{
    const auto factory = getFactoryFolder();

    // Once the presets have come from memory, later calls don't try to install them, which could
    // mean a wait for the lock each time.
    if (! factory.isDirectory() && embedded.empty() && archive.size > 0) // The user may have deleted it to have them anew.
        installFactoryPresets (archive.data, (size_t) archive.size);

    std::unordered_set<juce::String> paths;

    for (const auto& top : { factory, folder })
        for (const auto& file : findPresets (top))
            paths.insert (file.getFullPathName());

    // Erasing also sorts the paths: what is left in the set afterwards is new.
    const auto isGone = [&] (const KnownFile& entry) { return paths.erase (entry.file.getFullPathName()) == 0; };
    known.erase (std::remove_if (known.begin(), known.end(), isGone), known.end());

    std::vector<juce::String> newPaths (paths.begin(), paths.end());
    // "Bass 2" goes before "Bass 10". New files follow the known ones, whose order stays.
    std::sort (newPaths.begin(), newPaths.end(), [] (auto& a, auto& b) { return a.compareNatural (b) < 0; });

    for (const auto& path : newPaths)
        known.push_back ({ juce::File (path), {}, {}, {}, false });

    // Points into known, which must not grow or shrink from here on.
    std::unordered_map<juce::String, const KnownFile*> owners;

    for (auto& entry : known)
    {
        if (const auto version = getVersion (entry.file); entry.version != version)
        {
            const auto preset = readValueTreeFromUntrustedXml (entry.file, presetLimits);
            entry = { entry.file, version, preset, preset[ids::programID].toString(), preset[ids::path].toString() == entry.file.getFullPathName() };

            if (! preset.isValid())
                entry.version = {}; // Next time it may be readable.
        }

        // A copied file brings its original's identity along, which stays with the one that lies where it was saved, or else comes first.
        const auto comesBefore = [&] (const KnownFile& other)
        {
            // If "Lead.preset" is copied to "Lead 2.preset", both hold the path of the first, so
            // the original wins, whichever is visited first.
            return entry.liesWhereSaved != other.liesWhereSaved ? entry.liesWhereSaved
                                                                : entry.file.getFullPathName().compareNatural (other.file.getFullPathName()) < 0;
        };

        if (entry.identity.isNotEmpty())
            if (auto& owner = owners[entry.identity]; owner == nullptr || comesBefore (*owner))
                owner = &entry;
    }

    std::vector<juce::ValueTree> presets;

    for (const auto& entry : known)
    {
        if (! entry.preset.isValid())
            continue;

        auto identity = entry.identity;

        // Needs all owners, hence a second pass. A file without an identity, or with one that
        // belongs to another, gets one from its path, hashed again while an owner holds it. The
        // file itself isn't changed.
        if (const auto owner = owners.find (identity); owner == owners.end() || owner->second != &entry)
            for (identity = makeIdentity (entry.file); owners.count (identity) > 0;)
                identity = juce::MD5 (identity.toUTF8()).toHexString();

        presets.push_back (complete (entry.preset, entry.file, identity));
    }

    if (factory.isDirectory())
        return presets;

    if (embedded.empty() && archive.size > 0)
        forEachPreset (archive, [&] (const juce::String& path, const juce::MemoryBlock& xml)
        {
            // The place where the preset would lie if it were installed, which also marks it as a
            // factory preset.
            const auto file = factory.getChildFile (path);
            embedded.push_back (complete (juce::ValueTree::fromXml (xml.toString()), file, makeIdentity (file)));
            return true;
        });

    presets.insert (presets.end(), embedded.begin(), embedded.end());
    return presets;
}

juce::File PresetFiles::getFileForNewPreset (const juce::String& programName) const
{
    // A leading dot would hide the file, a leading tilde lead out of the folder.
    auto legalName = juce::File::createLegalFileName (programName).trim().trimCharactersAtStart (".~");

    // Counts bytes but drops whole characters: 120 times "é" are 240 bytes and shrink to 100
    // letters.
    while (legalName.getNumBytesAsUTF8() > longestFileName)
        legalName = legalName.dropLastCharacters (1);

    return getUserFolder().getNonexistentChildFile (legalName.isEmpty() ? "Preset" : legalName, presetSuffix);
}

juce::Result PresetFiles::writeNew (juce::ValueTree program) const
{
    // getFileForNewPreset() finds a free name but doesn't reserve it. While the lock is held, no
    // other instance that takes it can choose the same name before the file exists.
    const FolderLock lock (getFolder(), longestWait);
    const auto file = getFileForNewPreset (program[ids::name].toString());
    // load() tells originals from copies by this path, so it has to be in the tree before that is
    // written.
    program.setProperty (ids::path, file.getFullPathName(), nullptr);
    return write (program, file);
}

// Writes the tree with the path it holds. If that isn't the file's own, load() takes the file for
// a copy.
juce::Result PresetFiles::write (const juce::ValueTree& program, const juce::File& file)
{
    const auto xml = program.toXmlString().toStdString();

    return writeWholeFile (file, xml.data(), xml.size())
             ? juce::Result::ok()
             : juce::Result::fail ("The preset file " + file.getFullPathName() + " can't be written.");
}

} // namespace corvane
