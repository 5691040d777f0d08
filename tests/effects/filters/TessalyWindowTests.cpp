/*
 * Compares Tessaly's window with its sound and its parameters. Tests set up bands with peak() and
 * configure(), open an Editor, and then either search screenshots for curves or drag, click and
 * turn the wheel at pixels that the Graph formulas give. A handle at 1000 Hz and 0 dB lies at 557,
 * 318, the starting point of most of the tests. takeGestures() sums up what the host was told
 * since it was last asked, so calls from setting up have to be cleared before the first action.
 */
#include "FilterWindow.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

using namespace host;

namespace
{

// Counts bands from 1 and types no shape; a test that needs a certain one adds it behind these
// settings.
Settings peak (int band, const char* frequency, const char* gain = "0", const char* q = "1")
{
    const auto name = "Band " + std::to_string (band) + " ";
    return { { name + "Frequency", frequency }, { name + "Gain", gain }, { name + "Q", q }, { name + "State", "1" } };
}

// Takes its left side by value and appends to that copy, so the operands can be used again.
Settings operator+ (Settings a, const Settings& b)
{
    a.insert (a.end(), b.begin(), b.end());
    return a;
}

/** What the host was told of each parameter: "(" for a gesture's begin, ")" for its end, "." for one or more values. */
std::map<std::string, std::string> takeGestures (Plugin& plugin)
{
    std::map<std::string, std::string> gestures;

    for (const auto& call : plugin.hostCalls())
    {
        auto& story = gestures[plugin.parameterName (call.index)];
        const auto step = call.opcode == vst2::audioMasterBeginEdit ? '(' : call.opcode == vst2::audioMasterEndEdit ? ')' : '.';

        // A run of values leaves a single dot, so begin, value, value, end reads "(.)". A value
        // outside a gesture would show as a dot outside the brackets. Beginnings and ends are
        // always added, so doubled ones show too.
        if (story.empty() || step != '.' || story.back() != '.')
            story += step;
    }

    // The next call then tells only of what happens from here on.
    plugin.clearHostCalls();
    return gestures;
}

} // namespace

TEST (TessalyWindow, DrawsTheResponseThatTheAudioGets)
{
    Plugin plugin ("Tessaly");
    // Analyser Mode 0 draws no spectrum, whose pixels might otherwise be taken for the curve.
    configure (plugin, peak (1, "40", "0", "0.8") + peak (2, "200", "-9") + peak (3, "1200", "6", "3")
                           + peak (4, "5000", "12", "30") + peak (5, "7000", "8", "0.5")
                           + Settings { { "Band 1 Shape", "6" }, { "Band 5 Shape", "5" }, { "Analyser Mode", "0" } });
    Editor editor (plugin);

    // The response changes near half the rate, which changes while the window is open.
    for (auto rate : { 44100.0, 96000.0 })
    {
        plugin.start (rate);
        // Gives the open window time to draw the curve for the new rate.
        editor.idle (200);
        const auto window = editor.screenshot();

        const auto isCurve = [] (int r, int g, int b) { return std::min ({ r, g, b }) > 140; };

        for (int column : { 98, 120, 250, 400, 560, 600, 650, 740, 780, 820, 850, 900, 920 })
        {
            // The middle of the column is column + 0.5. The allowed pixel is about 0.11 dB, 60 dB
            // over 564 rows.
            const auto gain = measureGain (plugin, Graph::frequencyAt (column + 0.5), 0);
            EXPECT_NEAR (findCurve (window, column, isCurve), Graph::y (gain), 1.0) << column << " at " << rate;
        }

        // The tip of the narrow band lies between two pixels, well above the handle.
        const auto tip = (int) std::lround (Graph::y (measureGain (plugin, 5000.0, 0)));
        // 5000 Hz lies at x = 757.4, in the middle of these five columns. Bright pixels have to be
        // in the three rows around the measured tip, and none in the three rows further up, so the
        // peak is neither cut off nor too high.
        EXPECT_GT (window.crop (755, tip - 1, 5, 3).count (0xffffff, 115), 0) << rate;
        EXPECT_EQ (window.crop (755, tip - 5, 5, 3).count (0xffffff, 115), 0) << rate;
    }
}

