#include "instrument/common/HandOver.h"
#include <gtest/gtest.h>
#include <thread>

using fennik::HandOver;

namespace
{

struct Thing
{
    explicit Thing (int n) : number (n)    { ++alive; }

    ~Thing()
    {
        --alive;
        freedOnAudioThread = freedOnAudioThread || std::this_thread::get_id() == audioThread;
    }

    int number;
    static inline std::atomic<int> alive { 0 };
    static inline std::thread::id audioThread;
    static inline std::atomic<bool> freedOnAudioThread { false };
};

} // namespace

TEST (HandOver, GivesTheLastOfferAndKeepsThePreviousOneUntilItIsCollected)
{
    {
        HandOver<Thing> things;
        EXPECT_FALSE (things.take());
        EXPECT_EQ (things.get(), nullptr);

        things.offer (std::make_unique<Thing> (1));
        things.offer (std::make_unique<Thing> (2));
        EXPECT_EQ (Thing::alive, 1);
        EXPECT_EQ (things.get(), nullptr);
        EXPECT_TRUE (things.take());
        EXPECT_FALSE (things.take());
        EXPECT_EQ (things.get()->number, 2);

        auto* previous = things.get();
        things.offer (nullptr);
        EXPECT_TRUE (things.take());
        EXPECT_EQ (things.get(), nullptr);
        EXPECT_EQ (previous->number, 2);
        things.collect();
        EXPECT_EQ (Thing::alive, 0);

        things.offer (std::make_unique<Thing> (3));
        things.take();
        things.offer (std::make_unique<Thing> (4));
    }

    EXPECT_EQ (Thing::alive, 0);
}

TEST (HandOver, NeverFreesOnTheAudioThread)
{
    constexpr int last = 20000;
    HandOver<Thing> things;

    std::thread audio ([&things]
    {
        Thing::audioThread = std::this_thread::get_id();

        for (int newest = 0; newest < last;)
        {
            if (things.take())
            {
                EXPECT_GT (things.get()->number, newest);
                newest = things.get()->number;
            }
        }
    });

    for (int n = 1; n <= last; ++n)
    {
        things.offer (std::make_unique<Thing> (n));
        things.collect();
    }

    audio.join();
    things.collect();
    EXPECT_EQ (Thing::alive, 1);
    EXPECT_FALSE (Thing::freedOnAudioThread);
}
