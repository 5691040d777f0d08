#include "FilterWindow.h"

#include <gtest/gtest.h>

using namespace host;

TEST (VarnetWindow, DrawsEachBandAsItsOutputsSound)
{
    Plugin plugin ("Varnet");
    configure (plugin, { { "Band 1 Gain", "6" }, { "Band 1 Q", "0.7" }, { "Band 2 State", "0" }, { "Band 3 State", "0" },
                         { "Analyser Mode", "0" } });
    Editor editor (plugin);

    // Odd orders run as the next even one: 3 as 24 dB/Octave.
    for (auto order : { 2, 3, 10 })
    {
        plugin.setParameter ("Band 1 Slope", (float) (order - 2) / 8.0f);
        plugin.process (stereo (silence (4800)));
        editor.idle (100);
        const auto window = editor.screenshot();

        for (int column : { 300, 330, 385, 410 })
        {
            const auto drawn = findCurve (window, column, [] (int r, int, int b) { return r > b + 60; });
            const auto gain = measureGain (plugin, Graph::frequencyAt (column + 0.5), 0);
            EXPECT_NEAR (drawn, Graph::y (gain), 1.5) << column << " with order " << order;
        }
    }
}

TEST (VarnetWindow, NamesTheSlopeThatRuns)
{
    Plugin plugin ("Varnet");
    Editor editor (plugin);
    editor.click (357, 318); // opens band 1's popup, with its list on the right

    const auto showList = [&] (int order)
    {
        plugin.setParameter ("Band 1 Slope", (float) (order - 2) / 8.0f);
        editor.idle (100);
        return editor.screenshot().crop (440, 500, 80, 24);
    };

    const auto at24 = showList (3);
    EXPECT_EQ (countDifferences (at24, showList (4)), 0);
    EXPECT_GT (countDifferences (at24, showList (5)), 0);
    EXPECT_GT (countDifferences (at24, showList (2)), 0);

    // The menu of a handle has the same list.
    editor.click (357, 318, Editor::right);
    editor.idle (300);
    editor.moveTo (380, 352);
    editor.idle (500);
    editor.click (460, 352 + 2 * 22); // 36dB/Octave
    editor.idle (100);
    EXPECT_EQ (plugin.parameterText ("Band 1 Slope"), "36 dB/Oct");
}

TEST (VarnetWindow, ButtonsSwitchBands)
{
    Plugin plugin ("Varnet");
    Editor editor (plugin);
    const auto getState = [&] { return std::stoi (plugin.parameterText ("Band 2 State")); };

    editor.click (129, 53);
    EXPECT_EQ (getState(), 2);
    editor.click (129, 53);
    EXPECT_EQ (getState(), 1);

    // A band that was removed comes back with its settings, and off at first.
    plugin.typeParameter ("Band 2 State", "0");
    editor.idle();
    editor.click (129, 53);
    EXPECT_EQ (getState(), 2);
}

TEST (VarnetWindow, EachMeterShowsItsOwnOutput)
{
    Plugin plugin ("Varnet");
    Editor editor (plugin);
    plugin.process ({ silence (4800), noise (0.5f, 4800) });
    editor.idle (100);
    const auto window = editor.screenshot();

    // Near the lower ends of the meters at the right
    for (int band : { 0, 1, 2 })
        for (int side : { 0, 1 })
            EXPECT_EQ ((window.at (968 + 15 * side, 205 + 188 * band) >> 8 & 255) > 0x80, side == 1) << "band " << band + 1 << ", side " << side;
}
