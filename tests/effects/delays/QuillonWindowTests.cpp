/*
 * Drives the Quillon window with simulated mouse and keyboard input, then compares parameters,
 * host gestures and screenshots with what the input should have done. A test types its starting
 * values into a Taps, opens an Editor on it and acts at fixed pixels, which hold for the first
 * view of 0 to 2 s. The plugin is made before its window and outlives it, so a test can close the
 * window and go on checking. Where gestures are checked, calls from earlier steps have to be
 * checked or cleared first.
 */
#include "tests/host/Editor.h"
#include "tests/host/Gestures.h"

#include <atomic>
#include <cmath>
#include <limits>
#include <thread>

using namespace host;

namespace
{

struct Place
{
    int x, y;
};

// The time axis shows 0 to 2 s at first. Handles stand at its foot, the bars' upper ends at its top.
constexpr int handleY = 582, emptyY = 300, barTop = 66, barBottom = 566;
constexpr Place syncButton { 106, 92 }, divisionBox { 106, 204 }, levelButton { 642, 54 };
constexpr Place tapDelay { 290, 54 };
constexpr Place lowCutValue { 194, 635 }, highCutValue { 281, 635 };

/** Where a tap stands while 0 to 2 s are visible. */
int xFor (double seconds) { return 164 + (int) std::lround (3424 * seconds / 10.0); }

// std::stod reads the number in front and stops at the unit, so "700.500 ms" gives 700.5. It
// throws if the text doesn't begin with a number.
double getNumber (const Plugin& plugin, const std::string& parameter) { return std::stod (plugin.parameterText (parameter)); }

struct Taps : Plugin
{
    using Typed = std::vector<std::pair<const char*, const char*>>;

    // Types the values in the order given, before a window is open. A refused value fails the test
    // under the parameter's name, but the remaining ones are still typed.
    explicit Taps (const Typed& typed) : Plugin ("Quillon")
    {
        for (auto& [name, text] : typed)
            EXPECT_TRUE (typeParameter (name, text)) << name;
    }
};

} // namespace

TEST (QuillonWindow, PlacesMovesAndRemovesTaps)
{
    Taps plugin ({ { "T1: Enable", "1" }, { "T1: Delay", "250" } });
    Editor editor (plugin);
    plugin.clearHostCalls();

    // T1 is in use, so the new tap has to be T2.
    editor.doubleClick (xFor (1.0), emptyY);
    // A pixel is 10000 / 3424 = 2.92 ms wide, so rounding to a pixel can miss the time by 1.46 ms.
    EXPECT_NEAR (getNumber (plugin, "T2: Delay"), 1000.0, 1.5);
    EXPECT_EQ (plugin.parameter ("T2: Enable"), 1.0f);
    expectGestures (plugin, { "T2: Enable", "T2: Delay" });

    // A hand that holds the handle by its side moves it by as much as it moves itself.
    editor.drag (xFor (0.25) + 5, handleY, xFor (0.75) + 5, handleY);
    EXPECT_NEAR (getNumber (plugin, "T1: Delay"), 750.0, 1.5);
    expectGestures (plugin, { "T1: Delay" });

    // x = 20 lies left of the axis, which begins at 164, so the delay stops at its lower limit of
    // 5 ms.
    editor.drag (xFor (0.75), handleY, 20, handleY);
    EXPECT_EQ (getNumber (plugin, "T1: Delay"), 5.0);
    expectGestures (plugin, { "T1: Delay" });

    // On a handle, a double click switches the tap off and sends no change of its delay.
    editor.doubleClick (xFor (1.0), handleY);
    EXPECT_EQ (plugin.parameter ("T2: Enable"), 0.0f);
    expectGestures (plugin, { "T2: Enable" });
}

