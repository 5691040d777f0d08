/*
 * Types numbers into the windows of several plug-ins with clicks, keys, drags and the wheel, and
 * checks what becomes of them. A test makes a Plugin, opens an Editor on it, plays the input
 * through the editor and reads the result back from the plugin, as parameter text or as the calls
 * that the host got. The order of the input matters: a double click opens a number, typed text
 * replaces it, and Return, Tab, a press on another control, a save or the closing of the window
 * puts it into effect. Pauses keep separate clicks from counting as a double click.
 */
#include "tests/host/Editor.h"
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <functional>
#include <thread>

using namespace host;

namespace
{

// A point counted from the corner of its own window, so it stays good when a test moves the window
// with place().
struct Place
{
    int x, y;
};

// Where things are in Zindle's window
constexpr Place driveKnob { 57, 120 }, driveValue { 57, 167 }, programName { 560, 18 };

void click (Editor& editor, Place place) { editor.click (place.x, place.y); }

} // namespace

TEST (Typing, AGreyNumberStaysAsItIs)
{
    Plugin plugin ("Sorrith"); // a sine has no pulse width
    Editor editor (plugin);
    constexpr Place pulseWidth { 647, 184 };

    editor.drag (pulseWidth.x, pulseWidth.y, pulseWidth.x, pulseWidth.y - 40);
    editor.doubleClick (pulseWidth.x, pulseWidth.y);
    editor.type ("20");
    editor.key ("Return");
    // Nothing clears the calls beforehand, so opening the window, the drag and the typing must all
    // leave the host without a call.
    EXPECT_TRUE (plugin.hostCalls().empty());
}

TEST (Typing, TabGoesFromNumberToNumber)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);

    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("10");
    editor.key ("Tab");
    editor.type ("4");
    // The first step back returns to Drive, where nothing is typed, so its 10 has to survive being
    // opened and left again.
    editor.key ("shift+Tab");
    editor.key ("shift+Tab"); // from the first to the last
    editor.type ("-6");
    editor.key ("Return");

    EXPECT_EQ (plugin.parameterText ("Drive"), "+10.00 dB");
    EXPECT_EQ (plugin.parameterText ("Resolution"), "4 bit");
    EXPECT_EQ (plugin.parameterText ("Clip Level"), "-6.00 dB");
    EXPECT_TRUE (editor.hostHasKeyboard());
}

TEST (Typing, TabFollowsTheWindow)
{
    struct
    {
        const char* plugin;
        Place firstValue;
        std::vector<const char*> parameters;
    } const cases[] {
        { "Ostrand", { 140, 207 }, { "Input", "Feedback", "Wow Freq", "Wow Int", "Flutter Freq", "Flutter Int", "L/R Trim", "Noise", "Wet", "Dry" } },
        { "Pellory", { 140, 499 }, { "L Feedback", "R Cross FB", "L Pan", "R Feedback", "L Cross FB", "R Pan" } }, // each side has what it sends to the other
        { "Sorrith", { 437, 184 }, { "Sync Phase", "Stereo Phase", "Cutoff", "Resonance", "Cutoff Mod", "Wet", "Dry" } },
        { "Quillon", { 894, 357 }, { "FB Level", "Dry", "Wet" } },
    };

    for (auto& c : cases)
    {
        Plugin plugin (c.plugin);
        Editor editor (plugin);
        editor.doubleClick (c.firstValue.x, c.firstValue.y);

        for (auto* parameter : c.parameters)
        {
            // Without this, front() below would still be a call that belongs to the number before.
            plugin.clearHostCalls();
            editor.type ("0.7");
            editor.key ("Tab");

            const auto calls = plugin.hostCalls();
            // A number that Tab skipped leaves no calls. "nothing" then fails the comparison,
            // where front() of an empty list would be undefined.
            EXPECT_EQ (calls.empty() ? "nothing" : plugin.parameterName (calls.front().index), parameter) << c.plugin;
        }
    }
}

TEST (Typing, TypedNumbersHaveAMenu)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);

    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("10");
    editor.click (driveValue.x, driveValue.y, Editor::right);
    editor.key ("Up"); // "Undo", as there is nothing to do again
    editor.key ("Up"); // "Select All"
    editor.key ("Return");
    // "Select All" has marked the 10, so the 20 replaces it instead of joining it.
    editor.type ("20");
    click (editor, programName); // Another menu ends the typing.
    editor.key ("Escape");
    EXPECT_EQ (plugin.parameterText ("Drive"), "+20.00 dB");

    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("3");
    editor.click (driveValue.x, driveValue.y, Editor::right);
    editor.idle (500);
    editor.click (driveValue.x + 300, driveValue.y); // closes the menu, and the typing goes on
    editor.idle (300);
    // The 1 joins the 3 that is still open and makes 31. Had the click ended the typing, Drive
    // would read 3.
    editor.type ("1");
    editor.key ("Return");
    EXPECT_EQ (plugin.parameterText ("Drive"), "+31.00 dB");
}

