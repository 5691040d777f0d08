/*
 * Checks how presets are installed from a zip archive, saved, named and loaded again, with real
 * files below a temporary configuration folder. install() hands an archive to a PresetFiles, and
 * names() loads what is there and returns the names in order, factory presets before the user's.
 * presets() makes a new object for each call, so a test sees what is on disk and not what an
 * object remembers. Two tests keep one object instead, because its memory is what they are about.
 */
#include "effects/framework/PresetFiles.h"

#include "effects/framework/ProgramIDs.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>
#include <sys/stat.h>
#include <thread>

using namespace corvane;

namespace
{

// Each preset takes its path in the archive as its name, so names() tells which entries have
// arrived. The spaces after the element make a file larger by size bytes without changing what it
// says.
juce::MemoryBlock makeArchive (const juce::StringArray& paths, int size = 0)
{
    juce::ZipFile::Builder builder;

    for (const auto& path : paths)
    {
        const auto text = "<PROGRAM name=\"" + path + "\"><PARAM id=\"drive\" value=\"1\"/></PROGRAM>" + juce::String::repeatedString (" ", size);
        // true makes the stream keep a copy: text is gone after this turn of the loop, but the
        // builder reads it only in writeToStream().
        builder.addEntry (new juce::MemoryInputStream (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), 9, path, {});
    }

    juce::MemoryOutputStream stream;
    builder.writeToStream (stream, nullptr);
    return stream.getMemoryBlock();
}

/** An empty configuration folder of its own for each test. */
class PresetFilesTest : public testing::Test
{
protected:
    PresetFilesTest()
    {
        config.createDirectory();
        // Has to be set before the first PresetFiles is made, so that presets go below the
        // temporary folder.
        setenv ("XDG_CONFIG_HOME", config.getFullPathName().toRawUTF8(), 1);
    }

    ~PresetFilesTest() override { config.deleteRecursively(); }

    void install (const juce::MemoryBlock& archive) const { presets().installFactoryPresets (archive.getData(), archive.getSize()); }
    static PresetFiles presets() { return PresetFiles ("Test"); }

    juce::StringArray names() const
    {
        juce::StringArray result;

        for (const auto& preset : presets().load())
            result.add (preset[ids::name].toString());

        return result;
    }

    const juce::File config = juce::File::createTempFile ({});
};

} // namespace

TEST_F (PresetFilesTest, AChangedArchiveReplacesTheFactorySetAndLeavesTheUsersOwn)
{
    install (makeArchive ({ "Any Name/01 Simple/a.preset", "Any Name/b.preset" }));
    EXPECT_EQ (names(), juce::StringArray ({ "Any Name/01 Simple/a.preset", "Any Name/b.preset" }));
    EXPECT_FALSE ((bool) presets().load()[0][ids::userProgram]);

    const juce::ValueTree own (ids::PROGRAM, { { ids::name, "mine" } });
    ASSERT_TRUE (PresetFiles::write (own, presets().getFileForNewPreset ("mine")).wasOk());

    // The archive's outermost folder isn't kept on disk: Other/c.preset lies in the factory folder
    // as c.preset, where it is deleted below.
    install (makeArchive ({ "Other/c.preset" }));
    EXPECT_EQ (names(), juce::StringArray ({ "Other/c.preset", "mine" }));
    EXPECT_TRUE ((bool) presets().load()[1][ids::userProgram]);

    // The same archive again touches nothing.
    presets().getFactoryFolder().getChildFile ("c.preset").deleteFile();
    install (makeArchive ({ "Other/c.preset" }));
    EXPECT_EQ (names(), juce::StringArray ({ "mine" }));
}

