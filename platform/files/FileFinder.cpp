/*
 * Finds a file by going up its path to a folder that exists and then respelling one name at a time
 * on the way back. For this, find and findFolder call each other. Both maps keep their results,
 * missing folders included, for the life of the finder.
 */
#include "FileFinder.h"

#include "platform/text/Readings.h"

#include <filesystem>

namespace corvane
{

/** Such a name is written in the same way everywhere. */
static bool isAscii (const juce::String& text)
{
    for (const auto c : text)
        if (c >= 0x80)
            return false;

    return true;
}

juce::File FileFinder::find (const juce::File& file)
{
    if (file.exists())
        return file;

    if (isAscii (file.getFullPathName()))
        return {};

    const auto parent = file.getParentDirectory(), folder = findFolder (parent);
    const auto name = file.getFileName();

    // Below a respelled folder even an ASCII name is worth a look: for /ö/a.wav, it may be only /ö
    // that is spelled differently.
    if (folder == juce::File() || (folder == parent && isAscii (name)))
        return {};

    for (const auto& reading : getReadings (name))
    {
        if (const auto plain = folder.getChildFile (reading); plain.exists())
            return plain;

        const auto& names = getNames (folder);

        if (const auto same = names.find (reading); same != names.end())
            return folder.getChildFile (same->second);
    }

    return {};
}

/** A set may miss thousands of samples in the same folder. */
const juce::File& FileFinder::findFolder (const juce::File& wanted)
{
    const auto [entry, isNew] = foundFolders.try_emplace (wanted);

    // Meanwhile find may add the folders above to the same map; a std::map keeps entry valid
    // through that.
    if (isNew)
        if (const auto found = find (wanted); found.isDirectory())
            entry->second = found;

    return entry->second;
}

const FileFinder::Names& FileFinder::getNames (const juce::File& folder)
{
    const auto [entry, isNew] = folders.try_emplace (folder);
    auto& names = entry->second;

    // JUCE would ask the disk what each of them is, which takes far longer.
    std::error_code failure;
    using Entries = std::filesystem::directory_iterator;

    // On a failure the iterator becomes the end, so a folder that can't be read gives no names and
    // isn't tried again.
    if (isNew)
        for (Entries found (folder.getFullPathName().toStdString(), failure); found != Entries(); found.increment (failure))
            if (const juce::String name (found->path().filename().string()); ! isPlain (name))
                for (const auto& reading : getReadings (name))
                    names.emplace (reading, name);

    return names;
}

} // namespace corvane
