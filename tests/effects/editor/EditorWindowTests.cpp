/*
 * Opens the plug-in's real editor in a host's window, works it with mouse and keys, and checks
 * what the host is told, what the parameters then say and what is on the screen. Most tests make a
 * Plugin, then an Editor on it, act at fixed places, let the editor idle so that its work gets
 * done, and only then read results. Locals are destroyed in reverse, so the window closes before
 * its effect unless a test arranges otherwise. Folders and environment variables are set before
 * the plug-in is loaded.
 */
#include "tests/host/Editor.h"
#include "tests/host/Plugin.h"
#include "tests/host/ScopedFolder.h"

#include <gtest/gtest.h>

#include <X11/Xlib.h>
#include <malloc.h>
#include <sys/wait.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <future>
#include <thread>

using namespace host;

namespace
{

// Where things are in Zindle's window
struct Place
{
    int x, y;
};

// Pixels in a window of 1120 x 206, its size at scale 1. When the layout moves, these have to move
// with it, or the clicks land elsewhere.
constexpr Place driveKnob { 57, 120 }, driveValue { 57, 167 }, wrapButton { 1071, 155 }, programName { 560, 18 }, nextProgram { 719, 18 },
    menuButton { 16, 18 }, undoButton { 313, 18 }, redoButton { 353, 18 }, enableButton { 767, 18 }, aButton { 807, 18 }, bButton { 847, 18 };

void click (Editor& editor, Place place) { editor.click (place.x, place.y); }

/** Stands in for the desktop's way to open files and folders. */
class ScopedOpener
{
public:
    ScopedOpener()
    {
        const auto program = programs.path / "xdg-open";
        // The script writes its arguments into a file instead of opening anything. The temporary
        // stream closes at the end of this statement, so the script is complete before it can be
        // run.
        std::ofstream (program) << "#!/bin/sh\nprintf '%s' \"$*\" >'" << opened.string() << "'\n";
        std::filesystem::permissions (program, std::filesystem::perms::owner_all);
    }

    // Gives an empty string as long as nothing has been opened.
    std::string getOpened() const
    {
        std::string path;
        std::getline (std::ifstream (opened), path);
        return path;
    }

private:
    // Has to stay before the next member, whose path is made from it.
    const ScopedFolder programs { "PATH", "programs-" };
    const std::filesystem::path opened = programs.path / "opened";
};

/** Another window of the desktop, which takes the keyboard as if it had been clicked. */
class ForeignWindow
{
public:
    ForeignWindow()
    {
        const auto window = XCreateSimpleWindow (display, DefaultRootWindow (display), 1500, 900, 200, 200, 0, 0, 0);
        // Selected before mapping, or the MapNotify awaited below could be missed.
        XSelectInput (display, window, StructureNotifyMask);
        XMapWindow (display, window);

        XEvent event;
        XWindowEvent (display, window, StructureNotifyMask, &event);

        // X refuses the focus to a window that is not viewable yet, so this waits until it is
        // mapped.
        while (event.type != MapNotify)
            XWindowEvent (display, window, StructureNotifyMask, &event);

        XSetInputFocus (display, window, RevertToParent, CurrentTime);
        // Returns once the server has dealt with the focus request, so the keyboard has moved when
        // the constructor ends.
        XSync (display, False);
    }

    // Closing the connection destroys the window too, and the focus goes back to its parent.
    ~ForeignWindow() { XCloseDisplay (display); }

private:
    ::Display* const display = XOpenDisplay (nullptr);
};

} // namespace

