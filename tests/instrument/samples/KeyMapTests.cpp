/*
 * Checks that a key map gives back, for a key and a velocity, the thing added last over that spot,
 * or nothing where none was added.
 */
#include "instrument/samples/KeyMap.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (KeyMap, LaterThingsTakeThePlaceOfEarlierOnes)
{
    struct Added
    {
        int lowVelocity, highVelocity, thing;
    };

    struct Case
    {
        std::vector<Added> added;
        std::vector<std::pair<int, int>> expected; ///< velocity and thing
    };

    constexpr auto none = KeyMap::nothing;

    // In the sixth case 2 is laid over 32 to 70, so 0 keeps 1 to 31 and 1 keeps 71 to 127: both
    // neighbours are cut, not removed.
    const Case cases[] {
        { {}, { { 0, none }, { 127, none } } },
        { { { 1, 127, 0 } }, { { 0, none }, { 1, 0 }, { 127, 0 } } },
        { { { 1, 63, 0 }, { 64, 127, 1 } }, { { 63, 0 }, { 64, 1 }, { 127, 1 } } },
        { { { 64, 127, 1 }, { 1, 63, 0 } }, { { 63, 0 }, { 64, 1 } } },
        { { { 1, 127, 0 }, { 64, 96, 1 } }, { { 63, 0 }, { 64, 1 }, { 127, 1 } } },
        { { { 1, 63, 0 }, { 64, 127, 1 }, { 32, 70, 2 } }, { { 31, 0 }, { 32, 2 }, { 70, 2 }, { 71, 1 } } },
        { { { 1, 127, 0 }, { 1, 127, 1 } }, { { 1, 1 }, { 127, 1 } } },
    };

    for (auto& c : cases)
    {
        KeyMap map;

        for (auto& a : c.added)
            map.add (60, 60, a.lowVelocity, a.highVelocity, a.thing);

        for (auto& [velocity, thing] : c.expected)
            EXPECT_EQ (map.get (60, velocity), thing) << "case " << &c - cases << ", velocity " << velocity;
    }
}

TEST (KeyMap, KeysBeyondTheKeyboardDontCount)
{
    KeyMap map;
    // Keys are cut to 0 to 127, and a range that runs backwards, as 10 to 5 does, adds nothing: at
    // key 7 thing 3 stays.
    map.add (-5, 200, 0, 127, 3);
    map.add (10, 5, 0, 127, 4);

    EXPECT_EQ (map.get (0, 64), 3);
    EXPECT_EQ (map.get (7, 64), 3);
    EXPECT_EQ (map.get (127, 64), 3);
    EXPECT_EQ (map.getThings(), std::set<int> { 3 });
}