TEST_F (PresetFilesTest, WhatAPowerCutHasEmptiedIsInstalledAgain)
{
    const auto archive = makeArchive ({ "T/a.preset", "T/b.preset" });
    install (archive);
    // An empty file has to be written again, unlike a deleted one, which stays deleted while the
    // archive is the same.
    ASSERT_TRUE (presets().getFactoryFolder().getChildFile ("b.preset").replaceWithText ({}));

    install (archive);
    EXPECT_EQ (names(), juce::StringArray ({ "T/a.preset", "T/b.preset" }));
}

TEST_F (PresetFilesTest, EntriesCannotLeaveTheirFolder)
{
    // Without its outermost folder, the first path climbs out of the factory folder and the second
    // begins with a slash. The last entry is no preset. None of them may keep the good one from
    // being installed.
    install (makeArchive ({ "T/../../../escaped.preset", "T//escaped.preset", "T/good.preset", "T/program.sh" }));

    EXPECT_EQ (config.findChildFiles (juce::File::findFiles, true, "escaped*").size(), 0);
    EXPECT_EQ (config.findChildFiles (juce::File::findFiles, true, "*.sh").size(), 0);
    EXPECT_EQ (names(), juce::StringArray ({ "T/good.preset" }));
}

TEST_F (PresetFilesTest, WhatIsNoFileOrLeadsAstrayHoldsNobodyUp)
{
    install (makeArchive ({ "T/good.preset" }));
    const auto folder = presets().getUserFolder();

    // Reading the first two would never end; the third leads far away.
    ASSERT_EQ (mkfifo (folder.getChildFile ("pipe.preset").getFullPathName().toRawUTF8(), 0600), 0);
    ASSERT_TRUE (juce::File ("/dev/zero").createSymbolicLink (folder.getChildFile ("zero.preset"), false));
    ASSERT_TRUE (juce::File ("/proc").createSymbolicLink (folder.getChildFile ("system"), false));

    EXPECT_TRUE (names().contains ("T/good.preset"));

    const auto hash = presets().getFactoryFolder().getChildFile (".hash").getFullPathName().toStdString();
    // Each call returns 0 or -1, so the sum is 0 only if both worked. An installation that finds a
    // pipe in place of its record must go ahead and not wait for it.
    ASSERT_EQ (unlink (hash.c_str()) + mkfifo (hash.c_str(), 0600), 0);
    install (makeArchive ({ "T/better.preset" }));
    EXPECT_TRUE (names().contains ("T/better.preset"));
}

TEST_F (PresetFilesTest, WhatLiesBehindLinksHidesNothingOfTheUsers)
{
    const auto linked = config.getChildFile ("linked"), folder = presets().getUserFolder();

    for (int i = 0; i < 200; ++i)
        ASSERT_TRUE (linked.getChildFile (juce::String (i)).createDirectory());

    const auto save = [&] (const juce::String& name)
    {
        const auto file = folder.getChildFile (name + "/" + name + ".preset");
        EXPECT_TRUE (file.getParentDirectory().createDirectory());
        EXPECT_TRUE (PresetFiles::write (juce::ValueTree (ids::PROGRAM, { { ids::name, name } }), file).wasOk());
    };

    // Whatever order the disk has, one of the two comes after most of the links: more than is searched, if each were.
    save ("a");

    // Following each link would mean 300 * 200 = 60000 folders.
    for (int i = 0; i < 300; ++i)
        ASSERT_TRUE (linked.createSymbolicLink (folder.getChildFile ("link" + juce::String (i)), false));

    save ("z");
    EXPECT_EQ (names(), juce::StringArray ({ "a", "z" }));
}