TEST (EditorWindow, EveryMovementReachesTheHostAsOneGesture)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    const auto drive = plugin.parameterIndex ("Drive"), clipMode = plugin.parameterIndex ("Clip Mode");

    // The movements build on one another, so their order matters. Starting at 3 dB, 50 pixels up
    // add 10; the double click returns to 3; the wheel leaves 4.46, and with Ctrl 10 pixels add
    // 0.2 dB instead of 2. After 12.5 is typed, 20 pixels right and 5 up count as 25, which is 5
    // dB, and 400 more stop at the end of the range.
    struct Movement
    {
        const char* name;
        std::function<void()> perform;
        int parameter;
        std::string result;
    };

    // 250 pixels are the whole range of 50 dB; Drive starts at 3 dB
    const Movement movements[] {
        { "dragging the knob", [&] { editor.drag (driveKnob.x, driveKnob.y, driveKnob.x, driveKnob.y - 50); }, drive, "+13.00 dB" },
        { "double-clicking it", [&] { editor.doubleClick (driveKnob.x, driveKnob.y); }, drive, "+3.00 dB" },
        { "turning the wheel", [&] { editor.wheel (driveKnob.x, driveKnob.y, 1); }, drive, "+4.46 dB" },
        { "dragging slowly with Ctrl", [&] { editor.holdKey ("ctrl"); editor.drag (driveKnob.x, driveKnob.y, driveKnob.x + 10, driveKnob.y); editor.releaseKey ("ctrl"); }, drive, "+4.66 dB" },
        { "typing", [&] { editor.doubleClick (driveValue.x, driveValue.y); editor.type ("12.5"); editor.key ("Return"); }, drive, "+12.50 dB" },
        { "dragging the value", [&] { editor.drag (driveValue.x, driveValue.y, driveValue.x + 20, driveValue.y - 5); }, drive, "+17.50 dB" },
        { "dragging it too far", [&] { editor.drag (driveValue.x, driveValue.y, driveValue.x + 400, driveValue.y); }, drive, "+50.00 dB" },
        { "clicking a button", [&] { click (editor, wrapButton); }, clipMode, "2" },
    };

    for (auto& movement : movements)
    {
        SCOPED_TRACE (movement.name);
        plugin.clearHostCalls();
        movement.perform();
        editor.idle (100);

        const auto calls = plugin.hostCalls();
        // One beginning, one change at least and one end. The assertion also stops the test before
        // front() and back() would touch an empty list.
        ASSERT_GE (calls.size(), 3u);
        EXPECT_EQ (calls.front().opcode, vst2::audioMasterBeginEdit);
        EXPECT_EQ (calls.back().opcode, vst2::audioMasterEndEdit);

        for (size_t i = 0; i < calls.size(); ++i)
        {
            EXPECT_EQ (calls[i].index, movement.parameter);
            // Changes stand strictly between the first and the last call, so a gesture cannot be
            // split in two.
            EXPECT_EQ (calls[i].opcode == vst2::audioMasterAutomate, i > 0 && i < calls.size() - 1);
            EXPECT_TRUE (calls[i].value >= 0.0f && calls[i].value <= 1.0f);
        }

        EXPECT_EQ (plugin.parameterText (movement.parameter), movement.result);
    }
}

TEST (EditorWindow, WhatChangesNothingTellsTheHostNothing)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    // 0.123456 of 50 dB is 6.1728 dB; the field shows 6.17, which is the 0.1234 expected below.
    plugin.setParameter ("Drive", 0.123456f);
    editor.idle (100);
    plugin.clearHostCalls();

    click (editor, driveKnob);
    editor.doubleClick (driveValue.x, driveValue.y); // opens the text field with a rounded value in it
    editor.key ("Return");
    editor.doubleClick (driveValue.x, driveValue.y);
    // Typing replaces what the field held, and Escape has to drop it again.
    editor.type ("40");
    editor.key ("Escape");
    editor.doubleClick (driveValue.x, driveValue.y);
    // Empties the field; Return on an empty text must leave the value alone.
    editor.key ("BackSpace");
    editor.key ("Return");

    EXPECT_TRUE (plugin.hostCalls().empty());
    EXPECT_FLOAT_EQ (plugin.parameter ("Drive"), 0.1234f); // in steps of a hundredth of a decibel

    editor.doubleClick (driveValue.x, driveValue.y);
    // The open field still holds the old text. Return without an edit must not write that back
    // over the 0.5 that came from the host.
    plugin.setParameter ("Drive", 0.5f); // automation goes on meanwhile
    editor.idle (100);
    editor.key ("Return");
    EXPECT_TRUE (plugin.hostCalls().empty());
    EXPECT_FLOAT_EQ (plugin.parameter ("Drive"), 0.5f);
}

TEST (EditorWindow, FollowsTheHost)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    const auto before = editor.screenshot();
    // Far from the 3 dB it starts with: 0.5 is 25 dB, so the knob, the number and the curve all
    // have to move.
    plugin.setParameter ("Drive", 0.5f);
    plugin.setParameter ("Clip Mode", 0.0f);
    editor.idle (100);
    const auto after = editor.screenshot();

    // Around the knob, its value, the curve and the buttons
    for (auto [x, y, width, height] : { std::array { 25, 90, 64, 64 }, { 20, 158, 74, 20 }, { 536, 47, 290, 148 }, { 900, 130, 210, 55 } })
        EXPECT_GT (countDifferences (before.crop (x, y, width, height), after.crop (x, y, width, height)), 20) << x;
}

