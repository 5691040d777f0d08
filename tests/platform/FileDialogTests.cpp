/*
 * Runs FileDialog against a shell script called zenity that lies first in the PATH. The script
 * writes down its arguments and process id, then does what the test has installed, so install()
 * must come before a dialog is made. Answers arrive through the message loop, which the tests run
 * themselves.
 */
#include "platform/desktop/FileDialog.h"

#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

using corvane::FileDialog;

namespace
{

/** Stands in for the desktop's program: notes its arguments and its id, and does what the test says. */
struct FileDialogTest : testing::Test
{
    FileDialogTest()
    {
        folder.createDirectory();
        // The folder goes in front, so its zenity is found before an installed one; the rest of
        // the PATH stays for the shell's own commands.
        setenv ("PATH", (folder.getFullPathName() + ":" + juce::String (getenv ("PATH"))).toRawUTF8(), 1);
    }

    ~FileDialogTest() override { folder.deleteRecursively(); }

    void install (const char* action)
    {
        const auto program = folder.getChildFile ("zenity");
        program.replaceWithText ("#!/bin/sh\nprintf '%s\\n' \"$@\" > \"${0%/*}/arguments\"\necho $$ > \"${0%/*}/id\"\n" + juce::String::fromUTF8 (action) + "\n", false, false, "\n");
        program.setExecutePermission (true);
    }

    juce::String read (const char* name) const { return folder.getChildFile (name).loadFileAsString(); }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    // This only picks an unused name; the constructor makes the folder.
    const juce::File folder = juce::File::createTempFile ("dialog");
};

} // namespace

TEST_F (FileDialogTest, BeginsWhereItShouldAndLeavesTheHostInItsFolder)
{
    const auto hostFolder = juce::File::getCurrentWorkingDirectory();
    install ("echo '/tmp/My  sounds/Zo\xc3\xab '");

    std::unique_ptr<FileDialog> dialog;
    juce::File answer;
    // The callback deletes the dialog that is calling it and then still uses the file and its
    // captures, so FileDialog must keep both alive until the call returns.
    dialog = std::make_unique<FileDialog> (FileDialog::Question { FileDialog::Kind::open, "Load", folder, "*.a;*.b" }, [&] (const juce::File& file) {
        dialog = nullptr;
        answer = file;
    });

    EXPECT_EQ (juce::File::getCurrentWorkingDirectory(), hostFolder);
    EXPECT_TRUE (runMessageLoopUntil (5000, [&] { return dialog == nullptr; }));
    EXPECT_EQ (answer.getFullPathName(), juce::String::fromUTF8 ("/tmp/My  sounds/Zo\xc3\xab "));
    // The slash at the end makes the dialog open inside the folder instead of selecting it in its
    // parent.
    EXPECT_TRUE (read ("arguments").contains ("\n--filename=" + folder.getFullPathName() + "/\n--file-filter=*.a *.b\n")) << read ("arguments");
}

TEST_F (FileDialogTest, NothingIsChosenWhenTheUserCancelsOrThePluginGoes)
{
    const auto fail = [] (const juce::File& file) { ADD_FAILURE() << file.getFullPathName(); };
    const FileDialog::Question question { FileDialog::Kind::save, "Save", folder.getChildFile ("new") };
    install ("exit 1");
    {
        const FileDialog dialog (question, fail);
        runMessageLoop (500);
    }

    // The id of the first run has to go, or the wait below would end before the new program has
    // started.
    folder.getChildFile ("id").deleteFile();
    // With exec the sleep takes over the shell's process, so the noted id is that of the program
    // that has to end.
    install ("exec sleep 60");
    {
        const FileDialog dialog (question, fail);
        ASSERT_TRUE (runMessageLoopUntil (5000, [&] { return read ("id").isNotEmpty(); }));
    }

    // Signal 0 only asks whether the process exists. An ended child that nobody has waited for
    // still does, so the dialog's destructor must both end and reap it.
    EXPECT_NE (kill (read ("id").getIntValue(), 0), 0) << "its window would stay";
}
