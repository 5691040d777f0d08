/*
 * Runs single modifiers step by step at a fixed rate and compares what they give with calculated
 * numbers. Probe keeps a modifier together with the line it delays with, so calls on the same
 * probe continue one another. The arithmetic cases take a new probe each time, while filters,
 * ramps, sampling and delays are tested through what they remember between steps.
 */
#include "instrument/engine/Modifier.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace fennik;
using Operation = Modifier::Operation;

namespace
{

/** 44.1 kHz and 120 beats a minute */
constexpr Modifier::Time passing { 2756.25f, 48.0f / 2756.25f };

class Probe
{
public:
    explicit Probe (Operation operation, std::size_t lineLength = 16384) : line (lineLength, 9.0f)
    {
        // The modifier works in the vector's own memory, which therefore may not be resized
        // afterwards.
        modifier.start (operation, { line.data(), line.size() });
    }

    float operator() (float a, float b, int numSteps = 1)
    {
        float result = 0.0f;

        while (--numSteps >= 0)
            result = modifier.process (a, b, passing);

        return result;
    }

private:
    std::vector<float> line; ///< with what an earlier note left there
    Modifier modifier;
};

} // namespace

TEST (Modifier, CombinesTwoValues)
{
    struct Case
    {
        // A plain number, so that the table can also hold 30, which is expected to multiply as 0
        // and 16 do.
        int operation;
        float a, b, result;
    };

    const Case cases[] {
        { 0, 0.5f, -0.5f, -0.25f },  { 1, 0.3f, -0.2f, -0.2f },   { 2, 0.3f, -0.2f, 0.3f },    { 3, 0.3f, -0.1f, 0.1f },
        { 4, -0.7f, 0.1f, 0.7f },    { 5, 0.2f, 0.5f, 0.8f },     { 5, 0.8f, 0.5f, 0.8f },     { 6, -1.0f, 0.0f, 0.0f },
        { 6, 0.5f, 0.0f, 0.75f },    { 7, 0.3f, 0.5f, 0.0f },     { 7, 0.3f, 0.3f, 1.0f },     { 8, 1.0f, 0.0f, 1.0f },
        { 8, -0.5f, 0.0f, -0.1f },   { 9, 0.0f, 0.0f, -0.0001f }, { 9, 1.0f, 0.0f, 1.0028f },  { 9, -0.1f, 0.0f, -0.5014f },
        { 10, -0.5f, 0.0f, -0.25f }, { 11, -0.5f, 0.0f, -0.125f }, { 12, 0.33f, 0.04f, 0.25f }, { 12, 0.33f, 0.0f, 0.0f },
        { 12, 0.33f, -2.0f, 0.33f }, { 13, 0.25f, 0.0f, 0.75f },  { 13, -0.25f, 0.0f, -0.75f }, { 13, 0.0f, 0.0f, 1.0f },
        { 14, 0.4f, 0.5f, 0.0f },    { 14, 0.6f, 0.5f, 0.6f },    { 15, 0.5f, 0.01f, 0.5f },   { 15, -0.5f, 1.0f, -1.0f },
        { 16, 0.5f, 0.5f, 0.25f },   { 30, 0.5f, 0.5f, 0.25f },
    };

    for (const auto& c : cases)
        EXPECT_NEAR (Probe ((Operation) c.operation) (c.a, c.b), c.result, 1e-4f) << c.operation << ": " << c.a << ", " << c.b;
}

