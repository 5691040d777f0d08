/*
 * Tests on real files that writeWholeFile and WholeFiles put a whole new text in place or keep the
 * old one. fsync and rename are defined here, so calls to them are noted in steps, and
 * answerToSync decides how fsync ends. The fixture gives each test a fresh folder, resets both
 * variables and deletes the folder afterwards. The tests then compare what can be read back, and
 * count the entries to find temporary files left behind.
 */
#include "platform/files/WholeFile.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

using namespace corvane;
namespace fs = std::filesystem;

// These stand before the system's own, so that a test sees what reaches the disk, and in which order.
static thread_local std::vector<std::string> steps;
// The errno that fsync fails with, or 0 for success. Being thread_local, like steps, it needs no
// lock when several threads write at once.
static thread_local int answerToSync = 0;

extern "C" int fsync (int file)
{
    struct stat info {};
    fstat (file, &info);
    // The size at the moment of the sync shows whether the text had left the program's buffers by
    // then.
    steps.push_back (S_ISDIR (info.st_mode) ? "sync folder" : "sync " + std::to_string (info.st_size) + " bytes");
    errno = answerToSync;
    return answerToSync == 0 ? 0 : -1;
}

extern "C" int rename (const char* from, const char* to) noexcept
{
    steps.push_back ("rename");
    // Goes straight to the kernel, since calling rename here would only call this function again.
    return (int) syscall (SYS_rename, from, to);
}

namespace
{

class WholeFile : public testing::Test
{
protected:
    WholeFile()
    {
        fs::create_directories (folder / "settings");
        steps.clear();
        answerToSync = 0;
    }

    ~WholeFile() override { fs::remove_all (folder); }

    bool write (const char* name, const std::string& text, Content content = Content::mustLast) const
    {
        return writeWholeFile (juce::File ((folder / name).string()), text.data(), text.size(), content);
    }

    std::string read (const char* name) const
    {
        std::ifstream file (folder / name);
        return { std::istreambuf_iterator<char> (file), {} };
    }

    // Counts files, links and folders at every depth, the settings folder included.
    int count() const { return (int) std::distance (fs::recursive_directory_iterator (folder), {}); }

    const fs::path folder = fs::temp_directory_path() / ("whole-file-" + std::to_string (getpid()));
};

using Steps = std::vector<std::string>;

} // namespace

TEST_F (WholeFile, ReachesTheDiskBeforeItsName)
{
    EXPECT_TRUE (write ("new", "sound"));
    // Renamed before its sync, a file could have its name but not its text after a power cut. The
    // folder's sync makes the new name last.
    EXPECT_EQ (steps, (Steps { "sync 5 bytes", "rename", "sync folder" }));

    steps.clear();
    EXPECT_TRUE (write ("factory", "sound", Content::canBeMadeAgain));
    EXPECT_EQ (steps, (Steps { "rename" }));

    answerToSync = EINVAL; // from a file system that can't wait for its disk
    EXPECT_TRUE (write ("new", "other"));
    EXPECT_EQ (read ("new"), "other");

    // Unlike EINVAL, a real disk error must fail the write before the rename, so "other" stays and
    // no temporary file is counted.
    answerToSync = EIO;
    EXPECT_FALSE (write ("new", "third"));
    EXPECT_EQ (read ("new"), "other");
    EXPECT_EQ (count(), 3) << "with the folder of settings";
}

TEST_F (WholeFile, LinksAndPermissionsStay)
{
    ASSERT_TRUE (write ("settings/kept", "old"));
    chmod ((folder / "settings/kept").c_str(), 0640);
    fs::create_symlink ("settings/kept", folder / "link");
    fs::create_symlink (folder / "link", folder / "link to link");
    fs::create_symlink ("settings/not yet there", folder / "dangling");

    for (auto* name : { "link", "link to link", "dangling" })
    {
        EXPECT_TRUE (write (name, name));
        EXPECT_TRUE (fs::is_symlink (folder / name)) << name;
        EXPECT_EQ (read (name), name);
    }

    // Both links end at this file, so the later of the two texts stands here, while the mode
    // outlives both writes.
    EXPECT_EQ (read ("settings/kept"), "link to link");
    EXPECT_EQ (fs::status (folder / "settings/kept").permissions(), fs::perms (0640));
    EXPECT_EQ (read ("settings/not yet there"), "dangling");
}

TEST_F (WholeFile, ALinkGivesWayWhereNothingCanBeWritten)
{
    fs::create_symlink ("no such folder/file", folder / "lost");
    // This link points to itself, so its name can be read only once a file has replaced it.
    fs::create_symlink ("loop", folder / "loop");

    for (auto* name : { "lost", "loop" })
    {
        EXPECT_TRUE (write (name, name));
        EXPECT_EQ (read (name), name);
    }
}

TEST_F (WholeFile, ManyMayWriteAtOnce)
{
    std::vector<std::thread> writers;

    for (char letter = 'a'; letter < 'e'; ++letter)
        writers.emplace_back ([this, letter]
        {
            for (int i = 0; i < 50; ++i)
                EXPECT_TRUE (write ("shared", std::string (10000, letter)));
        });

    for (auto& writer : writers)
        writer.join();

    const auto text = read ("shared");
    // Text mixed from two writers would hold more than one letter.
    EXPECT_EQ (text, std::string (10000, text.at (0)));
    EXPECT_EQ (count(), 2) << "nothing is left of the others";
}

TEST_F (WholeFile, ManyChangeTogether)
{
    const auto add = [this] (WholeFiles& files, const char* text)
    {
        for (int i = 0; i < 40; ++i)
            EXPECT_TRUE (files.add (juce::File ((folder / std::to_string (i)).string()), text, 3));
    };

    {
        WholeFiles files;
        add (files, "old");
        EXPECT_TRUE (files.finish().isEmpty());

        add (files, "new");
        EXPECT_EQ (read ("0"), "old");
    }

    EXPECT_EQ (count(), 41) << "what wasn't finished leaves nothing behind";

    WholeFiles files;
    add (files, "new");
    // A folder now bars the way of file 7 between add and finish. Only that file may be reported,
    // and those after it, up to 39, must still change.
    fs::remove (folder / "7");
    fs::create_directory (folder / "7");

    EXPECT_EQ (files.finish(), juce::Array<juce::File> (juce::File ((folder / "7").string())));
    EXPECT_EQ (read ("0"), "new");
    EXPECT_EQ (read ("39"), "new");
    EXPECT_EQ (count(), 41);
}
