#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** Lets one instance at a time, of all in this process and in others, change the files of a folder. */
class FolderLock
{
public:
    FolderLock (const juce::File& folder, int patienceInMilliseconds);
    ~FolderLock();

    /** Somebody else has kept it all the time. A disk that knows no locks keeps nobody waiting. */
    bool isTakenByOthers() const { return isTaken; }

private:
    const int file;
    bool isTaken = false;

    JUCE_DECLARE_NON_COPYABLE (FolderLock)
};

} // namespace corvane