// The press that ends the typing has an effect of its own, so the number must count first. In
// Zindle the drag starts from the typed 20 and its 50 pixels add 10, which gives 30. In Quillon
// the press falls on another tap, yet the -6 belongs to the first. In Tessaly the handle stands at
// 0 dB when the number is typed, and the level drag must keep the 6.
TEST (Typing, ATypedNumberCountsBeforeThePressThatEndsTheTyping)
{
    struct Case
    {
        const char* plugin;
        std::vector<std::pair<const char*, const char*>> settings;
        Place before; ///< a click that brings the number
        Place value;
        const char* typed;
        Place from, to; // of the drag that follows
        const char *parameter, *result;
    };

    constexpr Place nowhere { 680, 100 };
    const Case cases[] {
        { "Zindle", {}, nowhere, driveValue, "20", driveKnob, { driveKnob.x, driveKnob.y - 50 }, "Drive", "+30.00 dB" }, // its own knob
        { "Quillon", { { "T1: Enable", "1" }, { "T2: Enable", "1" }, { "T2: Delay", "1500" } }, { 335, 582 }, { 893, 635 }, "-6",
          { 678, 582 }, { 678, 582 }, "T1: Level", "-6.00 db" }, // another tap
        { "Tessaly", { { "Band 1 State", "1" }, { "Band 1 Frequency", "1000" } }, { 557, 318 }, { 514, 554 }, "6",
          { 557, 318 }, { 600, 318 }, "Band 1 Gain", "+6.00 dB" }, // the band's handle
    };

    for (auto& c : cases)
    {
        SCOPED_TRACE (c.plugin);
        Plugin plugin (c.plugin);

        for (auto& [name, text] : c.settings)
            plugin.typeParameter (name, text);

        Editor editor (plugin);
        click (editor, c.before);
        editor.idle (600); // no double click with what follows
        editor.doubleClick (c.value.x, c.value.y);
        editor.type (c.typed);
        // No Return comes before this, so the press alone has to put the number into effect. Where
        // both places are equal, it is a press without movement.
        editor.drag (c.from.x, c.from.y, c.to.x, c.to.y);
        EXPECT_EQ (plugin.parameterText (c.parameter), c.result);
    }
}

TEST (Typing, ATypedNumberCountsWhenTheHostSavesOrTheWindowCloses)
{
    Plugin plugin ("Zindle");

    {
        // The end of this block closes the window while the 20 is still being typed. The plugin
        // outlives it and can be asked afterwards.
        Editor editor (plugin);
        editor.doubleClick (driveValue.x, driveValue.y);
        editor.type ("10");
        editor.key ("ctrl+s");
        EXPECT_EQ (plugin.parameterText ("Drive"), "+10.00 dB");

        editor.idle (600);
        editor.doubleClick (driveValue.x, driveValue.y);
        editor.type ("20");
    }

    EXPECT_EQ (plugin.parameterText ("Drive"), "+20.00 dB");

    Plugin delay ("Quillon");
    delay.typeParameter ("T1: Enable", "1");
    Editor editor (delay);
    editor.doubleClick (290, 54); // the tap's time
    editor.type ("250");
    editor.key ("ctrl+s");
    // stod reads the leading number and ignores what follows it, so the way the text is formatted
    // doesn't matter here.
    EXPECT_EQ (std::stod (delay.parameterText ("T1: Delay")), 250.0);
}

TEST (Typing, TheWheelTurnsOtherKnobsMeanwhile)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("2");
    // The knob 92 pixels to the right is that of Resolution. Turning it must neither end the
    // typing nor lose the 2.
    editor.wheel (driveKnob.x + 92, driveKnob.y, 1);
    EXPECT_EQ (plugin.parameterText ("Resolution"), "9 bit");
    // The 0 joins the 2 that is still open, which makes 20.
    editor.type ("0");
    editor.key ("Return");
    EXPECT_EQ (plugin.parameterText ("Drive"), "+20.00 dB");
}

