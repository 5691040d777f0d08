/*
 * Checks the Halvane editor by comparing screenshots of two of its areas, the waterfall and the
 * tail. The pictures follow a parameter change with some delay, so becomesTrue alternates between
 * looking and letting the editor idle. The reference pictures come from a second plugin that had
 * its settings before its editor opened.
 */
#include "tests/host/Editor.h"
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <functional>

using namespace host;

namespace
{

// Each control listed here has to change both views, as the test below demands it one by one.
constexpr const char* parameters[] { "Damping", "Density", "Bandwidth", "Decay", "Predelay", "Size",
                                     "Early/Late Mix", "Mix", "Gain" };

struct Views
{
    explicit Views (Editor& editor)
    {
        // Both areas come from one screenshot, so they show the same moment. The numbers are tied
        // to the window's layout.
        const auto window = editor.screenshot();
        waterfall = window.crop (72, 38, 869, 186);
        tail = window.crop (72, 369, 869, 48);
    }

    Image waterfall, tail;
};

/** Edges may come out a shade different when more than the view is drawn. */
bool isSame (const Image& a, const Image& b) { return countDifferences (a, b) < 200; }

/** Gives the rendering the time it needs, within reason. */
bool becomesTrue (Editor& editor, const std::function<bool()>& condition)
{
    for (int i = 0; i < 100; ++i)
    {
        if (condition())
            return true;

        editor.idle (100);
    }

    return false;
}

} // namespace

TEST (HalvaneWindow, ShowsTheResponseToTheLastSettings)
{
    const auto setAll = [] (Plugin& plugin, float value)
    {
        for (auto* parameter : parameters)
            plugin.setParameter (parameter, value);
    };

    // Plugin and editor are gone when this returns; only the pictures remain.
    const auto expected = [&]
    {
        Plugin plugin ("Halvane");
        setAll (plugin, 0.6f);
        Editor editor (plugin);
        editor.idle (1000);
        return Views (editor);
    }();

    Plugin plugin ("Halvane");
    Editor editor (plugin);

    // Changes arrive while earlier ones are being rendered
    for (int i = 1; i <= 60; ++i)
    {
        // The last round sets 60 / 100 = 0.6, the reference's value, so a picture left over from
        // an earlier round would fail.
        setAll (plugin, (float) i / 100.0f);
        editor.idle (i % 20);
    }

    EXPECT_TRUE (becomesTrue (editor, [&]
    {
        const Views views (editor);
        return isSame (views.waterfall, expected.waterfall) && isSame (views.tail, expected.tail);
    }));

    for (auto* parameter : parameters)
    {
        // Earlier controls stay at 0.2, so each picture is compared with the one just before its
        // own change.
        const Views before (editor);
        plugin.setParameter (parameter, 0.2f);

        EXPECT_TRUE (becomesTrue (editor, [&]
        {
            const Views views (editor);
            return ! isSame (views.waterfall, before.waterfall) && ! isSame (views.tail, before.tail);
        })) << parameter;
    }
}

TEST (HalvaneWindow, ClosesInTheMiddleOfARendering)
{
    for (int i = 0; i < 20; ++i)
    {
        Plugin plugin ("Halvane");
        plugin.setParameter ("Decay", 1.0f);
        Editor editor (plugin);
        plugin.setParameter ("Size", 1.0f);
        // Waits from 10 to 86, so the closing falls at different points of the work. The editor is
        // destroyed before the plugin, being declared after it.
        editor.idle (10 + 4 * i);
    }
}