TEST_F (PresetFilesTest, AnInterruptedInstallationKeepsTheOldSetAndIsTriedAgain)
{
    install (makeArchive ({ "T/old.preset" }));
    const auto archive = makeArchive ({ "T/a.preset", "T/new.preset" }, 100000);

    // A disk that is full looks the same to a writer.
    signal (SIGXFSZ, SIG_IGN);
    // Beyond the soft limit of 50000 bytes a write fails, and both presets have more than 100000.
    // The signal is ignored because it would end the process. The hard limit stays infinite, so
    // that the soft one can be raised again.
    const rlimit none { RLIM_INFINITY, RLIM_INFINITY }, little { 50000, RLIM_INFINITY };
    setrlimit (RLIMIT_FSIZE, &little);
    install (archive);
    // The limit holds for the whole process, so it is lifted before anything else is written.
    setrlimit (RLIMIT_FSIZE, &none);
    EXPECT_EQ (names(), juce::StringArray ({ "T/old.preset" }));

    // The archive is the same, so the failed attempt mustn't have been recorded as done.
    install (archive);
    EXPECT_EQ (names(), juce::StringArray ({ "T/a.preset", "T/new.preset" }));
}

TEST_F (PresetFilesTest, FactoryPresetsAreThereWhenNothingCanBeWritten)
{
    config.getChildFile ("Corvane").create(); // a file where the folder would be
    const auto archive = makeArchive ({ "T/01 Simple/a.preset", "T/b.preset" });

    // One object for both calls: what can't be written has to come from its memory.
    PresetFiles files ("Test");
    files.installFactoryPresets (archive.getData(), archive.getSize());
    const auto loaded = files.load();

    ASSERT_EQ (loaded.size(), 2u);
    EXPECT_EQ (loaded[0][ids::name].toString(), "T/01 Simple/a.preset");
    // The path is where the file would be if it could be written.
    EXPECT_EQ (loaded[0][ids::path].toString(), files.getFactoryFolder().getChildFile ("01 Simple/a.preset").getFullPathName());
    EXPECT_FALSE ((bool) loaded[0][ids::userProgram]);
}

TEST_F (PresetFilesTest, AFailedSaveKeepsThePresetThatWasThere)
{
    const auto file = presets().getFileForNewPreset ("Lead");
    ASSERT_TRUE (PresetFiles::write (juce::ValueTree (ids::PROGRAM, { { ids::name, "old" } }), file).wasOk());

    signal (SIGXFSZ, SIG_IGN);
    const rlimit none { RLIM_INFINITY, RLIM_INFINITY }, little { 100, RLIM_INFINITY };
    setrlimit (RLIMIT_FSIZE, &little);
    const auto result = PresetFiles::write (juce::ValueTree (ids::PROGRAM, { { ids::name, juce::String::repeatedString ("x", 1000) } }), file);
    setrlimit (RLIMIT_FSIZE, &none);

    EXPECT_TRUE (result.failed());
    EXPECT_EQ (names(), juce::StringArray ({ "old" }));
    // Only the preset itself may be left; a half-written file beside it would make two.
    EXPECT_EQ (file.getParentDirectory().getNumberOfChildFiles (juce::File::findFilesAndDirectories), 1);
}

TEST_F (PresetFilesTest, InstancesInstallTogetherWithoutDisturbingEachOther)
{
    const auto archive = makeArchive ({ "T/a.preset", "T/b.preset", "T/c.preset" });
    std::vector<std::thread> threads;

    // Each thread counts right after its own installation, while others may still be at work, so
    // the set has to be complete at that moment too.
    for (int i = 0; i < 8; ++i)
        threads.emplace_back ([&] { install (archive); EXPECT_EQ (names().size(), 3); });

    for (auto& thread : threads)
        thread.join();
}

TEST_F (PresetFilesTest, PresetsSavedAtTheSameMomentAllStay)
{
    std::vector<std::thread> threads;

    for (int i = 0; i < 8; ++i)
        threads.emplace_back ([]
        {
            // All 8 * 10 = 80 presets have the same name. If two threads settled on the same free
            // file, one preset would replace the other and fewer would be counted.
            for (int saved = 0; saved < 10; ++saved)
                EXPECT_TRUE (presets().writeNew (juce::ValueTree (ids::PROGRAM, { { ids::name, "Lead" } })).wasOk());
        });

    for (auto& thread : threads)
        thread.join();

    EXPECT_EQ (names().size(), 80);
}

