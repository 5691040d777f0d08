#pragma once

#include <juce_core/juce_core.h>

#include <filesystem>
#include <map>
#include <mutex>
#include <set>

namespace fennik
{

/** Finds files in the library's folders by their names, also by names that another machine wrote in its own encoding. The folders are
    read once, and anew when one of them has changed: a project may miss many samples beside a library of many thousands. Any thread
    but the audio thread may ask.
*/
class LibraryIndex
{
public:
    /** The folders may lie in one another. */
    std::set<juce::File> find (const juce::String& fileName, const std::vector<juce::File>& folders);

private:
    using Time = std::filesystem::file_time_type;

    struct Folder
    {
        juce::File folder;
        Time lastChange;
    };

    struct Entry
    {
        size_t nameHash, folder;
        bool operator< (const Entry& other) const noexcept { return nameHash < other.nameHash; }
    };

    void findExactly (const juce::String& fileName, std::set<juce::File>& found) const;
    bool isCurrent (const std::vector<juce::File>& folders) const;
    void read (const std::vector<juce::File>& folders);
    void readFolder (const juce::File&);
    static Time getLastChange (const juce::File&);

    std::mutex lock;
    std::vector<juce::File> roots;
    std::vector<Folder> allFolders;
    std::vector<Entry> files; ///< in the order of their names' hashes
    std::multimap<juce::String, juce::File> foreignFiles; ///< by what their names may say
    Time readingTime;
    Time::duration readingDuration {};
};

} // namespace fennik