TEST (QuillonWindow, BarsSetWhatTheyShowAndTellItBesideTheHand)
{
    Taps plugin ({ { "T1: Enable", "1" }, { "T1: Delay", "500" }, { "T2: Enable", "1" }, { "T2: Delay", "1500" } });
    Editor editor (plugin);
    const auto x = xFor (1.5), middle = (barTop + barBottom) / 2;

    editor.drag (x, barTop + 2, x, middle); // the upper end of the range from the low cut to the high cut
    // The frequency grows with the square of the height: half the height is a quarter of the
    // range, 5015 Hz. One pixel is about 40 Hz here, so the tolerance is one and a half pixels.
    EXPECT_NEAR (getNumber (plugin, "T2: High Cut"), 20.0 + 19980.0 * 0.25, 60.0);
    expectGestures (plugin, { "T2: High Cut" });

    editor.drag (x, barBottom - 2, x, barTop); // the lower end stops at the upper one
    EXPECT_EQ (plugin.parameterText ("T2: Low Cut"), plugin.parameterText ("T2: High Cut"));
    expectGestures (plugin, { "T2: Low Cut" });

    editor.click (levelButton.x, levelButton.y);

    for (auto y : { middle, barBottom - 100 })
    {
        // Starts 12 pixels right of the hand and holds 50 * 20 = 1000 pixels, of which more than
        // 300 must change once the button is down.
        const auto getPlaceBesideHand = [&] { return editor.screenshot().crop (x + 12, y - 10, 50, 20); };
        const auto before = getPlaceBesideHand();
        editor.moveTo (x, y);
        editor.press();
        editor.idle();
        EXPECT_GT (countDifferences (before, getPlaceBesideHand()), 300) << y;
        editor.release();
        // The press sets the level without a drag. The top is 6 dB and the foot -100 dB, so y =
        // 316 gives -47 dB and y = 466 gives -78.8 dB.
        EXPECT_NEAR (getNumber (plugin, "T2: Level"), 6.0 - 106.0 * (y - barTop) / (barBottom - barTop), 0.5);
        expectGestures (plugin, { "T2: Level" });
    }

    const auto before = getNumber (plugin, "T2: Level");
    editor.wheel (x, middle, 1);
    EXPECT_GT (getNumber (plugin, "T2: Level"), before);
}

TEST (QuillonWindow, KeysMakeBarsFinerAndMoveARangeAsAWhole)
{
    Taps plugin ({ { "T1: Enable", "1" }, { "T1: Delay", "500" }, { "T1: Low Cut", "1000" }, { "T1: High Cut", "5000" } });
    Editor editor (plugin);
    const auto x = xFor (0.5), height = barBottom - barTop;
    // Turns a normalised value into the y of a bar's end, 0 at barBottom and 1 at barTop. It reads
    // the parameter anew at each call, so it still finds the end after an earlier drag has moved
    // it.
    const auto getY = [&] (const char* parameter) { return barBottom - (int) std::lround (height * plugin.parameter (parameter)); };
    const auto dragWith = [&] (const char* key, int fromY, int toY)
    {
        editor.holdKey (key);
        editor.drag (x, fromY, x, toY);
        editor.releaseKey (key);
    };

    // 1000 and 5000 Hz stand at about 0.22 and 0.50 of the height. The drag covers 100 of 500
    // pixels, so both ends must rise by 0.2, to about 0.42 and 0.70.
    const auto low = plugin.parameter ("T1: Low Cut"), high = plugin.parameter ("T1: High Cut");
    dragWith ("shift", getY ("T1: Low Cut"), getY ("T1: Low Cut") - 100);
    EXPECT_NEAR (plugin.parameter ("T1: Low Cut"), low + 0.2f, 0.005f);
    EXPECT_NEAR (plugin.parameter ("T1: High Cut") - plugin.parameter ("T1: Low Cut"), high - low, 0.001f);
    expectGestures (plugin, { "T1: Low Cut", "T1: High Cut" });

    dragWith ("shift", getY ("T1: High Cut"), 20); // stops at the top with its length
    EXPECT_NEAR (plugin.parameter ("T1: Low Cut"), 1.0f - (high - low), 0.001f);
    EXPECT_EQ (plugin.parameter ("T1: High Cut"), 1.0f);
    // The gestures of the second drag aren't checked, so they are dropped before those of the
    // level are.
    plugin.clearHostCalls();

    editor.click (levelButton.x, levelButton.y);

    for (auto* key : { "ctrl", "shift" })
    {
        // Read anew for each key, because the first drag has already changed the level.
        const auto level = plugin.parameter ("T1: Level");
        dragWith (key, barBottom - 20, barBottom - 20 - 100); // the bar doesn't jump to the hand
        // 100 pixels would be 0.2 without a key; a tenth of that is 0.02. A bar that jumped to the
        // hand would start from 20 / 500 = 0.04 instead.
        EXPECT_NEAR (plugin.parameter ("T1: Level"), level + 0.02f, 0.002f) << key;
        expectGestures (plugin, { "T1: Level" });
    }
}