TEST (Modifier, SmoothsAndRises)
{
    // With b = 0, a filter's cutoff is 27.5 Hz, which counts as a part of the sample rate.
    Probe filter (Operation::filter);
    const auto part = 27.5f / 44100.0f;
    EXPECT_NEAR (filter (1.0f, 0.0f), part, 1e-6f);
    // With the step before, these are 1000 steps towards 1. About 0.536 of the way is left, so the
    // filter is at 0.464.
    EXPECT_NEAR (filter (1.0f, 0.0f, 999), 1.0f - std::pow (1.0f - part, 1000.0f), 1e-4f);
    EXPECT_EQ (filter (0.25f, 1.0f), 0.25f) << "open";

    // b = 0.3 takes 0.486 seconds from 0 to 1, or 1339.5 steps.
    Probe lag (Operation::lag), ramp (Operation::ramp);
    EXPECT_NEAR (lag (0.5f, 0.3f, 500), 500.0f / 1339.5f, 1e-3f);
    // The way to 0.5 takes about 670 steps, and 1000 have passed.
    EXPECT_EQ (lag (0.5f, 0.3f, 500), 0.5f) << "it stays where it wanted to go";
    EXPECT_NEAR (lag (-0.5f, 0.3f, 200), 0.5f - 200.0f / 1339.5f, 1e-3f);
    // With b = 0 it arrives in a single step.
    EXPECT_EQ (lag (0.7f, 0.0f), 0.7f);

    // A negative b rises as fast as its positive counterpart.
    EXPECT_NEAR (ramp (0.1f, -0.3f, 1000), 1000.0f / 1339.5f, 1e-3f);
    // 2000 steps in all are more than 1339.5, so it has reached the top and stays.
    EXPECT_EQ (ramp (0.1f, 0.3f, 1000), 1.0f);
    // An input of 0 sets the ramp back at once.
    EXPECT_EQ (ramp (0.0f, 0.3f), 0.0f);
}

TEST (Modifier, SamplesAtItsRate)
{
    // b = 0.5 is 1 Hz; a row of the clock's table is a beat of half a second, or 1378.125 steps.
    struct Case
    {
        Operation operation;
        float b, stepsPerSample;
    };

    for (const auto& c : { Case { Operation::sampleAndHold, 0.5f, 2756.25f }, Case { Operation::sampleAndHold, -0.5f, 2756.25f },
                           Case { Operation::sampleAndHoldClocked, 6.5f / 36.0f, 1378.125f } })
    {
        Probe hold (c.operation);
        int numSamples = 0;
        float last = -1.0f;

        for (int step = 0; step < 100000; ++step)
        {
            // The input is the number of the step, so the output tells when it was sampled.
            const auto value = hold ((float) step, c.b);

            if (value == last)
                continue;

            EXPECT_EQ (value, (float) step);
            // Errors may not add up: 36 periods end at step 99225, while periods cut to 2756 steps
            // would be 9 steps early by then.
            EXPECT_NEAR (value, (float) numSamples * c.stepsPerSample, 1.5f) << "it keeps the time, though steps don't fit";
            last = value;
            ++numSamples;
        }

        // The sample at step 0 counts as well, so 36.3 periods give 37 samples.
        EXPECT_NEAR (numSamples, 100000.0f / c.stepsPerSample, 1.1f);
    }
}

TEST (Modifier, DelaysUpToTheLengthOfItsLine)
{
    struct Case
    {
        Operation operation;
        float b;
        // The delay expected: b = 1 is a second or 2756 steps, b = 0.5 a quarter of that, 689. The
        // clocked 0 gets 16383, one less than the line's length.
        int steps;
    };

    for (const auto& c : { Case { Operation::delay, 0.0f, 0 }, Case { Operation::delay, 0.5f, 689 }, Case { Operation::delay, 1.0f, 2756 },
                           Case { Operation::delayClocked, 6.5f / 36.0f, 1378 }, Case { Operation::delayClocked, 0.0f, 16383 } })
    {
        Probe delay (c.operation);

        // Goes round the line more than twice. Until the delay has passed, 0 must come out and not
        // the 9 that the line was filled with.
        for (int step = 0; step < 40000; ++step)
            ASSERT_EQ (delay ((float) step, c.b), (float) std::max (0, step - c.steps)) << c.b << ", step " << step;
    }

    Modifier withoutLine;
    withoutLine.start (Operation::delay, {});
    EXPECT_EQ (withoutLine.process (0.5f, 1.0f, passing), 0.5f);
}
