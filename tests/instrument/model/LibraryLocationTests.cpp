/*
 * Checks how sample paths are stored relative to named library locations and how stored paths are
 * turned back into files. The fixture registers the locations and points each at a folder of its
 * own below a temporary root, so that a test can create files and see which one a path leads to. A
 * path is tried where it points, and a file that has moved is looked for by its name, with the
 * usual folder of a location as a further place to look. The registered locations are shared by
 * the whole process and outlive a test.
 */
#include "instrument/model/LibraryLocation.h"

#include <gtest/gtest.h>

namespace fennik
{

/** Three locations whose folders lie beside each other in a temporary folder. */
class LibraryLocationTest : public testing::Test
{
protected:
    void SetUp() override
    {
        // Registering comes first because it supplies the list that the loop walks. The loop is
        // needed for each test, since registering again keeps folders that an earlier test has
        // set.
        registerLibraryLocations ("Corvane", "Fennik");
        for (const auto& location : getLibraryLocations())
            setLocationFolder (location.name, root.getChildFile (location.name));
    }

    void TearDown() override { root.deleteRecursively(); }

    // Missing parent folders are created along with the file.
    juce::File createFile (const juce::String& path)
    {
        const juce::File file = root.getChildFile (path);
        file.create();
        return file;
    }

    const juce::File root = juce::File::createTempFile ("library");
};

TEST_F (LibraryLocationTest, AStoredPathLeadsBackToItsFile)
{
    const juce::File kick = createFile ("private samples/Drums/Kick.wav");
    EXPECT_EQ (makeLibraryPath (kick.getFullPathName()), "[private samples]/Drums/Kick.wav");
    EXPECT_EQ (resolveLibraryPath ("[private samples]/Drums/Kick.wav"), kick);

    // A path that lies in no location is stored as it is.
    for (const char* other : { "/elsewhere/a.wav", "[unknown]/a.wav", "a.wav" })
        EXPECT_EQ (makeLibraryPath (other), other);
}

TEST_F (LibraryLocationTest, TheInnermostFolderNamesAFile)
{
    // Both locations now contain the file, and the deeper folder gives the shorter path.
    setLocationFolder ("public samples", root.getChildFile ("private samples/Extra"));
    const juce::File file = createFile ("private samples/Extra/a.wav");
    EXPECT_EQ (makeLibraryPath (file.getFullPathName()), "[public samples]/a.wav");
    // There is no folder "moved", so the file is searched for by name. The search can reach it
    // through both locations, and it must still count as one match, because two matches would give
    // no result.
    EXPECT_EQ (resolveLibraryPath ("[private samples]/moved/a.wav"), file) << "one file, though two locations hold it";
}

TEST_F (LibraryLocationTest, AMovedFileIsFoundByItsExactNameOnly)
{
    // In a shell pattern [1] stands for the character 1, so a name used as a pattern would match
    // the neighbour "Kick 1.wav" instead.
    const juce::File kick = createFile ("private samples/New/Kick [1].wav");
    createFile ("private samples/New/Kick 1.wav");
    createFile ("private samples/A/Twice.wav");
    createFile ("public samples/B/Twice.wav");

    for (const char* path : { "[private samples]/Old/Kick [1].wav", "[unknown]/Kick [1].wav", "/gone/Kick [1].wav", "Kick [1].wav" })
        EXPECT_EQ (resolveLibraryPath (path), kick) << path;

    // A path may go on behind a bank with the name of a preset. The bank is what gets searched
    // for, and the preset is put back behind the place where it was found.
    const juce::File bank = createFile ("private samples/New/Bank.sf2");
    for (const char* path : { "[private samples]/New/Bank.sf2/Grand Piano", "/gone/Bank.sf2/Grand Piano" })
        EXPECT_EQ (resolveLibraryPath (path), bank.getChildFile ("Grand Piano")) << path;

    EXPECT_EQ (resolveLibraryPath ("Kick*.wav"), juce::File());
    // Two different files have this name, so neither is chosen. What comes back depends on the
    // path: nothing for a bare name, a full path unchanged, and for a location the place in its
    // folder where the file would be.
    EXPECT_EQ (resolveLibraryPath ("Twice.wav"), juce::File());
    EXPECT_EQ (resolveLibraryPath ("/gone/Twice.wav"), juce::File ("/gone/Twice.wav"));
    EXPECT_EQ (resolveLibraryPath ("[private samples]/Twice.wav"), root.getChildFile ("private samples/Twice.wav"));
}

TEST_F (LibraryLocationTest, AFileIsFoundHoweverTheAccentsInItsPathAreWritten)
{
    // The same letter is written either as one code point or as a base letter with a combining
    // accent: \xc3\xa9 is é, and so is e followed by \xcc\x81. Both directions are covered, in
    // folder names and in file names.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        { "Cafe\xcc\x81/a.wav", "Caf\xc3\xa9/a.wav", "" },
        { "\xc3\xa0/b.wav", "a\xcc\x80/b.wav", "" },
        { "u\xcc\x88.wav", "\xc3\xbc.wav", "" },
        { "u\xcc\x88.sf2", "\xc3\xbc.sf2", "/Piano" },
    };

