#include "FileFinder.h"

#include "platform/text/Readings.h"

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

    const auto folder = find (file.getParentDirectory());

    if (! folder.isDirectory())
        return {};

    for (const auto& reading : getReadings (file.getFileName()))
    {
        if (const auto plain = folder.getChildFile (reading); plain.exists())
            return plain;

        const auto& names = getNames (folder);

        if (const auto name = names.find (reading); name != names.end())
            return folder.getChildFile (name->second);
    }

    return {};
}

const FileFinder::Names& FileFinder::getNames (const juce::File& folder)
{
    const auto [entry, isNew] = folders.try_emplace (folder);
    auto& names = entry->second;

    if (isNew)
        for (const auto& found : juce::RangedDirectoryIterator (folder, false, "*", juce::File::findFilesAndDirectories))
            if (const auto name = found.getFile().getFileName(); ! isPlain (name))
                for (const auto& reading : getReadings (name))
                    names.emplace (reading, name);

    return names;
}

} // namespace corvane