TEST (TessalyWindow, HandlesLandWhereTheyArePut)
{
    // At its frequency, a shelf rises by half its gain.
    for (auto [shape, gainPerDb] : { std::pair ("2", 1.0), std::pair ("1", 2.0), std::pair ("5", 2.0) })
    {
        Plugin plugin ("Tessaly");
        configure (plugin, peak (3, "1000") + Settings { { "Band 3 Shape", shape } });
        Editor editor (plugin);

        editor.drag (557, 318, 650, 250);
        const auto value = [&] (const char* name) { return std::stod (plugin.parameterText (name)); };
        // 93 pixels to the right make 1000 Hz into about 2111 Hz. The distance counts, not the
        // pointer's place: the handle's middle is at 557.04, and jumping to the pointer would cost
        // about 0.6 Hz, more than is allowed.
        EXPECT_NEAR (value ("Band 3 Frequency"), 1000.0 * std::pow (10.0, 3.0 * 93.0 / Graph::width), 0.1) << shape;
        // 68 pixels up are 7.23 dB on the graph, so a shelf needs 14.47 dB of gain to pass through
        // that point.
        EXPECT_NEAR (value ("Band 3 Gain"), gainPerDb * 60.0 * 68.0 / Graph::height, 0.01) << shape;

        // It is found again where it was left.
        editor.drag (650, 250, 557, 318);
        EXPECT_NEAR (value ("Band 3 Frequency"), 1000.0, 0.1) << shape;
        EXPECT_NEAR (value ("Band 3 Gain"), 0.0, 0.01) << shape;
    }
}

TEST (TessalyWindow, EachActionIsOneGesture)
{
    using Gestures = std::map<std::string, std::string>;
    Plugin plugin ("Tessaly");
    configure (plugin, peak (3, "1000"));
    Editor editor (plugin);
    // Drops the calls from setting up, which would otherwise be part of the first story.
    plugin.clearHostCalls();

    editor.drag (557, 318, 600, 218);
    EXPECT_EQ (takeGestures (plugin), (Gestures { { "Band 3 Frequency", "(.)" }, { "Band 3 Gain", "(.)" } }));

    editor.drag (600, 218, 600, 318);
    EXPECT_EQ (takeGestures (plugin), (Gestures { { "Band 3 Gain", "(.)" } })) << "straight down";

    // With ctrl held, the drag changes Q alone. The handle stays at 600, 318, where the next steps
    // look for it.
    editor.holdKey ("ctrl");
    editor.drag (600, 318, 640, 278);
    editor.releaseKey ("ctrl");
    EXPECT_EQ (takeGestures (plugin), (Gestures { { "Band 3 Q", "(.)" } }));

    editor.wheel (600, 318, 4);
    // The wheel has no release that could end its gesture, so the end comes after a pause. The
    // four notches have to share one gesture.
    editor.idle (200);
    EXPECT_EQ (takeGestures (plugin), (Gestures { { "Band 3 Q", "(.)" } }));

    // A double click on the curve makes a band, and doesn't solo it at once; on a handle it does.
    editor.doubleClick (300, 318);
    EXPECT_EQ (takeGestures (plugin), (Gestures { { "Band 1 State", "(.)" }, { "Band 1 Frequency", "(.)" },
                                                  { "Band 1 Gain", "(.)" }, { "Band 1 Q", "(.)" }, { "Band 1 Shape", "(.)" } }));
    // 300 pixels from the left is about 127 Hz, where one pixel is about 1 Hz wide.
    EXPECT_NEAR (std::stod (plugin.parameterText ("Band 1 Frequency")), Graph::frequencyAt (300.0), 1.0);

    editor.doubleClick (600, 318);
    EXPECT_EQ (takeGestures (plugin), (Gestures { { "Solo Band", "(.)" } }));
    // Solo Band counts from 0, so 2 is Band 3.
    EXPECT_EQ (std::stod (plugin.parameterText ("Solo Band")), 2.0);

    editor.click (600, 318, Editor::right);
    editor.idle (300);
    editor.click (620, 334); // Disable
    EXPECT_EQ (takeGestures (plugin), (Gestures { { "Band 3 State", "(.)" } }));
    EXPECT_EQ (std::stod (plugin.parameterText ("Band 3 State")), 2.0);
}