TEST (EditorWindow, UndoTakesBackOneGestureAtATime)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);

    editor.drag (driveKnob.x, driveKnob.y, driveKnob.x, driveKnob.y - 50);
    // The pause sets the drag apart from the click, as they are to become two steps of undo.
    editor.idle (700);
    click (editor, wrapButton);
    editor.idle (700);

    // Both parameters are looked at after each step, so that a step which takes back too much is
    // noticed as well.
    const auto expect = [&] (const char* drive, const char* clipMode)
    {
        EXPECT_EQ (plugin.parameterText ("Drive"), drive);
        EXPECT_EQ (plugin.parameterText ("Clip Mode"), clipMode);
    };

    expect ("+13.00 dB", "2");
    click (editor, undoButton);
    expect ("+13.00 dB", "1");
    click (editor, undoButton);
    expect ("+3.00 dB", "1");
    click (editor, redoButton);
    expect ("+13.00 dB", "1");
}

TEST (EditorWindow, LeavesTheKeyboardToTheHost)
{
    for (auto toolkit : { Editor::Toolkit::gtk, Editor::Toolkit::plain, Editor::Toolkit::qt })
    {
        SCOPED_TRACE ((int) toolkit);
        Plugin plugin ("Zindle");
        Editor editor (plugin);
        // The pointer starts outside the editor.
        editor.moveTo (-20, -20);
        editor.behaveLike (toolkit);

        const auto expectKeysInHost = [&] (const char* when)
        {
            EXPECT_TRUE (editor.hostHasKeyboard()) << when;
            // Empties the list, so that only the space bar that follows is compared; a leading
            // minus marks a key that was released.
            editor.takeKeysOfHost();
            editor.key ("space");
            EXPECT_EQ (editor.takeKeysOfHost(), (std::vector<std::string> { "space", "-space" })) << when;
        };

        for (auto place : { driveKnob, wrapButton, nextProgram, bButton, enableButton, Place { 680, 100 } })
        {
            click (editor, place);
            expectKeysInHost ("after a click");
        }

        editor.doubleClick (driveValue.x, driveValue.y);
        // The text field is the one thing here that may take the keyboard from the host, and it
        // has to give it back after Return.
        EXPECT_FALSE (editor.hostHasKeyboard());
        editor.type ("7");
        editor.takeKeysOfHost();
        // Shortcuts that mean nothing to a text field go on to the host even while it is open.
        editor.key ("ctrl+s");
        editor.key ("F5");
        EXPECT_EQ (editor.takeKeysOfHost(), (std::vector<std::string> { "s", "-s", "F5", "-F5" })) << "while typing";
        editor.key ("Return");
        EXPECT_EQ (plugin.parameterText ("Drive"), "+7.00 dB");
        expectKeysInHost ("after typing");

        const auto before = editor.screenshot();
        click (editor, menuButton);
        editor.idle (200);
        EXPECT_GT (countDifferences (editor.screenshot(), before, 2), 1000);
        editor.key ("Escape");
        editor.idle (200);
        EXPECT_LT (countDifferences (editor.screenshot(), before, 2), 1000) << "the menu gets its keys";
        expectKeysInHost ("after a menu");
    }
}

TEST (EditorWindow, MenusGoWithTheirWindowAndLeaveNoPicture)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    // The lower 170 of 206 pixels, without the bar at the top in which the program name and the
    // menu button stand.
    const auto getContent = [&] { return editor.screenshot().crop (0, 36, 1120, 170); };
    const auto before = getContent();

    click (editor, menuButton);
    editor.idle (300);
    EXPECT_GT (countDifferences (getContent(), before, 2), 1000);

    {
        // Lives for this block only: the menu has to close as soon as the keyboard goes to another
        // window, without any click or key.
        const ForeignWindow another;
        editor.idle (300);
        EXPECT_EQ (countDifferences (getContent(), before, 2), 0) << "another window has the keyboard";
    }

    editor.idle (300);
    click (editor, programName);
    editor.idle (300);
    EXPECT_GT (countDifferences (getContent(), before, 2), 1000);
    editor.moveTo (programName.x, programName.y + 60); // into the menu, a window of its own
    // Forgets earlier keys, so that the list checked below could only hold the Escape, which
    // belongs to the menu alone.
    editor.takeKeysOfHost();
    editor.key ("Escape");
    editor.idle (300);
    EXPECT_EQ (countDifferences (getContent(), before, 2), 0) << "closed by a key";
    EXPECT_TRUE (editor.takeKeysOfHost().empty());

    editor.moveTo (600, 900); // beside the window
    editor.key ("space");
    EXPECT_EQ (editor.takeKeysOfHost(), (std::vector<std::string> { "space", "-space" })) << "the keyboard is the host's again";
}

