/*
 * Holds an exclusive flock on a file in the folder, trying again every 5 ms while another has it;
 * closing the file lets go.
 */
#include "FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace corvane
{

FolderLock::FolderLock (const juce::File& folder, int patienceInMilliseconds)
    : file (open (folder.getChildFile (".lock").getFullPathName().toRawUTF8(), O_RDWR | O_CREAT | O_CLOEXEC, 0600))
{
    const auto start = juce::Time::getMillisecondCounter();

    // A failure other than EWOULDBLOCK, such as EBADF after a failed open, ends the wait at once.
    while (flock (file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK && ! isTaken)
    {
        juce::Thread::sleep (5);
        isTaken = juce::Time::getMillisecondCounter() - start > (juce::uint32) patienceInMilliseconds;
    }
}

FolderLock::~FolderLock()
{
    if (file >= 0)
        close (file);
}

} // namespace corvane
