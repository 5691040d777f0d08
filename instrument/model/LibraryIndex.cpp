/*
 * Answers where in a set of folders a file of a given name lies, from a table in memory instead of
 * a walk over the disk for each question. A call to find first makes sure that the table fits the
 * folders and rebuilds it if not, then looks up the exact name; other readings of the name count
 * only when that gives nothing. The table may lag behind the disk, so a hit must still exist to be
 * returned. One lock is held throughout.
 */
#include "instrument/model/LibraryIndex.h"

#include "platform/files/FolderWalk.h"
#include "platform/text/Readings.h"

#include <algorithm>
#include <unordered_map>

namespace fennik
{

std::set<juce::File> LibraryIndex::find (const juce::String& fileName, const std::vector<juce::File>& folders)
{
    const std::lock_guard<std::mutex> guard (lock);

    // What took long isn't done again for every sample that a project misses.
    constexpr std::chrono::milliseconds longTime (100);
    // The time counts from the start of the reading: a table that took 2 s to read is used until 6
    // s after that start without a look at the folders. Other roots end this at once.
    const bool isRecent = roots == folders && readingDuration > longTime && Time::clock::now() - readingTime < 3 * readingDuration;

    if (! isRecent && ! isCurrent (folders))
        read (folders);

    std::set<juce::File> found;
    findExactly (fileName, found);

    if (found.empty())
        for (const juce::String& reading : corvane::getReadings (fileName))
        {
            findExactly (reading, found);

            for (auto [entry, end] = foreignFiles.equal_range (reading); entry != end; ++entry)
                if (entry->second.existsAsFile())
                    found.insert (entry->second);
        }

    return found;
}

void LibraryIndex::findExactly (const juce::String& fileName, std::set<juce::File>& found) const
{
    // Different names can share a hash, hence the comparison of names. An entry holds no name
    // itself, just its hash and the folder's position in allFolders.
    for (auto [entry, end] = std::equal_range (files.begin(), files.end(), Entry { fileName.hash(), 0 }); entry != end; ++entry)
        if (const juce::File file = allFolders[entry->folder].folder.getChildFile (fileName); file.getFileName() == fileName && file.existsAsFile())
            found.insert (file);
}

bool LibraryIndex::isCurrent (const std::vector<juce::File>& folders) const
{
    // Within the same tick of the system's clock, a folder's time doesn't tell of a second change. But a time in the future, from a
    // clock that was wrong, does.
    constexpr std::chrono::milliseconds tick (20);

    // A folder changed within 20 ms of the reading's start counts as out of date, so the table is
    // read again until a reading starts later than that.
    return roots == folders && std::all_of (allFolders.begin(), allFolders.end(), [&] (const Folder& f) {
               return (f.lastChange < readingTime - tick || f.lastChange > readingTime + tick) && getLastChange (f.folder) == f.lastChange;
           });
}

void LibraryIndex::read (const std::vector<juce::File>& folders)
{
    roots = folders;
    readingTime = Time::clock::now();
    allFolders.clear();
    files.clear();
    foreignFiles.clear();

    for (const juce::File& folder : folders)
        readFolder (folder);

    std::sort (files.begin(), files.end());
    readingDuration = Time::clock::now() - readingTime;
}

void LibraryIndex::readFolder (const juce::File& root)
{
    constexpr int mostBehindLinks = 100000;
    std::unordered_map<juce::String, size_t> places;
    // The position is taken before push_back, so it is the one that the folder gets. A folder has
    // to be added before its files come up, as a file whose parent isn't in places is left out of
    // the list.
    const auto add = [&] (const juce::File& folder) {
        places[folder.getFullPathName()] = allFolders.size();
        allFolders.push_back ({ folder, getLastChange (folder) });
    };

    add (root);

    corvane::visitFolder (root, mostBehindLinks, [&] (const juce::DirectoryEntry& entry) {
        const juce::File file = entry.getFile();
        const juce::String name = file.getFileName();

        if (entry.isDirectory())
            add (file);
        else if (const auto folder = places.find (file.getParentDirectory().getFullPathName()); folder != places.end())
            files.push_back ({ name.hash(), folder->second });

        if (! entry.isDirectory() && ! corvane::isPlain (name))
            for (const juce::String& reading : corvane::getReadings (name))
                foreignFiles.emplace (reading, file);

        return true;
    });
}

/** The same for all that don't exist */
LibraryIndex::Time LibraryIndex::getLastChange (const juce::File& folder)
{
    // With an error_code, last_write_time returns file_time_type::min() instead of throwing, so a
    // missing folder counts as unchanged until it appears.
    std::error_code failure;
    return std::filesystem::last_write_time (folder.getFullPathName().toStdString(), failure);
}

} // namespace fennik