TEST (EditorWindow, TakesTypedLettersRightInAHostThatRunsInNoLanguage)
{
    // Set before the plug-in is loaded, so that it starts up in the C locale. The German layout
    // has keys for both letters typed below.
    setenv ("LC_ALL", "C", 1);
    ASSERT_EQ (std::system ("setxkbmap de"), 0);

    Plugin plugin ("Zindle");
    Editor editor (plugin);
    click (editor, programName);

    for (auto* key : { "Up", "Up", "Return" }) // Save as...
        editor.key (key);

    editor.idle (300);
    // The same two letters, one byte each in Latin-1 here and two bytes each in UTF-8 in the name
    // expected below.
    editor.type ("S\xfc\xdf");
    editor.key ("Return");
    editor.idle (300);
    EXPECT_EQ (plugin.programName(), "S\xc3\xbc\xc3\x9f");

    // The layout belongs to the whole display and the variable to the whole process, so both are
    // put back for the tests that follow.
    std::system ("setxkbmap us");
    unsetenv ("LC_ALL");
}

TEST (EditorWindow, StepsThroughSavesAndDeletesPrograms)
{
    const ScopedFolder userData ("XDG_DATA_HOME", "user-data-");
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    const auto numPrograms = plugin.numPrograms();

    // The commands stand at the menu's end; keys pass over those that are off
    const auto choose = [&] (int positionFromEnd)
    {
        click (editor, programName);

        for (int i = 0; i < positionFromEnd; ++i)
            editor.key ("Up");

        editor.key ("Return");
        editor.idle (300);
    };

    plugin.setProgram ("4-Bit Classic");
    // One step back, so that the click on the arrow has to arrive at the program known by name.
    plugin.setProgram (plugin.program() - 1);
    click (editor, nextProgram);
    EXPECT_EQ (plugin.programName(), "4-Bit Classic");
    EXPECT_EQ (plugin.parameterText ("Resolution"), "4 bit");

    editor.drag (driveKnob.x, driveKnob.y, driveKnob.x, driveKnob.y - 50);
    choose (2); // Save as...
    editor.type ("My Sound");
    editor.key ("Return");
    editor.idle (300);
    EXPECT_EQ (plugin.programName(), "My Sound");
    // 50 pixels add 10 dB to the 0 dB of this program, and the new program has to keep them.
    EXPECT_EQ (plugin.parameterText ("Drive"), "+10.00 dB");
    EXPECT_EQ (plugin.numPrograms(), numPrograms + 1);

    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("20");
    editor.key ("Return");
    choose (4); // Save
    // The new program is the last, so the next one is the first again.
    click (editor, nextProgram);
    EXPECT_EQ (plugin.programName(), "Factory Default");
    // Programs count from 0, so the old number of them is the index of the one added. Leaving it
    // and coming back shows that 20 dB were saved, not the earlier 10.
    plugin.setProgram (numPrograms);
    EXPECT_EQ (plugin.parameterText ("Drive"), "+20.00 dB");

    choose (2); // Delete
    EXPECT_EQ (plugin.numPrograms(), numPrograms);
    // Deleting moves the preset into the desktop's trash, which keeps the file and a note on its
    // origin in two folders.
    EXPECT_TRUE (std::filesystem::exists (userData.path / "Trash/files/My Sound.preset"));
    EXPECT_TRUE (std::filesystem::exists (userData.path / "Trash/info/My Sound.preset.trashinfo"));
}

TEST (EditorWindow, ShowsAFolderWhateverItsName)
{
    // Spaces, both kinds of quotes and a command substitution: a shell given this path unquoted
    // would split it or run the touch. It has to reach the opener as it is.
    const ScopedFolder settings ("XDG_CONFIG_HOME", "a \"b\" $(touch c) 'd' ");
    const ScopedOpener opener;

    Plugin plugin ("Zindle");
    Editor editor (plugin);
    click (editor, programName);
    editor.key ("Up");
    editor.key ("Return");
    editor.idle (800);

    EXPECT_EQ (opener.getOpened(), settings.path / "Corvane/Plugin Presets/Zindle/user");
    // With WNOHANG, waitpid gives -1 only if there is no child at all; 0 would be one still
    // running, and a process id one that nobody had waited for.
    EXPECT_EQ (waitpid (-1, nullptr, WNOHANG), -1) << "a child process is left";
}

