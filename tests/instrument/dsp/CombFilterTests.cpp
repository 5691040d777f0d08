/*
 * Checks the comb's echoes, its tuning between whole samples, the limit on its feedback, its
 * sweeps and its treatment of bad samples. The output is the input plus the delayed sound, and the
 * feedback decides how much of that sound enters the delay line again. Combs are made with a delay
 * counted in samples and then process a buffer in place, block by block, as their state carries
 * over.
 */
#include "instrument/dsp/CombFilter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>

using namespace fennik;

namespace
{

std::unique_ptr<CombFilter> makeComb (float delay, float feedback)
{
    auto comb = std::make_unique<CombFilter>();
    comb->setParameter (CombFilter::tuning, 2.0f / delay);
    comb->setParameter (CombFilter::feedback, feedback);
    return comb;
}

void process (CombFilter& comb, std::vector<float>& samples, size_t blockSize = 16)
{
    for (size_t i = 0; i < samples.size(); i += blockSize)
        comb.processChannel (&samples[i], &samples[i], std::min (blockSize, samples.size() - i));
}

std::vector<float> impulse (size_t length)
{
    std::vector<float> result (length);
    // Half scale stays below the level of 1 to which the feedback is limited.
    result[0] = 0.5f;
    return result;
}

} // namespace

TEST (CombFilter, RepeatsItselfAfterItsDelay)
{
    const struct
    {
        float delay, feedback;
        // A delay of 1 is raised to 2, and 1e9 is cut to 16383. Twice the longest, 32766, still
        // fits into the 40000 samples played.
        size_t firstEcho;
        float gain; ///< from one echo to the next
    } cases[] { { 200.0f, 0.5f, 200, 0.0f },        { 200.0f, 1.0f, 200, 1.0f }, { 200.0f, 0.0f, 200, -1.0f },   { 200.0f, 0.75f, 200, 0.9375f },
                { 200.0f, 0.25f, 200, -0.9375f }, { 1.0f, 0.75f, 2, 0.9375f }, { 1e9f, 0.75f, 16383, 0.9375f } };

    for (auto& c : cases)
    {
        auto samples = impulse (40000);
        process (*makeComb (c.delay, c.feedback), samples);

        EXPECT_EQ (samples[0], 0.5f);
        EXPECT_EQ (std::count_if (&samples[1], &samples[c.firstEcho], [] (float x) { return x != 0.0f; }), 0) << c.delay;
        // The first echo is at full level whatever the feedback is, so the gain shows only in the
        // second: 0.9375 makes it 0.46875.
        EXPECT_FLOAT_EQ (samples[c.firstEcho], 0.5f) << c.delay;
        EXPECT_NEAR (samples[2 * c.firstEcho], 0.5f * c.gain, 1e-4f) << c.delay << ' ' << c.feedback;
    }
}

// A sine that fits the delay comes back in phase, whatever part of a sample the delay ends with.
TEST (CombFilter, IsInTuneBetweenTheSamples)
{
    for (float delay : { 100.0f, 100.2f, 100.49f, 100.51f, 100.9f })
    {
        std::vector<float> samples (4800);

        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] = 0.5f * (float) std::sin (6.283185307 * (double) i / delay);

        const auto in = samples;
        process (*makeComb (delay, 0.5f), samples);

        // Without feedback the output is the sine plus itself one period earlier, hence twice the
        // input. The delays 100.49 and 100.51 lie on either side of the point where rounding to
        // whole samples would change.
        for (size_t i = 4000; i < samples.size(); ++i)
            ASSERT_NEAR (samples[i], 2.0f * in[i], 1e-4f) << delay;
    }
}

TEST (CombFilter, LimitsWhatItFeedsBackAndForgetsItWithANewNote)
{
    auto comb = makeComb (100.0f, 1.0f);
    std::vector<float> loud (4800, 100.0f);
    process (*comb, loud);
    std::vector<float> after (4800);
    process (*comb, after);
    // At a feedback gain of 1 nothing fades, so after 48 passes through the line the limited value
    // still stands at exactly 1.
    EXPECT_EQ (after.back(), 1.0f);

    comb->noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f);
    std::vector<float> newNote (4800);
    process (*comb, newNote);
    EXPECT_EQ (newNote, std::vector<float> (4800));
}

TEST (CombFilter, SweepsWithoutClicksInAnyBlockSize)
{
    for (size_t blockSize : { 16, 512 })
        for (float perStep : { 0.002f, 0.05f })
        {
            auto comb = makeComb (300.0f, 0.5f);
            std::vector<float> samples (24000);
            float delay = 300.0f, largestStep = 0.0f;

            for (size_t i = 0; i < samples.size(); ++i)
                samples[i] = 0.5f * (float) std::sin (0.01 * (double) i);

            for (size_t i = 0; i < samples.size(); i += blockSize)
            {
                comb->processChannel (&samples[i], &samples[i], std::min (blockSize, samples.size() - i));
                // Scaling by the block size makes both sizes sweep at nearly the same speed: 0.05
                // takes the delay from 300 to below 30 samples.
                delay *= 1.0f - perStep * (float) blockSize / 512.0f;
                comb->setParameter (CombFilter::tuning, 2.0f / delay);
            }

            for (size_t i = 1024; i < samples.size(); ++i)
                largestStep = std::max (largestStep, std::abs (samples[i] - samples[i - 1]));

            EXPECT_LT (largestStep, 0.011f) << blockSize << ' ' << perStep; // The sine's steepest step is 0.005, its echo's as much.
        }
}

TEST (CombFilter, TakesABadSampleForSilence)
{
    auto comb = makeComb (100.0f, 0.9f);
    auto samples = impulse (480);
    samples[50] = std::numeric_limits<float>::quiet_NaN();
    samples[60] = std::numeric_limits<float>::infinity();
    process (*comb, samples);
    // The NaN from sample 50 would return here, while the impulse from sample 0 must still return
    // at 100.
    EXPECT_EQ (samples[150], 0.0f);
    EXPECT_FLOAT_EQ (samples[100], 0.5f);
}
