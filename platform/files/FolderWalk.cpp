/*
 * Walks breadth first with two queues: one for real folders, and one for links to folders, which
 * wait until the first is empty. Real paths tell whether a folder has been seen before.
 */
#include "FolderWalk.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <set>

namespace corvane
{

/** Empty for what isn't there. */
static std::filesystem::path getRealPath (const juce::File& folder)
{
    std::error_code failure;
    return std::filesystem::canonical (folder.getFullPathName().toStdString(), failure);
}

static bool holds (const std::filesystem::path& folder, const std::filesystem::path& path)
{
    // Compares whole path elements, so /a/b holds /a/b/c and itself, but not /a/bc.
    return std::mismatch (folder.begin(), folder.end(), path.begin(), path.end()).first == folder.end();
}

void visitFolder (const juce::File& topFolder, int mostBehindLinks, const std::function<bool (const juce::DirectoryEntry&)>& visit)
{
    const auto top = getRealPath (topFolder);
    std::deque<juce::File> folders { topFolder }, links;
    std::set<std::filesystem::path> known;
    auto isBehindLinks = false;

    while (! folders.empty() || ! links.empty())
    {
        // Stays true once the first link is taken, so that real folders found behind it count as
        // well.
        isBehindLinks = isBehindLinks || folders.empty();
        auto& next = folders.empty() ? links : folders;
        const auto folder = next.front();
        next.pop_front();

        const auto path = getRealPath (folder);

        // The last condition drops links to folders above the top, which would bring in all its
        // neighbours.
        if (path.empty() || ! known.insert (path).second || (isBehindLinks && holds (path, top)))
            continue;

        constexpr int all = juce::File::findFilesAndDirectories | juce::File::ignoreHiddenFiles;

        for (const auto& entry : juce::RangedDirectoryIterator (folder, false, "*", all))
        {
            // With a limit of 3, three entries behind links are visited and the fourth ends the
            // whole walk.
            if ((isBehindLinks && --mostBehindLinks < 0) || ! visit (entry))
                return;

            if (entry.isDirectory())
                (entry.getFile().isSymbolicLink() ? links : folders).push_back (entry.getFile());
        }
    }
}

} // namespace corvane