TEST (TessalyWindow, OfTwoHandlesInOnePlaceTheOneInFrontMoves)
{
    Plugin plugin ("Tessaly");
    configure (plugin, peak (3, "1000") + peak (5, "5000"));
    Editor editor (plugin);
    // Selects Band 3, which brings its handle to the front before Band 5 is moved to the same
    // place.
    editor.click (557, 318);
    plugin.typeParameter ("Band 5 Frequency", "1000");
    editor.idle (1000);
    plugin.clearHostCalls();

    editor.drag (557, 318, 600, 218);
    EXPECT_EQ (takeGestures (plugin), (std::map<std::string, std::string> { { "Band 3 Frequency", "(.)" }, { "Band 3 Gain", "(.)" } }));
}

TEST (TessalyWindow, ADoubleClickSolosABandThatWasJustSelected)
{
    Plugin plugin ("Tessaly");
    configure (plugin, peak (3, "1000"));
    Editor editor (plugin);
    const auto getSolo = [&] { return std::stoi (plugin.parameterText ("Solo Band")); };

    // Later than two clicks belong together, and sooner than three do
    editor.click (557, 318);
    editor.idle (450);
    editor.doubleClick (557, 318);
    EXPECT_EQ (getSolo(), 2);

    editor.idle (1000);
    editor.doubleClick (557, 318);
    // -1 stands for no solo: a second double click on the handle takes the first one back.
    EXPECT_EQ (getSolo(), -1);
}

TEST (TessalyWindow, ASoloEndsWithItsBand)
{
    Plugin plugin ("Tessaly");
    configure (plugin, peak (3, "1000"));
    Editor editor (plugin);
    const auto getSolo = [&] { return std::stoi (plugin.parameterText ("Solo Band")); };

    editor.doubleClick (557, 318);
    ASSERT_EQ (getSolo(), 2);

    editor.idle (1000);
    editor.click (557, 318, Editor::right);
    editor.idle (300);
    editor.click (606, 405); // "Remove"
    editor.idle (300);
    EXPECT_EQ (plugin.parameterText ("Band 3 State"), "0");
    // Without this, the solo would go on for a band that no longer exists.
    EXPECT_EQ (getSolo(), -1);
}

TEST (TessalyWindow, HandlesStayClearOfTheButtons)
{
    Plugin plugin ("Tessaly");
    configure (plugin, peak (3, "60", "30"));
    Editor editor (plugin);

    // 30 dB would put the handle on the graph's top edge at y = 36, but it is held 35 pixels
    // lower, at 71.
    const auto x = (int) std::lround (Graph::x (60.0)), y = Graph::top + 25 + 10;
    editor.drag (x, y, x, y + 94);
    // 94 pixels are exactly 10 dB. They count from the real gain of 30, not from the 26.3 dB at
    // which the handle is shown, so 20 is left.
    EXPECT_NEAR (std::stod (plugin.parameterText ("Band 3 Gain")), 20.0, 0.01);
}

TEST (TessalyWindow, PopupsStandByTheirHandlesInsideTheWindow)
{
    // With room on both sides, the popup starts 174 pixels left of the handle: 557 - 174 = 383.
    // For the handle at 98 that would be -76, so it stops at 85, and at the right it stops at 567.
    // It opens above a handle that is low in the window.
    struct { const char *frequency, *gain; int handleX, handleY, popupX, popupY; } const cases[] = {
        { "1000", "0", 557, 318, 383, 447 },
        { "25", "0", 98, 318, 85, 447 },
        { "19000", "0", 919, 318, 567, 447 },
        { "1000", "-25", 557, 553, 383, 71 },
    };

    for (const auto& c : cases)
    {
        Plugin plugin ("Tessaly");
        configure (plugin, peak (3, c.frequency, c.gain));
        Editor editor (plugin);

        editor.click (c.handleX, c.handleY);
        const auto frequency = plugin.parameter ("Band 3 Frequency");

        // The first knob is where the popup should have it, and stays under the pointer while its band moves away.
        const auto x = c.popupX + 47, y = c.popupY + 64;
        // Drags towards the middle of the range, so that the frequency has room to change. A press
        // that misses the knob leaves it as it was.
        editor.drag (x, y, x + (frequency > 0.5f ? -60 : 60), y);
        const auto change = std::abs (plugin.parameter ("Band 3 Frequency") - frequency);
        EXPECT_GT (change, 0.1f) << c.frequency << " Hz, " << c.gain << " dB";
    }
}