TEST (Windows, TwoOfAPlugInStandSideBySide)
{
    Plugin plugin ("Zindle"), other ("Zindle"), third ("Zindle");
    Editor editor (plugin), otherEditor (other);
    otherEditor.place (100, 500);

    // Checks both plug-ins after each step, so that input which reaches the wrong one shows up as
    // well.
    const auto expect = [&] (const char* drive, const char* driveOfOther, const char* when)
    {
        EXPECT_EQ (plugin.parameterText ("Drive"), drive) << when;
        EXPECT_EQ (other.parameterText ("Drive"), driveOfOther) << when;
    };

    click (editor, driveKnob);
    // One notch of the wheel takes Drive from 3.00 to 4.46 dB, and a drag of 50 pixels adds 10 dB.
    // The numbers in the steps below follow from these two.
    otherEditor.wheel (driveKnob.x, driveKnob.y, 1);
    expect ("+3.00 dB", "+4.46 dB", "after the wheel, beside the window that was clicked");

    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("7");
    // The pointer only rests over the other window; Return still has to reach the number in the
    // first.
    otherEditor.moveTo (driveKnob.x, driveKnob.y);
    editor.key ("Return");
    otherEditor.wheel (driveKnob.x, driveKnob.y, -1);
    expect ("+7.00 dB", "+3.00 dB", "after typing, with the pointer beside the other window");

    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("8");
    // The two notches cancel out, so the other Drive stays at 3.00 dB while the first plug-in's 8
    // takes effect.
    otherEditor.wheel (driveKnob.x, driveKnob.y, 1);
    otherEditor.wheel (driveKnob.x, driveKnob.y, -1);
    expect ("+8.00 dB", "+3.00 dB", "after the wheel that ends the typing in the other window");

    editor.doubleClick (driveValue.x, driveValue.y);
    editor.type ("20");
    otherEditor.drag (driveKnob.x, driveKnob.y, driveKnob.x, driveKnob.y - 50);
    expect ("+20.00 dB", "+13.00 dB", "after a press that ends the typing in the other window");

    {
        // This window closes at the end of the block, between the 2 and the 5. The typing in the
        // first window must not notice, so that the two make 25.
        Editor closed (third);
        closed.place (100, 900);
        editor.doubleClick (driveValue.x, driveValue.y);
        editor.type ("2");
    }
    editor.type ("5");
    Editor opened (third);
    opened.place (100, 900);
    // The press puts the 25 into effect, and the drag adds 10 to it.
    editor.drag (driveKnob.x, driveKnob.y, driveKnob.x, driveKnob.y - 50);
    expect ("+35.00 dB", "+13.00 dB", "after typing went on while another window closed and opened");
}

TEST (Typing, ASlowRightClickChoosesNothingInTheMenuThatItOpens)
{
    Plugin plugin ("Tessaly");
    plugin.typeParameter ("Band 1 State", "1");
    plugin.typeParameter ("Band 1 Frequency", "1000");
    Editor editor (plugin);

    for (int y : { 100, 900 }) // From the middle of the screen on, menus open upwards.
    {
        editor.place (100, y);
        editor.moveTo (557, 318);
        editor.press (Editor::right);
        editor.idle (400);
        editor.moveTo (559, 317);
        editor.idle (100);
        // The button comes up 500 ms after it went down and two pixels beside that place, with the
        // menu already open. That must not count as a choice.
        editor.release (Editor::right);
        editor.idle (200);
        editor.wheel (579, 317, 1); // over the menu, which stays where it is
        editor.click (559, 317);
        // "Disable" would have made this 2, and "Remove" 0.
        EXPECT_EQ (plugin.parameterText ("Band 1 State"), "1");
        editor.key ("Escape");
        editor.idle (200);
    }
}

TEST (Typing, LeavesTheKeyboardToTheHostThatSeldomLetsTimersRun)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    editor.doubleClick (driveValue.x, driveValue.y);
    EXPECT_FALSE (editor.hostHasKeyboard());

    const auto idleSeldom = [&] (int times)
    {
        for (int i = 0; i < times; ++i)
        {
            // The sleep handles no events, so the plug-in is called through effEditIdle ten times
            // a second at most.
            std::this_thread::sleep_for (std::chrono::milliseconds (100));
            plugin.call (vst2::effEditIdle);
        }
    };

    idleSeldom (4);
    editor.behaveLike (Editor::Toolkit::gtk); // takes the keyboard
    idleSeldom (4);
    // Once another part of the host has taken the keyboard, the open number must not fetch it
    // back, even when it learns of this late.
    EXPECT_TRUE (editor.hostHasKeyboard());
}

TEST (Typing, ANumberStaysOpenWhileItIsClicked)
{
    Plugin plugin ("Zindle");
    Editor editor (plugin);
    constexpr Place beforeText { driveValue.x - 30, driveValue.y }, afterText { driveValue.x + 30, driveValue.y };

    struct Way
    {
        const char* name;
        std::function<void()> use;
        const char* result; // of a 2 that is typed after the 1
    };

    // Each result tells where the 2 went: before the 1, behind it, or in its place when the text
    // was selected.
    const Way ways[] {
        { "clicking before the text", [&] { click (editor, beforeText); }, "+21.00 dB" },
        { "clicking behind it", [&] { click (editor, afterText); }, "+12.00 dB" },
        { "dragging over it", [&] { editor.drag (afterText.x, afterText.y, beforeText.x, beforeText.y); }, "+2.00 dB" },
        { "double-clicking it", [&] { editor.doubleClick (driveValue.x, driveValue.y); }, "+2.00 dB" },
    };

    for (auto& way : ways)
    {
        editor.idle (500); // no double click with what was before
        editor.doubleClick (driveValue.x, driveValue.y);
        editor.type ("1");
        // Keeps the click that follows from joining the double click that opened the number.
        editor.idle (500);
        way.use();
        // Throws away the keys that the host got so far, so that the check after the 2 is about
        // that key alone.
        editor.takeKeysOfHost();
        editor.type ("2");
        EXPECT_TRUE (editor.takeKeysOfHost().empty()) << way.name;
        editor.key ("Return");
        EXPECT_EQ (plugin.parameterText ("Drive"), way.result) << way.name;
        EXPECT_TRUE (editor.hostHasKeyboard()) << way.name;
    }
}
