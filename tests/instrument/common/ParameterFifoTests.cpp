#include "instrument/common/ParameterFifo.h"

#include <gtest/gtest.h>
#include <array>
#include <thread>

namespace fennik
{

TEST (ParameterFifo, AFullQueueLosesItsOldestEntries)
{
    ParameterFifo fifo;
    ParameterFifoEntry entry;
    EXPECT_FALSE (fifo.take (entry));

    for (int i = 0; i < 40000; ++i)
        fifo.push ({ i, (float) i });

    for (int i = 40000 - 32767; i < 40000; ++i)
    {
        ASSERT_TRUE (fifo.take (entry));
        ASSERT_EQ (entry.id, i);
        ASSERT_EQ (entry.value, (float) i);
    }
    EXPECT_FALSE (fifo.take (entry));
}

TEST (ParameterFifo, SeveralThreadsPushWhileOneTakes)
{
    constexpr int numWriters = 3, entriesEach = 10000;
    ParameterFifo fifo;
    std::array<std::thread, numWriters> writers;
    for (int id = 0; id < numWriters; ++id)
        writers[(size_t) id] = std::thread ([&fifo, id] {
            for (int i = 0; i < entriesEach; ++i)
                fifo.push ({ id, (float) i });
        });

    std::array<int, numWriters> next {};
    for (int taken = 0; taken < numWriters * entriesEach;)
    {
        ParameterFifoEntry entry;
        if (! fifo.take (entry))
            continue;

        ASSERT_EQ (entry.value, (float) next[(size_t) entry.id]++);
        ++taken;
    }

    for (auto& writer : writers)
        writer.join();
}

} // namespace fennik
