/*
 * Checks that MIDIMap keeps targets and controllers, given as channel and number, in pairs: a new
 * assignment undoes the old one on either side, and calls without effect leave the changed flag
 * alone.
 */
#include "instrument/engine/MIDIMap.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (MIDIMap, GivesATargetOneControllerAndAControllerOneTarget)
{
    MIDIMap map;
    map.setNumTargets (3);
    map.assign (0, { 1, 10 });
    map.assign (0, { 1, 7 });
    EXPECT_EQ (map.getTarget ({ 1, 7 }), 0);
    EXPECT_EQ (map.getTarget ({ 1, 10 }), std::nullopt);

    map.assign (2, { 1, 7 });
    EXPECT_EQ (map.getTarget ({ 1, 7 }), 2);
    EXPECT_EQ (map.getController (0), std::nullopt);
    EXPECT_TRUE (map.hasChanged());

    map.setChanged (false);
    map.clearTarget (0);
    // Target 0 has already lost its controller, target 3 is past the last one, 2, and channels end
    // at 15.
    map.assign (3, { 1, 7 });
    map.assign (1, { 16, 7 });
    EXPECT_FALSE (map.hasChanged());

    map.clearTarget (2);
    EXPECT_EQ (map.getTarget ({ 1, 7 }), std::nullopt);
    EXPECT_TRUE (map.hasChanged());
}

TEST (MIDIMap, KeepsControllersThatAreTaken)
{
    MIDIMap map;
    map.setNumTargets (2);
    map.assign (0, { 3, 64 });
    // The corners may come in either order, and channel 20 reaches past the last. This blocks
    // numbers 60 to 70 on channels 3 to 15 and drops what was assigned there.
    map.setRangeAvailable ({ 20, 70 }, { 3, 60 }, false);
    EXPECT_EQ (map.getController (0), std::nullopt);

    for (auto [controller, isAvailable] : std::initializer_list<std::pair<MIDIMap::Controller, bool>> {
             { { 2, 64 }, true }, { { 3, 60 }, false }, { { 15, 70 }, false }, { { 15, 71 }, true } })
    {
        map.assign (1, controller);
        EXPECT_EQ (map.getTarget (controller).has_value(), isAvailable) << controller.channel << ' ' << controller.number;
        map.clearAllAssignments();
        EXPECT_EQ (map.isAvailable (controller), isAvailable);
    }
}
