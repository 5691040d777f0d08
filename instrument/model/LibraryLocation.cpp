/*
 * Keeps the process's table of named library folders and translates between paths on this machine
 * and the "[name]/path" form that is stored. Registration fills the table, and later calls work on
 * copies taken under its mutex, so that no lock is held while the disk is searched. Resolving a
 * path goes from the cheap and certain to the costly: the place itself, the same place in this
 * library, another spelling, and at last a search by name through LibraryIndex.
 */
#include "instrument/model/LibraryLocation.h"

#include "instrument/model/LibraryIndex.h"
#include "platform/files/FileFinder.h"
#include "platform/files/PlainFile.h"

#include <map>
#include <mutex>

namespace fennik
{

namespace
{

struct Registry
{
    std::mutex mutex;
    std::map<juce::String, LibraryLocation> locations;
};

Registry& getRegistry()
{
    // Made at the first call, which C++ keeps to one thread, so it is there however early a
    // location is registered.
    static Registry registry;
    return registry;
}

void registerLocation (LibraryLocation location)
{
    // From here on the two folders can part: setLocationFolder changes one and leaves usualFolder
    // as the place to fall back on.
    location.usualFolder = location.folder;

    {
        Registry& registry = getRegistry();
        const std::lock_guard<std::mutex> lock (registry.mutex);
        // An existing name makes emplace do nothing, so a second registration keeps the folder
        // that the user has chosen.
        registry.locations.emplace (location.name, location);
    }

    // This is the folder passed in, not the chosen one that the registry may hold. The mutex is
    // free again by now, so other threads don't wait for the disk.
    location.folder.createDirectory();
}

/** The name in "[name]/path", or the text itself without a bracket. */
juce::String locationNameIn (const juce::String& nameOrPath)
{
    return nameOrPath.startsWithChar ('[') ? nameOrPath.substring (1).upToFirstOccurrenceOf ("]", false, false) : nameOrPath;
}

std::set<juce::File> findFilesInLibrary (const juce::String& fileName)
{
    // An index remembers one list of roots and reads everything anew for another. With a single
    // one for both lists, each search that goes on to the usual folders would throw away what was
    // read before.
    static LibraryIndex index, usualIndex;
    std::vector<juce::File> folders, usualFolders;

    for (const LibraryLocation& location : getLibraryLocations())
    {
        folders.push_back (location.folder);
        if (location.usualFolder != location.folder)
            usualFolders.push_back (location.usualFolder);
    }

    const std::set<juce::File> found = index.find (fileName, folders);
    return found.empty() ? usualIndex.find (fileName, usualFolders) : found;
}

/** Also true for a preset in a bank. */
bool canBeLoaded (const juce::File& file) { return file.existsAsFile() || file.getParentDirectory().existsAsFile(); }

/** The file, or the preset in a bank, whose path reads like this one but is written in another way. */
juce::File findSimilar (const juce::File& file)
{
    corvane::FileFinder finder;
    const juce::File bank = finder.find (file.getParentDirectory());
    return bank.existsAsFile() ? bank.getChildFile (file.getFileName()) : finder.find (file);
}

/** The file at the same place in this library as in the one that the path leads into, which another home or machine had. */
juce::File findInThisLibrary (const juce::String& path)
{
    for (const LibraryLocation& location : getLibraryLocations())
        for (const juce::File& folder : { location.folder, location.usualFolder })
        {
            const juce::File file = folder.getChildFile (path.fromLastOccurrenceOf ("/" + folder.getFileName() + "/", false, false));
            if (canBeLoaded (file))
                return file;
        }

    return {};
}

/** What all users of the machine have in common. $CORVANE_SHARE names another place. */
juce::File getSharedFolder()
{
    const juce::String path = juce::SystemStats::getEnvironmentVariable ("CORVANE_SHARE", {});
    return juce::File::isAbsolutePath (path) ? juce::File (path) : juce::File ("/usr/local/share");
}

} // namespace

void registerLibraryLocations (const juce::String& maker, const juce::String& product)
{
    const juce::File publicRoot = getSharedFolder().getChildFile (maker).getChildFile (product);
    const juce::File privateRoot
        = juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile (maker).getChildFile (product);

    // This gives six locations, such as "private samples" for Samples below the maker's and
    // product's folder in the user's home. The names end up in stored paths, so a changed name
    // leaves those paths without their location.
    for (const auto& [owner, root] : { std::pair ("public ", publicRoot), std::pair ("private ", privateRoot) })
    {
        const juce::String prefix (owner);
        registerLocation ({ prefix + "instruments", "Instrument", root.getChildFile ("Instruments"), "fennikinstrument",
                            "*.fennikinstrument;*.quelminst;*.aurikinstrument" });
        registerLocation ({ prefix + "sounds", "Sound", root.getChildFile ("Sounds"), "fenniksound",
                            "*.fenniksound;*.quelmsound;*.auriksound" });
        registerLocation ({ prefix + "samples", "Sample", root.getChildFile ("Samples"), "auriksample",
                            "*.auriksample;*.quelmsample;*.wav;*.aiff;*.exs;*.fms;*.xml;*.sf2;*.sfz" });
    }
}

std::vector<LibraryLocation> getLibraryLocations()
{
    Registry& registry = getRegistry();
    const std::lock_guard<std::mutex> lock (registry.mutex);

    // Copies, so a caller can go through them and call functions here that lock the mutex, which
    // isn't recursive.
    std::vector<LibraryLocation> result;
    for (const auto& [name, location] : registry.locations)
        result.push_back (location);

    return result;
}

LibraryLocation getLibraryLocation (const juce::String& name)
{
    Registry& registry = getRegistry();
    const std::lock_guard<std::mutex> lock (registry.mutex);

    const auto found = registry.locations.find (name);
    return found != registry.locations.end() ? found->second : LibraryLocation();
}

juce::String getLocationExtension (const juce::String& nameOrPath)
{
    return getLibraryLocation (locationNameIn (nameOrPath)).defaultExtension;
}

juce::String getLocationWildcard (const juce::String& nameOrPath)
{
    return getLibraryLocation (locationNameIn (nameOrPath)).wildcard;
}

juce::File getLocationFolder (const juce::String& nameOrPath)
{
    if (! corvane::isPossiblePath (nameOrPath))
        return {};

    if (nameOrPath.startsWithChar ('/') || nameOrPath.startsWithChar ('~'))
        return juce::File (nameOrPath);

    const juce::File folder = getLibraryLocation (locationNameIn (nameOrPath)).folder;
    // "[private samples]/Drums/kick.wav" gives "Drums/kick.wav". The slash has to go, because
    // getChildFile takes a path that begins with one as absolute and would ignore the folder. A
    // bare name has no "]" and gives an empty path, thus the folder itself.
    const juce::String path = nameOrPath.fromFirstOccurrenceOf ("]", false, false).trimCharactersAtStart ("/");
    return folder != juce::File() && path.isNotEmpty() ? folder.getChildFile (path) : folder;
}

void setLocationFolder (const juce::String& name, const juce::File& folder)
{
    Registry& registry = getRegistry();
    const std::lock_guard<std::mutex> lock (registry.mutex);

    const auto found = registry.locations.find (name);
    if (found != registry.locations.end())
        found->second.folder = folder;
}

// Each step is tried only when those before it have found nothing that can be loaded. The caller
// has to check the result: when all fail, it is the absolute path as it was, or an empty file if
// the location is unknown.
juce::File resolveLibraryPath (const juce::String& storedPath)
{
    if (! corvane::isPossiblePath (storedPath))
        return {};

    const juce::String path = makeFullPath (storedPath);
    juce::File file;

    if (path.startsWithChar ('/') || path.startsWithChar ('~'))
    {
        file = juce::File (path);
        if (canBeLoaded (file))
            return file;

        // A path ending in "/Samples/Drums/kick.wav" from another home is tried as Drums/kick.wav
        // in each location folder that is called Samples.
        if (const juce::File moved = findInThisLibrary (path); moved != juce::File())
            return moved;

        if (const juce::File similar = findSimilar (file); canBeLoaded (similar))
            return similar;
    }
    else if (storedPath.startsWithChar ('['))
    {
        const LibraryLocation location = getLibraryLocation (locationNameIn (storedPath));
        // Reached when makeFullPath didn't find the file in its place. The second round has an
        // absolute path and so takes the branch above, which also tries other spellings; it can't
        // come back here.
        if (location.name.isNotEmpty())
            return resolveLibraryPath (location.folder.getFullPathName() + storedPath.fromFirstOccurrenceOf ("]", false, false));
    }

    // Two files of the same name may hold different sounds, so several hits count as none. A path
    // without a slash is searched for as a whole.
    const std::set<juce::File> found = findFilesInLibrary (storedPath.fromLastOccurrenceOf ("/", false, false));
    if (found.size() == 1)
        return *found.begin();

    // A bank that has moved takes its presets along.
    const juce::File bank = file.getParentDirectory();
    // For "Old.sf2/Piano", the search is for Old.sf2, and Piano is then put behind the one place
    // found. A parent without an extension is taken for an ordinary folder and not searched for.
    const std::set<juce::File> banks = bank.getFileExtension().isNotEmpty() ? findFilesInLibrary (bank.getFileName()) : std::set<juce::File>();
    return banks.size() == 1 ? banks.begin()->getChildFile (file.getFileName()) : file;
}

juce::String makeFullPath (const juce::String& storedPath)
{
    const LibraryLocation location = storedPath.startsWithChar ('[') ? getLibraryLocation (locationNameIn (storedPath)) : LibraryLocation();

    // The chosen folder comes first, so its file wins when the usual folder has one at the same
    // place.
    if (location.name.isNotEmpty() && corvane::isPossiblePath (storedPath))
        for (const juce::File& folder : { location.folder, location.usualFolder })
            if (const juce::File file (folder.getFullPathName() + storedPath.fromFirstOccurrenceOf ("]", false, false)); canBeLoaded (file))
                return file.getFullPathName();

    return storedPath;
}

juce::String makeLibraryPath (const juce::String& path)
{
    if (path.startsWithChar ('[') || ! juce::File::isAbsolutePath (path) || ! corvane::isPossiblePath (path))
        return path;

    const juce::File file (path);
    juce::String locationName, pathInLocation;

    for (const LibraryLocation& location : getLibraryLocations())
    {
        if (! file.isAChildOf (location.folder))
            continue;

        const juce::String candidate = file.getRelativePathFrom (location.folder);
        // The shortest remainder belongs to the innermost folder. If one location is Library and
        // another Library/Samples, a file there could be "Samples/kick.wav" or "kick.wav", and the
        // second is taken. At equal length the first location in the order of names stays. Usual
        // folders don't count here: a file that lies just in one of those keeps its absolute path.
        if (locationName.isEmpty() || candidate.length() < pathInLocation.length())
        {
            locationName = location.name;
            pathInLocation = candidate;
        }
    }

    return locationName.isEmpty() ? path : "[" + locationName + "]/" + pathInLocation;
}

} // namespace fennik
