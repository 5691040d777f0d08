/*
 * Times some work and the reference loop in turn on the same thread, keeps the shortest time of
 * each and returns the ratio, so that the processor's speed largely cancels out. A whole second
 * goes through the same block loop on both sides, while a single block is timed by itself and
 * scaled up. Filter states and devices run on from round to round; only prepare() starts anything
 * afresh.
 */
#include "Cost.h"
#include "ReferenceLoop.h"

#include <algorithm>
#include <ctime>
#include <limits>
#include <random>
#include <vector>

namespace
{

/** Processor time of this thread, which other programs can't lengthen by much. */
double now()
{
    timespec time;
    clock_gettime (CLOCK_THREAD_CPUTIME_ID, &time);
    return (double) time.tv_sec + 1e-9 * (double) time.tv_nsec;
}

std::vector<float> noise()
{
    std::minstd_rand generator;
    std::uniform_real_distribution<float> sample (-0.25f, 0.25f);
    std::vector<float> result (benchmarkSampleRate);
    std::generate (result.begin(), result.end(), [&] { return sample (generator); });
    return result;
}

template <class Block>
double secondsFor (Block&& processBlock)
{
    const auto start = now();

    // Only whole blocks run: 48000 / 512 is 93.75, so there are 93, the last at position 47104. No
    // position lets a block read past the second.
    for (int position = 0; position + benchmarkBlockSize <= benchmarkSampleRate; position += benchmarkBlockSize)
        processBlock (position);

    return now() - start;
}

class Reference
{
public:
    double secondsForASecond()
    {
        return secondsFor ([&] (int position)
        {
            // The loop works in place, so it needs a fresh copy each time or it would filter its
            // own output again and again. The copying counts as part of the reference.
            for (auto* channel : { left, right })
                std::copy_n (input.begin() + position, benchmarkBlockSize, channel);

            loop.process (left, right, benchmarkBlockSize);
        });
    }

private:
    const std::vector<float> input = noise();
    float left[benchmarkBlockSize], right[benchmarkBlockSize];
    ReferenceLoop loop;
};

} // namespace

/** The fastest of many short runs in turn with the reference loop: only undisturbed ones count. */
double costOfASecond (const std::function<void (int position)>& processBlock)
{
    constexpr int rounds = 100;
    Reference reference;
    auto fastest = std::numeric_limits<double>::max(), fastestReference = fastest;

    for (int round = 0; round < rounds; ++round)
    {
        fastestReference = std::min (fastestReference, reference.secondsForASecond());
        fastest = std::min (fastest, secondsFor (processBlock));
    }

    return fastest / fastestReference;
}

double costOfABlock (const std::function<void()>& prepare, const std::function<void()>& processBlock)
{
    constexpr int rounds = 10;
    Reference reference;
    auto fastest = std::numeric_limits<double>::max(), fastestReference = fastest;

    for (int round = 0; round < rounds; ++round)
    {
        prepare();
        fastestReference = std::min (fastestReference, reference.secondsForASecond());
        // The clock starts only here, so neither prepare() nor the reference is in the block's
        // time.
        const auto start = now();
        processBlock();
        fastest = std::min (fastest, now() - start);
    }

    // The reference ran for a second but the work for one block, hence the factor 93.75: a block
    // that takes a hundredth of the reference's time costs about 0.94. Evaluated from the left,
    // all of it is in double and nothing is cut to 93.
    return fastest / fastestReference * benchmarkSampleRate / benchmarkBlockSize;
}
