/*
 * Drags and clicks in the windows of two delays and checks which parameters the host hears about.
 * What the drags leave in one plugin is then set from the host's side in a second one, whose
 * window must redraw at the same places. Further tests hold keys while dragging and click without
 * moving.
 */
#include "tests/host/Editor.h"
#include "tests/host/Gestures.h"

#include <cmath>

using namespace host;

namespace
{

struct Drag
{
    const char* what;
    int fromX, fromY, toX, toY;
    std::set<std::string> parameters;
};

// The second plugin gets the values that stand after the whole list of drags, so a control that is
// dragged back later would show no change here.
void expectDragsAndTheirReflection (const std::string& name, const std::vector<Drag>& drags)
{
    Plugin plugin (name), automated (name);

    {
        Editor editor (plugin);

        for (auto& drag : drags)
        {
            SCOPED_TRACE (name + ": " + drag.what);
            editor.drag (drag.fromX, drag.fromY, drag.toX, drag.toY);
            expectGestures (plugin, drag.parameters);
        }
    }

    // What the host changes shows where the user would have changed it.
    Editor editor (automated);
    // The pointer rests at the left edge, away from the places that are photographed.
    editor.moveTo (5, 300);

    for (auto& drag : drags)
    {
        // A square of 40 pixels around the point where the drag began, taken anew with each call.
        const auto getControl = [&] { return editor.screenshot().crop (drag.fromX - 20, drag.fromY - 20, 40, 40); };
        const auto before = getControl();

        for (auto& parameter : drag.parameters)
            automated.setParameter (parameter, plugin.parameter (parameter));

        editor.idle (100);
        EXPECT_GT (countDifferences (before, getControl()), 20) << name << ": " << drag.what;
    }
}

} // namespace

TEST (EchoWindow, EveryControlIsOneGestureAndFollowsTheHost)
{
    // A drag that ends where it began is a click, as for Sync. One drag of the time may change
    // both note and offset.
    expectDragsAndTheirReflection ("Ostrand", {
        { "input", 140, 156, 140, 126, { "Input" } },
        { "time", 210, 345, 210, 305, { "Note Delay", "Note Offset" } },
        { "sync", 210, 490, 210, 490, { "Sync" } },
        { "low cut", 95, 597, 150, 597, { "Low Cut" } },
        { "wow", 420, 262, 420, 242, { "Wow Int" } },
        { "dry", 560, 552, 560, 532, { "Dry" } },
    });

    expectDragsAndTheirReflection ("Pellory", {
        { "left time", 210, 175, 210, 135, { "L Note Delay", "L Note Offset" } },
        { "right time", 490, 175, 490, 135, { "R Note Delay", "R Note Offset" } },
        { "right high cut", 605, 342, 560, 342, { "R High Cut" } },
        { "the number of the left low cut", 105, 309, 125, 309, { "L Low Cut" } },
        { "the number of the left high cut", 305, 309, 285, 309, { "L High Cut" } },
        { "what the left side keeps", 140, 448, 140, 428, { "L Feedback" } },
        { "what the left side sends to the right", 280, 448, 280, 428, { "R Cross FB" } },
        { "left pan", 95, 597, 150, 597, { "L Pan" } },
        { "sync", 700, 135, 700, 135, { "Sync" } },
    });
}

TEST (EchoWindow, TheCutsMoveFinelyWithCtrlAndTogetherWithShift)
{
    Plugin plugin ("Ostrand");
    Editor editor (plugin);
    plugin.setParameter ("Low Cut", 0.3f);
    plugin.setParameter ("High Cut", 0.6f);
    editor.idle (100);

    // The thumbs' way is 215 pixels long, and a quarter of the range takes half of it.
    const auto dragLowCut = [&] (const char* key)
    {
        // A value of 0.3 puts the thumb at 103 + 215 x 0.548, which is 221.
        const auto x = 103 + (int) std::lround (215.0f * std::sqrt (plugin.parameter ("Low Cut")));
        const auto before = plugin.parameter ("Low Cut");
        editor.holdKey (key);
        editor.drag (x, 597, x + 43, 597);
        editor.releaseKey (key);
        return plugin.parameter ("Low Cut") - before;
    };

    // 43 pixels are a fifth of the way. With Ctrl a tenth of that counts: (0.548 + 0.02)² is
    // 0.3223.
    EXPECT_NEAR (dragLowCut ("ctrl"), 0.0223f, 0.002f);
    EXPECT_NEAR (plugin.parameter ("High Cut"), 0.6f, 0.001f);

    // From there the full fifth leads to (0.568 + 0.2)² = 0.589. The other cut moves by the same
    // value, not by the same number of pixels.
    EXPECT_NEAR (dragLowCut ("shift"), 0.267f, 0.03f);
    EXPECT_NEAR (plugin.parameter ("High Cut"), 0.867f, 0.03f);
}

TEST (EchoWindow, AClickOnTheDelayLeavesItsNote)
{
    Plugin plugin ("Ostrand");
    // A quarter times 1.76 is as long as a half times 0.88, so a click that worked the time out
    // again could end at another note.
    plugin.typeParameter ("Note Delay", "Quarter");
    plugin.typeParameter ("Note Offset", "1.76");
    Editor editor (plugin);
    // Only calls that come from the click may count below.
    plugin.clearHostCalls();

    editor.click (210, 345);
    EXPECT_TRUE (plugin.hostCalls().empty());
    EXPECT_EQ (plugin.parameterText ("Note Delay"), "Quarter");
}