TEST (QuillonWindow, TakesTypedValuesOnceATapWasClicked)
{
    Taps plugin ({ { "T1: Enable", "1" }, { "T1: Delay", "500" }, { "T1: Filter Enable", "1" } });
    Editor editor (plugin);
    // Chooses the tap whose values are typed below. The click itself must leave the keyboard with
    // the host.
    editor.click (xFor (0.5), handleY);
    EXPECT_TRUE (editor.hostHasKeyboard());

    const auto typeAt = [&] (Place place, const char* text)
    {
        editor.doubleClick (place.x, place.y);
        editor.key ("ctrl+a");
        editor.type (text);
        editor.key ("Return");
    };

    typeAt (lowCutValue, "1500");
    EXPECT_EQ (plugin.parameterText ("T1: Low Cut"), "1500.0 Hz");
    typeAt (tapDelay, "700,5");
    EXPECT_EQ (plugin.parameterText ("T1: Delay"), "700.500 ms");
    // 3 kHz is above the low cut of 1500 Hz typed before, so neither cut has to give way.
    typeAt (highCutValue, "3k");
    EXPECT_EQ (plugin.parameterText ("T1: High Cut"), "3000.0 Hz");
}

TEST (QuillonWindow, EachSettingOfATapStandsUnderItsName)
{
    Taps plugin ({ { "T1: Filter Enable", "1" }, { "T1: Transpose", "1" } });
    Editor editor (plugin);
    plugin.clearHostCalls();

    for (auto [x, parameter] : { std::pair { 194, "T1: Low Cut" }, { 281, "T1: High Cut" }, { 368, "T1: Resonance" }, { 543, "T1: Semitones" },
                                 { 718, "T1: Pan" }, { 805, "T1: Spread" }, { 893, "T1: Level" } })
    {
        // Moves away from the nearer end of the range: down from above 0.5, otherwise up. A value
        // that starts at its limit would not change if it were dragged further that way.
        editor.drag (x, 635, x, 635 + (plugin.parameter (parameter) > 0.5f ? 20 : -20));
        expectGestures (plugin, { parameter });
    }

    for (auto [x, parameter] : { std::pair { 106, "T1: Filter Enable" }, { 456, "T1: Transpose" }, { 630, "T1: Flip" } })
    {
        editor.click (x, 635);
        expectGestures (plugin, { parameter });
    }
}

TEST (QuillonWindow, SyncAndDivisionLeaveTapsAtTheNearestStep)
{
    struct Case
    {
        double tempo;
        const char *division, *swing, *delay;
        int step;
        double milliseconds; ///< after going back to free times
    };

    // At 120 a quarter lasts 500 ms. With a swing of 75, the odd step of each pair comes at 75 %
    // of the pair's 1000 ms, so step 3 is at 1000 + 750 = 1750 ms. Division 4 has pairs of 250 ms,
    // and 99 % of that is 247.5 ms. At 14, step 3 would be at 12857 ms but counts as 10000, which
    // is nearer to 9900 than step 2 at 8571. In the last case a step is 0.625 ms, and the count
    // stops at 2000.
    const Case cases[] {
        { 120.0, "0", "50", "500", 1, 500.0 },
        { 120.0, "0", "50", "750", 1, 500.0 }, // as near to the next
        { 120.0, "0", "50", "751", 2, 1000.0 },
        { 120.0, "0", "75", "1740", 3, 1750.0 },
        { 120.0, "4", "99", "248", 1, 247.5 },
        { 14.0, "0", "50", "9900", 3, 10000.0 }, // the step lies beyond the longest delay
        { 3000.0, "10", "50", "10000", 2000, 1250.0 },
    };

    for (auto& c : cases)
    {
        SCOPED_TRACE (std::string (c.delay) + " at " + std::to_string (c.tempo));
        Taps plugin ({ { "T5: Enable", "1" }, { "T5: Delay", c.delay }, { "Division", c.division }, { "Swing", c.swing } });
        plugin.transport.tempo = c.tempo;
        // Hands the tempo to the plugin before the window has to turn times into steps.
        plugin.process (stereo (silence (512)));

        Editor editor (plugin);
        editor.click (syncButton.x, syncButton.y);
        EXPECT_EQ (plugin.parameterText ("Sync"), "Tempo");
        EXPECT_EQ (plugin.parameterText ("T5: Note Delay"), std::to_string (c.step));
        // Going back computes the free time from the step, so the delay typed at first doesn't
        // return: 751 ms becomes 1000 ms.
        editor.click (syncButton.x, syncButton.y);
        EXPECT_NEAR (getNumber (plugin, "T5: Delay"), c.milliseconds, 0.001);
    }

    Taps plugin ({ { "Sync", "Tempo" }, { "T1: Note Delay", "3" } });
    Editor editor (plugin);
    editor.click (divisionBox.x, divisionBox.y);

    for (int i = 0; i < 2; ++i)
        editor.key ("Down"); // from 1/4 to 1/8

    editor.key ("Return");
    editor.idle (200);
    EXPECT_EQ (plugin.parameterText ("Division"), "2");
    // Three quarters last as long as six eighths, so the step is doubled to keep the time.
    EXPECT_EQ (plugin.parameterText ("T1: Note Delay"), "6");
}

