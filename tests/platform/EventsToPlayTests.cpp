/*
 * One thread adds numbered events while the test's thread keeps taking them out, as a host's
 * threads might. Each event carries its number in deltaFrames, so a lost, repeated, torn or
 * misplaced one shows up as a mismatch with the running count.
 */
#include "platform/vst2/EventsToPlay.h"

#include <gtest/gtest.h>

#include <thread>

TEST (EventsToPlay, ArriveWholeAndInOrderFromAThreadBesideTheBlocks)
{
    constexpr int numEvents = 300000;
    corvane::EventsToPlay events (true);
    std::atomic<int> numArrived { 0 };

    std::thread keyboard ([&]
    {
        for (int i = 0; i < numEvents; ++i)
        {
            // Event 1000 may go when none has arrived, but 1001 has to wait for the first.
            while (i - numArrived > 1000) // as many as any block can have
                std::this_thread::yield();

            Vst2::VstMidiEvent event { Vst2::kVstMidiType, sizeof (event), i, 0, 0, 0, {}, 0, 0, 0, 0 };
            events.add ({ 1, 0, { reinterpret_cast<Vst2::VstEvent*> (&event) } });
        }
    });

    auto numWrong = 0;

    // The deadline turns a lost event into a failure instead of an endless loop.
    for (const auto end = std::chrono::steady_clock::now() + std::chrono::seconds (30);
         numArrived < numEvents && std::chrono::steady_clock::now() < end;)
        events.moveTo ([&] (auto& event) { numWrong += event.deltaFrames != numArrived++; });

    EXPECT_EQ (numArrived, numEvents);
    EXPECT_EQ (numWrong, 0);
    numArrived = numEvents; // lets the keyboard end
    keyboard.join();
}
