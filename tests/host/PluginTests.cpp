/*
 * Drives the test synth through Plugin: one test compares its sound with a computed sine, the
 * other makes it misbehave and checks which faults its audio calls report.
 */
#include "tests/host/Plugin.h"
#include "tests/host/RealtimeWatch.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace host;

TEST (Plugin, AnInstrumentPlaysItsNotesWhenTheyAreDue)
{
    Plugin synth (TEST_SYNTH);
    EXPECT_TRUE (synth.isInstrument());

    // Key 69 is 440 Hz and velocity 127 full level. Starting at 1000 and lasting 24000 samples,
    // the note ends at 25000, with silence on both sides.
    synth.queueNote (1000, 24000, 69, 127);
    const auto sound = synth.process (48000, {}, { 64, 1000 }).at (1);

    EXPECT_EQ (peak (slice (sound, 0, 1000)), 0.0f);
    EXPECT_LT (maxDifference (slice (sound, 1000, 24000), sine (440.0, 1.0f, 24000)), 1.0e-3f);
    EXPECT_EQ (peak (slice (sound, 25000)), 0.0f);
}

TEST (Plugin, AudioCallsAreWatchedWithTheThreadsThatTheyWaitFor)
{
    if (! RealtimeWatch::canSee())
        GTEST_SKIP() << "a sanitizer stands in the way";

    const std::pair<const char*, const char*> cases[] {
        { "None", "" },
        { "Allocates", "malloc" },
        { "Waits for a worker that allocates", "malloc" },
        { "Waits for a worker that reads a file", "fopen" },
    };

    for (auto& [fault, expected] : cases)
    {
        Plugin synth (TEST_SYNTH);
        synth.followsWorkers = true;
        synth.typeParameter ("Fault", fault);
        synth.process (4800);

        // Compares beginnings, as places follow the name. An empty expected text matches any
        // fault, so "None" passes only without faults.
        const auto isExpected = [start = std::string (expected)] (auto& found) { return found.compare (0, start.size(), start) == 0; };
        EXPECT_EQ (std::any_of (synth.audioFaults().begin(), synth.audioFaults().end(), isExpected), *expected != 0) << fault;
    }
}