TEST (EditorWindow, OpensTheManualThatLiesBesideThePlugin)
{
    const ScopedFolder installed ("VST_PATH", "installed-");
    const ScopedOpener opener;
    const auto manual = installed.path / "Zindle Manual.pdf";

    // A copy in a folder of its own, so that the manual can lie right beside the file that is
    // loaded.
    std::filesystem::copy (pluginFolder() + "/Zindle.so", installed.path);
    std::ofstream (manual) << "%PDF";

    Plugin plugin (installed.path / "Zindle.so");
    Editor editor (plugin);
    click (editor, menuButton);
    editor.key ("Up"); // from the last entry, "About...", to "Help..."
    editor.key ("Up");
    editor.key ("Return");
    editor.idle (800);

    EXPECT_EQ (opener.getOpened(), manual);
}

TEST (EditorWindow, IsAsLightOrDarkAsItsMenuSays)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);

    for (auto isLight : { true, false })
    {
        click (editor, menuButton);

        // "Right" enters the submenu; there "Home" goes to the light entry at the top and "Down"
        // to the dark one below.
        for (auto* key : { "Down", "Right", isLight ? "Home" : "Down", "Return" })
            editor.key (key);

        editor.idle (200);
        // The lowest byte of one pixel of the background is enough to tell light from dark.
        const auto ground = editor.screenshot().at (400, 190) & 0xff;
        EXPECT_EQ (ground > 0x80, isLight) << ground;
    }
}

TEST (EditorWindow, ComparesAndSwitchesOff)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);

    click (editor, bButton);
    // Made while B is chosen, so A has to stay at the 3 dB of the start and B to keep its 13.
    editor.drag (driveKnob.x, driveKnob.y, driveKnob.x, driveKnob.y - 50);
    click (editor, aButton);
    EXPECT_EQ (plugin.parameterText ("Drive"), "+3.00 dB");
    click (editor, bButton);
    EXPECT_EQ (plugin.parameterText ("Drive"), "+13.00 dB");

    click (editor, enableButton);
    EXPECT_EQ (plugin.parameter ("Enable"), 0.0f);
}

TEST (EditorWindow, HasItsSizeAtOnceAtAnyScale)
{
    for (auto scale : { 1.0f, 1.5f, 2.0f })
    {
        Plugin plugin ("Zindle");
        Editor editor (plugin, scale);
        // Read without idling first: a host may ask for the size as soon as the window is open.
        EXPECT_EQ (editor.width(), (int) (1120 * scale));
        EXPECT_EQ (editor.height(), (int) (206 * scale));
    }
}

TEST (EditorWindow, MayBeOpenWhenTheEffectIsRemoved)
{
    for (int i = 0; i < 10; ++i)
    {
        auto plugin = std::make_unique<Plugin> ("Zindle");
        Editor editor (*plugin);
        // The effect goes first here, while its window is still open. The Editor is told
        // beforehand, as its destructor runs after the plug-in is gone.
        editor.forget();
        plugin = nullptr;
    }
}

TEST (EditorWindow, TakesItsFontsWithIt)
{
    const ScopedFolder settings ("XDG_CONFIG_HOME", "settings-");
    const auto presets = settings.path / "Corvane/Plugin Presets/Zindle/user";
    // A letter missing from the embedded fonts makes the editor look for another font on the
    // system, which must be let go with the window.
    const auto* name = "\xe6\xbc\xa2"; // Kan, which our own fonts lack
    std::filesystem::create_directories (presets);
    std::ofstream (presets / "a.preset") << "<PROGRAM name=\"" << name << "\"/>";

    const auto load = [=]
    {
        Plugin plugin ("Zindle");
        plugin.setProgram (name);
        const Editor editor (plugin);
    };

    // The first round pays for what is loaded once and kept; only what the next two add is
    // measured.
    load();
    const auto memory = mallinfo2().uordblks;
    load();
    load();
    EXPECT_LT (mallinfo2().uordblks, memory + 100000);
}