    for (const auto& [onDisk, stored, preset] : cases)
        for (const juce::String place : { "elsewhere/", "private samples/" })
        {
            const juce::String path = createFile (place + juce::String::fromUTF8 (onDisk)).getFullPathName() + preset;
            const juce::File wanted = root.getChildFile (place + juce::String::fromUTF8 (stored));
            // The result has to carry the spelling found on disk, not the stored one, or the file
            // could not be opened.
            EXPECT_EQ (resolveLibraryPath (wanted.getFullPathName() + preset).getFullPathName(), path);
        }
}

TEST_F (LibraryLocationTest, WhatIsNotInTheChosenFolderIsInTheUsualOne)
{
    const juce::File usual = getLibraryLocation ("private samples").usualFolder, both = createFile ("private samples/Both.wav");
    const juce::File moved = usual.getChildFile ("New/Moved.wav"), bass = usual.getChildFile ("Bass.wav");

    for (const juce::File& file : { moved, bass, usual.getChildFile ("Both.wav") })
        file.create();

    // Both.wav exists in either folder and the chosen one wins. Bass.wav is only in the usual
    // folder, and Moved.wav is found there by name although its stored folder is Old, not New.
    for (const auto& [stored, file] : { std::pair ("[private samples]/Both.wav", both), { "[private samples]/Bass.wav", bass },
                                        { "[private samples]/Old/Moved.wav", moved }, { "/home/old/Corvane/Fennik/Samples/Bass.wav", bass } })
        EXPECT_EQ (resolveLibraryPath (stored), file) << stored;

    // TearDown() deletes only the temporary root, so the files made in the usual folder have to go
    // here.
    usual.deleteRecursively();
}

TEST_F (LibraryLocationTest, AFullPathIntoAnotherHomesLibraryLeadsIntoThisOne)
{
    // With two files called Kick.wav the name alone cannot decide. What follows "private samples"
    // in the foreign path does, and the path without that folder name stays unchanged.
    const juce::File kick = createFile ("private samples/Kick.wav"), other = createFile ("private samples/Drums/Kick.wav");
    EXPECT_EQ (resolveLibraryPath ("/home/old/private samples/Kick.wav"), kick);
    EXPECT_EQ (resolveLibraryPath ("/home/old/private samples/Drums/Kick.wav"), other);
    EXPECT_EQ (resolveLibraryPath ("/home/old/Kick.wav"), juce::File ("/home/old/Kick.wav"));
}

TEST_F (LibraryLocationTest, FoldersAreNamedAndNotLookedFor)
{
    // A search by name would come upon this file when asked for "private samples".
    createFile ("public samples/private samples"); // a file that is called like the folder
    const juce::File samples = root.getChildFile ("private samples");

    // Drums is never created: a folder is worked out from the path without having to exist. An
    // unknown location and an empty path give an empty file.
    for (auto [path, folder] : { std::pair<const char*, juce::File> { "[private samples]", samples }, { "private samples", samples },
                                 { "[private samples]/Drums", samples.getChildFile ("Drums") }, { "/usr/share", juce::File ("/usr/share") },
                                 { "[nowhere]", {} }, { "", {} } })
        EXPECT_EQ (getLocationFolder (path), folder) << path;
}

TEST_F (LibraryLocationTest, LocationsKeepWhatTheUserChose)
{
    // An unknown name is ignored and adds no location, as the count and the empty folder below
    // confirm.
    setLocationFolder ("unknown", root);
    // Registering a second time must not put the usual folders back in place of those from
    // SetUp().
    registerLibraryLocations ("Corvane", "Fennik");

    EXPECT_EQ (getLibraryLocations().size(), 6u);
    EXPECT_EQ (getLibraryLocation ("private samples").folder, root.getChildFile ("private samples"));
    EXPECT_EQ (getLibraryLocation ("unknown").folder, juce::File());
    EXPECT_EQ (getLocationExtension ("public instruments"), "fennikinstrument");
    EXPECT_EQ (getLocationWildcard ("[public sounds]/Pads/Soft.fenniksound"), "*.fenniksound;*.quelmsound;*.auriksound");
    EXPECT_EQ (getLocationWildcard ("unknown"), "");

    for (const char* sample : { "Kick.wav", "Kick.aiff", "Kit.exs", "Kit.xml", "Orchestra.sf2", "Bell.auriksample" })
        EXPECT_TRUE (juce::WildcardFileFilter (getLocationWildcard ("private samples"), {}, {}).isFileSuitable (root.getChildFile (sample))) << sample;
}

} // namespace fennik
