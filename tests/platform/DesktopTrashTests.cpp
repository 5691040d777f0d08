/*
 * Moves a file to a trash on another file system, first with a limit on file sizes that makes the
 * copy fail halfway, then without it. The failed attempt must leave the original whole and the
 * trash empty.
 */
#include "platform/desktop/DesktopTrash.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>

using namespace corvane;

TEST (DesktopTrash, AFileStaysWhereItIsWhenTheTrashIsOnAnotherDiskThatIsFull)
{
    const auto file = juce::File::createTempFile (".preset"), otherDisk = juce::File ("/dev/shm").getNonexistentChildFile ("trash-test", {});
    const auto content = juce::String::repeatedString ("x", 1000);
    ASSERT_TRUE (file.replaceWithText (content));
    ASSERT_TRUE (otherDisk.createDirectory());
    setenv ("XDG_DATA_HOME", otherDisk.getFullPathName().toRawUTF8(), 1);
    // The search is recursive, so a note left behind without its file would be counted too.
    const auto filesInTrash = [&] { return otherDisk.findChildFiles (juce::File::findFiles, true).size(); };

    // The note of where it was fits, the file doesn't
    signal (SIGXFSZ, SIG_IGN);
    // 500 bytes are fewer than the 1000 of the content. Just the soft limit is lowered, so it can
    // be raised again. With SIGXFSZ ignored, a write beyond it fails instead of ending the
    // process.
    const rlimit none { RLIM_INFINITY, RLIM_INFINITY }, little { 500, RLIM_INFINITY };
    setrlimit (RLIMIT_FSIZE, &little);
    EXPECT_FALSE (moveToTrash (file));
    setrlimit (RLIMIT_FSIZE, &none);

    EXPECT_TRUE (file.loadFileAsString() == content);
    EXPECT_EQ (filesInTrash(), 0);

    EXPECT_TRUE (moveToTrash (file));
    EXPECT_FALSE (file.exists());
    EXPECT_TRUE (otherDisk.getChildFile ("Trash/files").getChildFile (file.getFileName()).loadFileAsString() == content);

    otherDisk.deleteRecursively();
}
