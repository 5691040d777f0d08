#include "instrument/engine/MixerThreadPool.h"

#include <gtest/gtest.h>

#include <algorithm>

using fennik::MixerThreadPool;

TEST (MixerThreadPool, DoesEveryTaskOnceBeforeItReturns)
{
    for (const int numThreads : { 0, 1, 7 })
    {
        MixerThreadPool pool (numThreads);

        // Short jobs in quick succession, so that workers come late to one and find the next.
        for (int job = 0; job < 5000; ++job)
        {
            std::vector<int> timesDone ((std::size_t) (1 + job % 9));
            pool.run ((int) timesDone.size(), numThreads, [&] (int index) { ++timesDone[(std::size_t) index]; });
            ASSERT_EQ (std::count (timesDone.begin(), timesDone.end(), 1), (int) timesDone.size()) << numThreads << " " << job;
        }
    }
}