TEST (EditorWindow, LetsGoWhenTheButtonComesUpWhileItIsHiddenOrClosed)
{
    Plugin plugin ("Zindle"), another ("Drovan");
    auto editor = std::make_unique<Editor> (plugin);
    // Drags 50 pixels up, 10 dB, and leaves the button down.
    const auto pull = [&]
    {
        editor->moveTo (driveKnob.x, driveKnob.y);
        editor->press();
        editor->moveTo (driveKnob.x, driveKnob.y - 50);
    };

    pull();
    editor = nullptr;
    // The button comes up over the window of another plug-in, so the closed editor never hears of
    // it.
    Editor (another).release();
    editor = std::make_unique<Editor> (plugin);
    // From 13 dB down to 3 again; if this press were swallowed, 13 would remain.
    editor->drag (driveKnob.x, driveKnob.y, driveKnob.x, driveKnob.y + 50);
    EXPECT_EQ (plugin.parameterText ("Drive"), "+3.00 dB") << "the next click is lost";

    pull();
    editor->hide();
    editor->release();
    // The gesture has to end for the host although the editor is hidden when the button comes up.
    EXPECT_EQ (plugin.hostCalls().back().opcode, vst2::audioMasterEndEdit);
    editor->show();
    // The button is up by now, so this movement must not change the value.
    editor->moveTo (driveKnob.x, driveKnob.y + 50);
    EXPECT_EQ (plugin.parameterText ("Drive"), "+13.00 dB") << "follows the mouse";
}

TEST (EditorWindow, MayLoseTheHostsWindow)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    // There is nothing to compare: the test passes if the changes and the idling after the loss of
    // the window do no harm.
    editor.loseWindow();
    plugin.setParameter ("Drive", 0.5f);
    editor.idle (200);
}

TEST (EditorWindow, OpensAndClosesWhileAudioRunsAndBoxesAreOpen)
{
    Plugin plugin ("Zindle");
    plugin.start();

    std::atomic<bool> isDone { false };
    std::thread audio ([&]
    {
        Signal left (256, 0.1f), right (256, 0.1f);
        float* channels[] = { left.data(), right.data() };

        while (! isDone)
        {
            plugin.processBlock (channels, channels, 256);
            std::this_thread::sleep_for (std::chrono::milliseconds (1));
        }
    });

    const auto openAndClose = [&] (int round)
    {
        Editor editor (plugin);

        // These rounds leave a menu, a text box, another box or a text field open, and the Editor
        // goes at the end of the function with all that still on the screen.
        switch (round)
        {
            case 20: click (editor, programName); break;
            case 30: click (editor, programName); editor.key ("Up"); editor.key ("Up"); editor.key ("Return"); editor.type ("x"); break;
            case 40: click (editor, menuButton); editor.key ("Up"); editor.key ("Return"); editor.idle (100); break;
            case 50: editor.doubleClick (driveValue.x, driveValue.y); editor.type ("1"); break;
            default: break;
        }
    };

    size_t memoryAfterAll = 0;

    for (int i = 0; i < 100; ++i)
    {
        openAndClose (i);

        // Counted after round 50, the last that opens something special. 39 rounds follow, so
        // 40000 bytes allow about a kilobyte for each.
        if (i == 60) // everything has been open once
            memoryAfterAll = mallinfo2().uordblks;
    }

    EXPECT_LT (mallinfo2().uordblks, memoryAfterAll + 40000) << "more than a kilobyte is lost each time";

    // Has to come before join(), which would otherwise wait for ever for the loop above.
    isDone = true;
    audio.join();
}

TEST (EditorWindow, ProjectsAreSavedWhileItsThreadWaits)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    const auto expected = plugin.chunk();
    // This thread, which serves the editor, stands still in get(), so a chunk() that waited for it
    // would never return.
    EXPECT_EQ (std::async (std::launch::async, [&] { return plugin.chunk(); }).get(), expected);
}

TEST (EditorWindow, OtherInstancesAreRemovedWhileItsThreadWaits)
{
    auto other = std::make_unique<Plugin> ("Zindle");
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    auto removal = std::async (std::launch::async, [&] { other = nullptr; });
    EXPECT_EQ (removal.wait_for (std::chrono::seconds (10)), std::future_status::ready);

    // After a timeout, idling lets a removal that waits for this thread finish; without it the
    // destructor of the future would block for ever.
    while (removal.wait_for (std::chrono::seconds (0)) != std::future_status::ready)
        editor.idle(); // ends the test in any case
}
