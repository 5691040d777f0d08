/*
 * Judges a path by the type of what it leads to, links followed, and by its length.
 */
#include "PlainFile.h"

#include <climits>
#include <filesystem>

namespace corvane
{

bool isPlainFile (const juce::File& file)
{
    std::error_code failure;
    return std::filesystem::is_regular_file (file.getFullPathName().toStdString(), failure);
}

bool isPossiblePath (const juce::String& path)
{
    // PATH_MAX includes the terminating null, hence less than.
    return path.getNumBytesAsUTF8() < PATH_MAX;
}

} // namespace corvane
