/*
 * Turns, clicks and types at pixel positions in the windows of four effects and checks what the
 * host hears of it or what the screen shows. getTurnedParameter carries the first three tests: it
 * forgets earlier host calls, runs a gesture, lets the editor idle and boils the calls down to a
 * parameter name, "none" or "several". turn feeds it one step of the wheel. The positions are
 * written out by hand, so a control that moves in its window has to move here too.
 */
#include "tests/host/Editor.h"
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>

using namespace host;

namespace
{

struct Control
{
    int x, y;
    const char* parameter;
};

/** The parameter that the host hears of, if it hears of one gesture and nothing else. */
std::string getTurnedParameter (Plugin& plugin, Editor& editor, const std::function<void()>& action)
{
    plugin.clearHostCalls();
    action();
    editor.idle (100);
    const auto calls = plugin.hostCalls();

    if (calls.empty())
        return "none";

    // Begin has to come first and End last, with Automate in between and one index throughout.
    // Begin, Automate, End gives the name; two such runs in a row give "several", because the
    // third call is an End where an Automate is expected.
    for (size_t i = 0; i < calls.size(); ++i)
    {
        const auto expected = i == 0                  ? vst2::audioMasterBeginEdit
                              : i == calls.size() - 1 ? vst2::audioMasterEndEdit
                                                      : vst2::audioMasterAutomate;

        if (calls[i].opcode != expected || calls[i].index != calls.front().index)
            return "several";
    }

    return plugin.parameterName (calls.front().index);
}

std::string turn (Plugin& plugin, Editor& editor, int x, int y)
{
    return getTurnedParameter (plugin, editor, [&] { editor.wheel (x, y, -1); });
}

} // namespace

TEST (ModulationWindow, EveryControlTurnsItsParameterInOneGesture)
{
    // The map sorts by the addresses of the names, so the order of the windows isn't fixed. Each
    // window gets a Plugin of its own, so the order doesn't matter.
    const std::map<const char*, std::vector<Control>> windows {
        { "Drovan", { { 124, 121, "Gain" }, { 227, 121, "Delay" }, { 319, 121, "Depth" }, { 606, 121, "Feedback" },
                      { 709, 121, "Wet" }, { 801, 121, "Dry" } } },
        { "Pavonne", { { 121, 121, "Stages" }, { 208, 121, "Floor" }, { 297, 121, "Ceiling" }, { 583, 121, "Feedback" },
                       { 682, 121, "Wet" }, { 770, 121, "Dry" } } },
        { "Sorrith", { { 437, 139, "Sync Phase" }, { 542, 139, "Stereo Phase" }, { 227, 309, "Cutoff" },
                       { 332, 309, "Resonance" }, { 437, 309, "Cutoff Mod" }, { 542, 309, "Wet" }, { 647, 309, "Dry" } } },
        { "Halvane", { { 119, 297, "Decay" }, { 254, 278, "Predelay" }, { 254, 349, "Size" }, { 410, 297, "Damping" },
                       { 545, 278, "Bandwidth" }, { 545, 349, "Density" }, { 700, 297, "Mix" }, { 836, 278, "Early/Late Mix" },
                       { 836, 349, "Gain" } } }
    };

    for (auto& [name, controls] : windows)
    {
        SCOPED_TRACE (name);
        Plugin plugin (name);

        // Halfway, a parameter has room to move either way; one that sits at its end might not
        // change with the wheel.
        for (auto& control : controls)
            plugin.setParameter (control.parameter, 0.5f);

        Editor editor (plugin);

        for (auto& control : controls)
            EXPECT_EQ (turn (plugin, editor, control.x, control.y), control.parameter);
    }
}

TEST (ModulationWindow, OneKnobTurnsTheRateThatIsInUse)
{
    struct Window
    {
        const char* name;
        int y, syncX, rateX;
        const char *synced, *free;
    };

    for (auto& window : { Window { "Drovan", 121, 411, 503, "Rate (Sync On)", "Rate (Sync Off)" },
                          Window { "Pavonne", 121, 396, 484, "Rate (Sync On)", "Rate (Sync Off)" },
                          Window { "Sorrith", 139, 227, 332, "Rate", "Frequency" } })
    {
        SCOPED_TRACE (window.name);
        Plugin plugin (window.name);
        plugin.setParameter ("Sync", 1.0f);
        Editor editor (plugin);
        EXPECT_EQ (turn (plugin, editor, window.rateX, window.y), window.synced) << "at first";

        // This change comes from outside while the window is open, so the knob has to notice a
        // Sync that it didn't see clicked.
        plugin.setParameter ("Sync", 0.0f);
        editor.idle (100);
        EXPECT_EQ (turn (plugin, editor, window.rateX, window.y), window.free) << "after automation";

        // Sync is off by now, so the click turns it on and the same knob goes back to the synced
        // rate.
        EXPECT_EQ (getTurnedParameter (plugin, editor, [&] { editor.click (window.syncX, window.y); }), "Sync");
        EXPECT_EQ (turn (plugin, editor, window.rateX, window.y), window.synced) << "after a click";
    }
}

TEST (ModulationWindow, OnlyASquareWaveHasAPulseWidth)
{
    Plugin plugin ("Sorrith");
    Editor editor (plugin);
    EXPECT_EQ (turn (plugin, editor, 647, 139), "none");

    // The click opens the list and four steps down lead from entry 0 to entry 4, the text that is
    // expected below. Everything from the click to Return has to reach the host as one gesture.
    const auto chooseSquare = [&]
    {
        editor.click (122, 139);

        for (int i = 0; i < 4; ++i) // from Sine, which is ticked
            editor.key ("Down");

        editor.key ("Return");
    };

    EXPECT_EQ (getTurnedParameter (plugin, editor, chooseSquare), "Waveform");
    EXPECT_EQ (plugin.parameterText ("Waveform"), "4");
    EXPECT_EQ (turn (plugin, editor, 647, 139), "Pulse Width");
}

TEST (ModulationWindow, AListLightsUpOnlyUnderThePointer)
{
    Plugin plugin ("Sorrith");
    Editor editor (plugin);

    // Judges by a single pixel at (80, 139), which lies away from the pointer's own place at (122,
    // 139). It counts as lit when its lowest byte is above 0x40, that is 64 of 255.
    const auto isLitWithPointerAt = [&] (int x, int y)
    {
        editor.moveTo (x, y);
        editor.idle (200);
        return (editor.screenshot().at (80, 139) & 0xff) > 0x40;
    };

    EXPECT_FALSE (isLitWithPointerAt (300, 300));
    EXPECT_TRUE (isLitWithPointerAt (122, 139));

    editor.click (122, 139);
    editor.key ("Escape");
    EXPECT_FALSE (isLitWithPointerAt (300, 300)) << "once the menu is gone";
}