TEST_F (PresetFilesTest, ACopiedFileIsAPresetOfItsOwn)
{
    ASSERT_TRUE (presets().writeNew (juce::ValueTree (ids::PROGRAM, { { ids::name, "Lead" }, { ids::programID, "abc" } })).wasOk());
    const auto folder = presets().getUserFolder();
    ASSERT_TRUE (folder.getChildFile ("Lead.preset").copyFileTo (folder.getChildFile ("A copy.preset")));

    const auto loaded = presets().load();
    ASSERT_EQ (loaded.size(), 2u);
    // "A copy" sorts before "Lead", so the original is at index 1.
    EXPECT_EQ (loaded[1][ids::programID].toString(), "abc") << "projects know the original by it";
    EXPECT_NE (loaded[0][ids::programID].toString(), "abc");
    // The copy's new identity isn't made up afresh each time: two loads by separate objects must
    // agree on it.
    EXPECT_EQ (loaded[0][ids::programID], presets().load()[0][ids::programID]);
}

TEST_F (PresetFilesTest, OnlyWhatHasChangedIsReadAgain)
{
    auto files = presets();
    const auto folder = files.getUserFolder();
    const auto getPath = [&] (const char* name) { return folder.getChildFile (name).withFileExtension ("preset"); };
    const auto save = [&] (const char* name, const char* sound)
    {
        ASSERT_TRUE (PresetFiles::write (juce::ValueTree (ids::PROGRAM, { { ids::name, sound }, { ids::programID, name } }), getPath (name)).wasOk());
    };

    save ("a", "old");
    save ("b", "old");
    getPath ("c").replaceWithText ("<PROGRAM");
    const auto before = files.load();
    // ValueTrees are equal only if they share the same data, not if they merely look alike, so
    // this shows that the presets weren't read again.
    EXPECT_EQ (files.load(), before);

    save ("b", "new"); // in the same second, and as long
    // A file that couldn't be parsed has to be tried again once it changes; only with c are there
    // three presets.
    getPath ("c").replaceWithText ("<PROGRAM/>");
    const auto after = files.load();
    ASSERT_EQ (after.size(), 3u);
    EXPECT_EQ (after[0], before[0]);
    EXPECT_EQ (after[1][ids::name].toString(), "new");

    // Whose identity a copy has depends on what else is there.
    getPath ("b").copyFileTo (getPath ("d"));
    // In the order a, b, c, d the copy is at index 3. Once b is gone, it moves up to 2 and takes
    // over the identity.
    EXPECT_NE (files.load()[3][ids::programID].toString(), "b");
    getPath ("b").deleteFile();
    EXPECT_EQ (files.load()[2][ids::programID].toString(), "b");
}

TEST_F (PresetFilesTest, NamesBecomeFilesInTheUsersFolder)
{
    const std::pair<const char*, const char*> cases[] = {
        { "Lead/Pad", "LeadPad.preset" }, { "PA Default ", "PA Default.preset" }, { "D&B", "D&B.preset" },
        { "Caf\xc3\xa9", "Caf\xc3\xa9.preset" }, { "../../x", "x.preset" }, { "~root", "root.preset" }, { "/", "Preset.preset" },
    };

    for (const auto& [name, file] : cases)
    {
        // This only chooses a file and makes none, so each case finds its name free.
        const auto result = presets().getFileForNewPreset (juce::CharPointer_UTF8 (name));
        EXPECT_EQ (result.getFileName(), juce::String (juce::CharPointer_UTF8 (file)));
        EXPECT_EQ (result.getParentDirectory(), presets().getUserFolder());
    }

    // With the file in place, the same name has to lead to another one, and the numbers begin at
    // 2.
    presets().getFileForNewPreset ("Lead/Pad").create();
    EXPECT_EQ (presets().getFileForNewPreset ("Lead/Pad").getFileName(), "LeadPad(2).preset");
}
