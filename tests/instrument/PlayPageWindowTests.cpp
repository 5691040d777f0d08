/*
 * Drags four knobs of the plug-in's editor at fixed pixels and checks that the host parameter of
 * each one's name follows.
 */
#include "tests/host/Editor.h"
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <cmath>

TEST (PlayPage, KnobsMoveTheHostParametersThatTheyName)
{
    host::Plugin plugin ("Fennik");
    host::Editor editor (plugin);

    const struct
    {
        int x, y;
        const char* name;
    } knobs[] { { 1131, 180, "LFO 1 Level" }, { 1217, 180, "LFO 1 Pos" }, { 1131, 282, "LFO 2 Level" }, { 1217, 282, "LFO 2 Pos" } };

    for (const auto& [x, y, name] : knobs)
    {
        const auto before = plugin.parameter (name);
        // Away from the nearer end, so that there is room to move: from 0.8 it drags down, from
        // 0.5 up.
        editor.drag (x, y, x, y + (before > 0.5f ? 30 : -30));
        EXPECT_GT (std::abs (plugin.parameter (name) - before), 0.05f) << name;
    }
}
