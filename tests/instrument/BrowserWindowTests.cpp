// The way from a thousand instruments to the one that plays, by mouse and keyboard through the built plug-in.

#include "tests/host/Editor.h"
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace host;

namespace
{

// Drives the browser as a user would, with clicks at fixed positions, typed text and keys, on
// instruments that the tests write into this folder first. Results are read from outside the
// window: the plug-in's program name, its chunk, the files, and the keys passed on to the host.
// Tests that need a known list empty the folder before they save and open their plug-in only
// afterwards. The positions belong to the layout of the window and have to move with it.
const std::filesystem::path folder = std::filesystem::path (getenv ("HOME")) / "Corvane/Fennik/Instruments";

// Makes an instrument file from the state of a new plug-in: it sets the name, then writes the
// category into the text of the chunk. The chunk must hold an empty category, or replace() throws.
// Several tags go in as one text with commas. The name is a copy because call() gets a pointer to
// its characters.
void save (std::string name, const std::string& category)
{
    Plugin plugin ("Fennik");
    plugin.call (vst2::effSetProgramName, 0, 0, name.data());

    const auto chunk = plugin.chunk();
    std::string text (chunk.begin(), chunk.end());
    const std::string empty = "category=\"\"";
    text.replace (text.find (empty), empty.size(), "category=\"" + category + "\"");

    std::filesystem::create_directories (folder);
    std::ofstream (folder / (name + ".fennikinstrument"), std::ios::binary) << text;
}

} // namespace

TEST (Browser, AnInstrumentIsFoundByATagAndTwoLettersAndLoaded)
{
    std::filesystem::remove_all (folder); // A run that failed leaves instruments that were not to be.
    save ("Wide Pad", "Pad");
    save ("Wide Bass", "Bass");
    save ("Deep Bass", "Bass");

    Plugin plugin ("Fennik");
    {
        // The inner block closes the window while the plug-in is still alive.
        Editor editor (plugin);
        editor.click (244, 24);
        editor.idle (500);
        editor.click (150, 125); // Bass
        editor.click (580, 103);
        // Of the three instruments only "Wide Bass" has both the tag and these letters; "Wide Pad"
        // lacks the tag and "Deep Bass" the letters.
        editor.type ("wi");
        editor.doubleClick (540, 125);

        // The new program may arrive after the click has returned, so the window is kept running
        // for up to 50 times 20 ms and the loop ends as soon as the name is right.
        for (int i = 0; i < 50 && plugin.programName() != "Wide Bass"; ++i)
            editor.idle (20);

        EXPECT_EQ (plugin.programName(), "Wide Bass");

        // The list goes on with the keys that it uses. The others are the host's.
        editor.takeKeysOfHost();
        editor.click (580, 103);
        editor.key ("ctrl+a");
        // With the search empty again, the tag alone leaves both basses, "Deep Bass" in the first
        // row. Down and Up cancel out, so Return loads that one.
        editor.key ("BackSpace");
        editor.tap (540, 125);

        for (auto* key : { "Down", "space", "Up", "ctrl+s", "Return" })
            editor.key (key);

        // A minus marks the release of a key. Down, Up and Return are missing because the list
        // used them.
        const std::vector<std::string> keysOfHost { "space", "-space", "s", "-s" };
        EXPECT_EQ (editor.takeKeysOfHost(), keysOfHost);

        for (int i = 0; i < 50 && plugin.programName() != "Deep Bass"; ++i)
            editor.idle (20);

        EXPECT_EQ (plugin.programName(), "Deep Bass");

        // From the search to the sound without the mouse
        editor.click (580, 103);
        editor.type ("wi");

        // The first Return goes from the search to what it found, the second loads it.
        editor.key ("Return");
        editor.key ("Return");

        for (int i = 0; i < 50 && plugin.programName() != "Wide Bass"; ++i)
            editor.idle (20);

        EXPECT_EQ (plugin.programName(), "Wide Bass");

        // The user closes the window and removes the plug-in without leaving the text: the host lives on.
        editor.click (800, 116);
        editor.type ("x");
    }
}