TEST (QuillonWindow, ANewDivisionIsNotHeard)
{
    Taps plugin ({ { "Sync", "Tempo" }, { "T1: Enable", "1" }, { "T1: Note Delay", "3" }, { "T2: Enable", "1" },
                   { "T2: Note Delay", "1" }, { "Wet", "0" }, { "Dry", "-50" } });
    Editor editor (plugin);
    plugin.process (stereo (constant (0.1f, 96000)));

    // Taps that move to a time before the change of the input would let it be heard.
    plugin.process (stereo (constant (0.2f, 12000)));
    auto loudest = 0.0f;
    // Audio runs inside the callback, between one parameter change and the next. That exposes
    // states in which the division is new but the steps of the taps are still old.
    plugin.onAutomate = [&] { loudest = std::max (loudest, peak (plugin.process (stereo (constant (0.2f, 240)))[0])); };

    editor.click (divisionBox.x, divisionBox.y);

    for (int i = 0; i < 2; ++i)
        editor.key ("Down"); // from 1/4 to 1/8

    editor.key ("Return");
    editor.idle (200);
    EXPECT_EQ (plugin.parameterText ("T1: Note Delay"), "6");
    // The lower bound matters too: without a callback, loudest would still be 0.
    EXPECT_NEAR (loudest, 0.2f, 1.0e-4f); // two taps with 0.1 each
}

TEST (QuillonWindow, OnlyBarsAndHandlesTakeClicks)
{
    Taps plugin ({ { "T1: Enable", "1" }, { "T1: Delay", "500" } });
    Editor editor (plugin);
    plugin.clearHostCalls();

    // Seven pixels beside the tap's centre is already outside its bar.
    editor.click (xFor (0.5) + 7, emptyY);
    EXPECT_TRUE (plugin.hostCalls().empty());

    // With Ctrl, a handle goes a tenth of the way
    editor.holdKey ("ctrl");
    editor.drag (xFor (0.5), handleY, xFor (0.5) + 100, handleY);
    editor.releaseKey ("ctrl");
    // 100 pixels count as 10, which is 29.2 ms, so the tap ends near 529.2 ms.
    EXPECT_NEAR (getNumber (plugin, "T1: Delay"), 500.0 + 10.0 * 10000.0 / 3424.0, 3.0);

    constexpr Place delayText { 270, 54 };
    plugin.clearHostCalls();
    editor.doubleClick (delayText.x, delayText.y);
    editor.type ("0.75 s");
    editor.key ("Return");
    EXPECT_EQ (getNumber (plugin, "T1: Delay"), 750.0);
    expectGestures (plugin, { "T1: Delay" });

    // The same gap of seven pixels, now on the left: the double click makes a new tap and leaves
    // T1 alone.
    editor.doubleClick (xFor (0.75) - 7, emptyY);
    expectGestures (plugin, { "T2: Enable", "T2: Delay" });
}

TEST (QuillonWindow, OpensAndPlacesTapsAtAnyTempo)
{
    constexpr auto infinity = std::numeric_limits<double>::infinity();

    // Covers tempos that give no usable step length: zero, negative, infinite, not a number, or
    // far too small or large. Placing a tap must still work with them.
    for (auto tempo : { 0.0, -120.0, infinity, -infinity, std::nan (""), 1.0e-300, 1.0e300, 0.2, 99999.0 })
    {
        Taps plugin ({ { "Sync", "Tempo" }, { "Division", "10" }, { "Swing", "99" } });
        plugin.transport.tempo = tempo;
        plugin.transport.beatUnit = 1;
        plugin.process (stereo (silence (512)));

        Editor editor (plugin);
        editor.doubleClick (xFor (1.9), emptyY);
        EXPECT_EQ (plugin.parameter ("T1: Enable"), 1.0f) << tempo;
    }
}

