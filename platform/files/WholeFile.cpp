#include "WholeFile.h"

namespace corvane
{

bool writeWholeFile (const juce::File& file, const void* data, size_t size)
{
    const juce::TemporaryFile temporary (file, juce::TemporaryFile::useHiddenFile);

    {
        juce::FileOutputStream stream (temporary.getFile());
        stream.write (data, size);
    }

    // A full disk shows in the size, not always in a stream's status.
    return temporary.getFile().getSize() == (juce::int64) size && temporary.overwriteTargetFileWithTemporary();
}

} // namespace corvane
