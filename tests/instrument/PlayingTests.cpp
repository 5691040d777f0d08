// What a musician hears, through the built plug-in.

#include "PlayedInstrument.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

class Playing : public testing::Test, protected PlayedInstrument {};

} // namespace

TEST_F (Playing, StartsNotesOnTheirSampleInAnyBlockSize)
{
    // Otherwise an oscillator goes on where its last note ended.
    sound().setPlainValue (SoundParameter::osc1StartPhase, 0.5);
    load();

    const auto playSomeNotes = [this] (const std::vector<int>& blockSizes)
    {
        plugin.stop();
        plugin.start (48000.0, 512);

        for (int i = 0; i < 12; ++i)
            plugin.queueNote (1000 + 2111 * i, 8000, 48 + 5 * i, 60 + 5 * i);

        return plugin.process (48000, {}, blockSizes).front();
    };

    const auto reference = playSomeNotes ({ 512 });
    EXPECT_EQ (host::peak (host::slice (reference, 0, 1000)), 0.0f);
    EXPECT_GT (host::peak (host::slice (reference, 1000, 10)), 0.0f);
    EXPECT_GT (host::peak (reference), 0.1f);

    for (const auto& blockSizes : std::vector<std::vector<int>> { { 64 }, { 97 }, { 1, 15, 16, 17, 500 } })
        EXPECT_LT (host::maxDifference (playSomeNotes (blockSizes), reference), 1e-4f) << blockSizes.front();

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());
}