TEST (TessalyWindow, ShowsSpectraBeforeAndBehindTheBands)
{
    Plugin plugin ("Tessaly");
    configure (plugin, peak (3, "1000", "12") + Settings { { "Output Gain", "-12" } }); // behind both
    Editor editor (plugin);

    // The two spectra are told apart by colour: violet for the one before the bands, blue for the
    // one behind them.
    const auto isViolet = [] (int r, int g, int) { return r > g + 5; };
    const auto isBlue = [] (int r, int g, int) { return g > r + 45; };

    for (auto [mode, showsBefore, showsAfter] : { std::tuple ("0", false, false), std::tuple ("1", true, false),
                                                  std::tuple ("2", false, true), std::tuple ("3", true, true) })
    {
        plugin.typeParameter ("Analyser Mode", mode);

        auto isBeforeDrawn = false, isAfterDrawn = false;

        // In the middle of a bin, at -36 dB before the band and at -24 behind it. Peaks fall soon unless the sound goes on, and
        // even so a picture may come late.
        for (int i = 0; i < 10; ++i)
        {
            for (int block = 0; block < 5; ++block)
            {
                // 85 whole periods fit into 4096 samples, so the blocks join without a break.
                // 0.01585 is -36 dB; the band adds 12, and the output gain must not show in either
                // spectrum.
                plugin.process (stereo (sine (85.0 * 48000.0 / 4096.0, 0.01585f, 4096)));
                editor.idle (15);
            }

            const auto window = editor.screenshot();
            const auto isDrawnAt = [&] (double db, auto isCurve)
            {
                // 0 dB is at the top of the graph and -60 dB is 20 pixels above its bottom, so -36
                // dB falls on row 362 and -24 dB on row 254.
                const auto row = (int) std::lround (Graph::top - db / 60.0 * (Graph::height - 20));
                return findCurve (window, 556, isCurve, row - 4, row + 4) > 0.0;
            };

            // One sighting in ten pictures is enough for a spectrum that should show, while one
            // that shouldn't must be missing from all ten.
            isBeforeDrawn |= isDrawnAt (-36.0, isViolet);
            isAfterDrawn |= isDrawnAt (-24.0, isBlue);
        }

        EXPECT_EQ (isBeforeDrawn, showsBefore) << mode;
        EXPECT_EQ (isAfterDrawn, showsAfter) << mode;
    }
}

TEST (TessalyWindow, ASpectrumIsDrawnWholeAndLeavesTheNumbersWhole)
{
    for (auto scale : { 1.25f, 1.5f })
    {
        Plugin plugin ("Tessaly");
        plugin.typeParameter ("Analyser Mode", "2");
        Editor editor (plugin, scale);

        // Without the title bar, where the program is marked as changed a little later
        const auto takeGraph = [&, top = (int) ((float) Graph::top * scale)]
        {
            // The screenshot is in scaled pixels, so the top edge is scaled as well.
            return editor.screenshot().crop (0, top, editor.width(), editor.height() - top);
        };

        const auto quiet = takeGraph();

        for (int i = 0; i < 10; ++i)
        {
            plugin.process (stereo (noise (0.5f, 4096)));
            editor.idle (50);
        }

        // A row between the lines of the grid, well below the spectrum
        const auto row = (int) ((560.0f - Graph::top) * scale), left = (int) (80.0f * scale), width = (int) (840.0f * scale);
        const auto playing = takeGraph();
        // At a scale of 1.25 the row is 1050 pixels wide, and more than 945 of them must have
        // changed. A spectrum with gaps in its area would fall short.
        EXPECT_GT (countDifferences (playing.crop (left, row, width, 1), quiet.crop (left, row, width, 1), 2), width * 9 / 10) << scale;

        // The spectrum sinks out of sight, which takes longer on a busy machine.
        auto differences = 5;
        // The count starts at 5 so that the loop runs at least once. It stops as soon as the graph
        // looks quiet again, or after 20 rounds.
        for (int i = 0; i < 20 && differences >= 5; ++i)
        {
            editor.idle (1000);
            differences = countDifferences (takeGraph(), quiet, 8);
        }

        // The whole graph is compared, numbers included, so traces that the spectrum left on them
        // would count.
        EXPECT_LT (differences, 5) << scale;
    }
}