TEST (Browser, TheTableFindsByTagsAndChangesThoseOfAFile)
{
    std::filesystem::remove_all (folder);
    save ("Bright Bell", "Bell, Glass, Bright");
    save ("Dull Bell", "Bell, Glass");

    // Reads the file afresh on each call, since the test is about what was written to disk, not
    // what the window shows.
    const auto getFile = []
    {
        std::ifstream file (folder / "Bright Bell.fennikinstrument");
        return std::string (std::istreambuf_iterator<char> (file), {});
    };

    Plugin plugin ("Fennik");
    Editor editor (plugin);
    editor.click (244, 24);
    editor.click (156, 70); // Table
    editor.idle (500);

    editor.click (300, 224);
    editor.type ("gla");
    editor.key ("Return"); // to the first that is found

    editor.key ("Tab"); // to the columns' titles
    editor.key ("Return"); // from Z to A; the chosen one stays

    editor.key ("Tab"); // to its tags
    // Moves on from "Bell" to "Glass", so Delete turns "Bell, Glass, Bright" into "Bell, Bright".
    editor.key ("Right");
    editor.key ("Delete");

    editor.key ("Tab");
    editor.type ("Soft, Slow");
    editor.key ("Return");
    // The file was picked before the sorting was reversed. Finding the change in "Bright Bell"
    // also shows that the selection followed the instrument and not the row.
    EXPECT_NE (getFile().find ("category=\"Bell, Bright\""), std::string::npos) << getFile().substr (0, 300);
    EXPECT_NE (getFile().find ("character=\"Soft, Slow\""), std::string::npos) << getFile().substr (0, 300);
}

TEST (Browser, TypedTagsAreForTheInstrumentsThatWereSelected)
{
    std::filesystem::remove_all (folder);

    for (auto* name : { "First", "Second", "Third" })
        save (name, "Pad");

    // Returns what stands between the quotes after character=, so character="Soft" gives Soft and
    // an instrument without such tags an empty text.
    const auto getTags = [] (const std::string& name)
    {
        std::ifstream file (folder / (name + ".fennikinstrument"));
        const std::string text (std::istreambuf_iterator<char> (file), {}), key = "character=\"";
        const auto start = text.find (key) + key.size();
        return text.substr (start, text.find ('"', start) - start);
    };

    Plugin plugin ("Fennik");
    {
        Editor editor (plugin);
        editor.click (244, 24);
        editor.click (156, 70); // Table
        editor.idle (500);

        const auto type = [&] (const char* text)
        {
            editor.click (600, 636);
            editor.type (text);
        };

        // Heights of the three rows, 22 pixels apart, in the order of the names.
        constexpr int first = 274, second = 296, third = 318;
        editor.click (100, first);
        type ("Soft");
        editor.tap (100, second); // in a host that hears of everything late
        editor.idle (200);
        // The tags were typed for the first row and the second was selected right after. They must
        // land in the file that was selected while typing.
        EXPECT_EQ (getTags ("First"), "Soft");

        type ("Wrong");
        editor.key ("Escape");
        type ("Slow");
        editor.click (600, 636, Editor::right); // its own menu
        editor.idle (300);
        // Opening the menu must not count as leaving the field: nothing is saved yet, and after
        // Escape has closed the menu, "er" continues "Slow". "Wrong" was taken back before.
        EXPECT_EQ (getTags ("Second"), "");
        editor.key ("Escape");
        editor.type ("er");
        editor.key ("ctrl+s");
        EXPECT_EQ (getTags ("Second"), "Slower");

        editor.click (100, third);
        // Never confirmed by a key or a click elsewhere; closing the window at the end of this
        // block has to save it.
        type ("Wide");
    }
    EXPECT_EQ (getTags ("First"), "Soft");
    EXPECT_EQ (getTags ("Second"), "Slower");
    EXPECT_EQ (getTags ("Third"), "Wide") << "the window was closed";
}

TEST (Browser, EscapeTakesBackWhatWasTypedAsAComment)
{
    Plugin plugin ("Fennik");
    Editor editor (plugin);
    editor.click (244, 24);

    const auto hasInChunk = [&] (const std::string& text)
    {
        const auto chunk = plugin.chunk();
        return std::search (chunk.begin(), chunk.end(), text.begin(), text.end()) != chunk.end();
    };

    editor.click (988, 235);
    editor.type ("kept");
    editor.key ("ctrl+s");
    editor.type (" not");
    editor.key ("Escape");

    editor.takeKeysOfHost();
    editor.key ("space");
    // Both the press and the release of the space bar reach the host, so the text field has given
    // up the keyboard after Escape.
    EXPECT_EQ (editor.takeKeysOfHost(), (std::vector<std::string> { "space", "-space" }));
    // The closing quote is part of the search, so "kept not" would not pass.
    EXPECT_TRUE (hasInChunk ("comment=\"kept\""));
}
