#pragma once

#include <juce_core/juce_core.h>

#include <filesystem>
#include <vector>

namespace corvane
{

enum class Content
{
    mustLast,       ///< is on the disk when the call returns, which takes some milliseconds
    canBeMadeAgain  ///< if a power cut within half a minute takes it
};

/** Writes beside the file and renames, so that whatever fails, the disk's space and its power included, keeps the file that was there.
    That file's permissions stay, and so does a link: the file that it points to is written, unless nothing can be written there.
*/
bool writeWholeFile (const juce::File&, const void* data, size_t size, Content = Content::mustLast);

/** The same for many files, which wait for the disk together: one after the other would take seconds. */
class WholeFiles
{
public:
    WholeFiles() = default;
    ~WholeFiles();

    WholeFiles (const WholeFiles&) = delete;
    WholeFiles& operator= (const WholeFiles&) = delete;

    /** Writes the new content, which isn't the file's before finish(). False when that fails. */
    bool add (const juce::File&, const void* data, size_t size);

    /** Returns the files that are still as they were. */
    juce::Array<juce::File> finish (Content = Content::mustLast);

private:
    struct Change
    {
        juce::File file;
        std::filesystem::path target, fresh;
        bool isSafe = false;
    };

    void bringAllToDisk();

    std::vector<Change> changes;
};

} // namespace corvane