TEST (QuillonWindow, KeepsItsViewWithTheProject)
{
    const auto getView = [] (Editor& editor)
    {
        // Puts the pointer at the same place before each screenshot, so that its position can't
        // cause differences.
        editor.moveTo (500, 400);
        return editor.screenshot().crop (150, 36, 700, 614);
    };

    const Taps::Typed settings { { "T1: Enable", "1" }, { "T3: Enable", "1" }, { "T3: Delay", "1500" } };
    Taps plugin (settings), other (settings);
    Image changed;

    {
        Editor editor (plugin);
        const auto before = getView (editor);
        editor.click (levelButton.x, levelButton.y);
        editor.click (xFor (1.5), handleY);
        editor.drag (685, 54, 720, 54); // scrolls by 2 s
        editor.drag (720, 54, 720, 38); // zooms out
        changed = getView (editor);
        EXPECT_GT (countDifferences (before, changed), 3000);
        // Choosing a tap, scrolling, zooming and switching the bars change the view but no
        // parameter, so the host hears nothing.
        EXPECT_TRUE (plugin.hostCalls().empty());

        // Saved while the window is open, loaded while another one is
        Editor otherEditor (other);
        EXPECT_EQ (countDifferences (getView (otherEditor), before), 0);
        // Both plugins have the same settings, so what differs in the window afterwards comes from
        // the view in the chunk.
        other.setChunk (plugin.chunk());
        otherEditor.idle (200);
        EXPECT_EQ (countDifferences (getView (otherEditor), changed), 0);
    }

    // The first window is closed by now, so this one can get the view only from the plugin.
    Editor editor (plugin);
    EXPECT_EQ (countDifferences (getView (editor), changed), 0);
}

TEST (QuillonWindow, ATypedCutPushesTheOther)
{
    Taps plugin ({ { "T1: Filter Enable", "1" }, { "T1: Low Cut", "300" }, { "T1: High Cut", "2000" } });
    Editor editor (plugin);

    const auto type = [&] (Place place, const char* text)
    {
        plugin.clearHostCalls();
        editor.doubleClick (place.x, place.y);
        editor.type (text);
        editor.key ("Return");
        // Typing moves the other cut along, unlike dragging, where an end stops at the other one.
        // Both cuts are therefore told to the host.
        expectGestures (plugin, { "T1: Low Cut", "T1: High Cut" });
    };

    type (lowCutValue, "5000");
    // The pushed cut keeps a distance of 10 Hz: 5000 + 10 here, 100 - 10 below.
    EXPECT_EQ (plugin.parameterText ("T1: High Cut"), "5010.0 Hz");
    type (highCutValue, "100");
    EXPECT_EQ (plugin.parameterText ("T1: Low Cut"), "90.0 Hz");
}

TEST (QuillonWindow, ClosesInTheMiddleOfADragWhileAudioRuns)
{
    Taps plugin ({ { "T1: Enable", "1" }, { "T1: Delay", "500" } });
    plugin.start();

    std::atomic<bool> isDone { false };
    std::thread audio ([&]
    {
        // The same buffers serve as input and output, so each block processes the result of the
        // last one.
        Signal left (64, 0.1f), right (64, 0.1f);
        float* channels[] = { left.data(), right.data() };

        while (! isDone)
            plugin.processBlock (channels, channels, 64);
    });

    for (auto isHandle : { true, false, true, false, true, false })
    {
        {
            Editor editor (plugin);
            // The window before was closed with the button down, so it has to be let go before a
            // new press.
            editor.release(); // from the last time
            editor.moveTo (xFor (0.5), isHandle ? handleY : emptyY);
            editor.press();
            editor.moveTo (xFor (0.8), isHandle ? handleY : emptyY + 50);
            editor.idle (200);
        }

        // Checked after the window is gone, so a gesture that was open at that moment has to be
        // complete by now.
        expectGestures (plugin, { isHandle ? "T1: Delay" : "T1: High Cut" });
        // Puts the tap back at 0.5 s, where the next round reaches for it.
        plugin.typeParameter ("T1: Delay", "500");
        plugin.clearHostCalls();
    }

    isDone = true;
    // The thread uses plugin and isDone by reference, so it must end before they are destroyed.
    audio.join();
}
