/*
 * Checks the phaser first standing still, against impulse responses calculated elsewhere, then
 * sweeping, and at last under noise with its settings thrown about. The helpers of EffectProbe.h
 * supply the signals and run them through the effect. Where exact samples are compared, the rate
 * of the sweep is 0, because a moving filter has no single impulse response.
 */
#include "EffectProbe.h"
#include "instrument/dsp/Phaser.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (Phaser, ItsChainAnswersAsItsFormulasSay)
{
    // Calculated with double precision as a chain of second-order all-passes in direct form.
    constexpr size_t places[] { 0, 1, 10, 60, 399 };

    // The stage count is a choice and not a number of filters: the row with 0 still changes the
    // impulse although its feedback is 0. Without spread both channels are the same, as in that
    // row. With it they part, and each needs its own figures.
    const struct
    {
        float stages, centre, depth, spacing, feedback, spread, mix;
        float left[5], right[5];
    } cases[] {
        { 0, 0.5f, 0.0f, 1.0f, 0.0f, 0.0f, 1.0f, { 0.97044f, -0.05825f, -0.04378f, -0.00094f, -0.00301f }, { 0.97044f, -0.05825f, -0.04378f, -0.00094f, -0.00301f } },
        { 5, 0.8f, 0.1f, 0.5f, 0.7f, 1.0f, 0.5f, { 0.83736f, -0.10603f, -0.09059f, -0.00435f, -0.00346f }, { 0.58955f, -0.29442f, 0.12269f, 0.03640f, -0.00404f } },
        { 2, 0.65f, 0.2f, 0.1f, -0.9f, 0.5f, 0.5f, { 0.99692f, -0.45061f, 0.17273f, -0.00064f, 0.00097f }, { 0.98671f, -0.45261f, 0.16776f, 0.00135f, -0.00409f } },
    };

    for (auto& c : cases)
    {
        Phaser phaser;
        phaser.prepare (64, 44100.0f);
        phaser.setParameter (Phaser::wetLevel, c.mix);
        phaser.setParameter (Phaser::stageCount, c.stages);
        // Holds the sweep at its start, where depth and spread still move the filters and so count
        // towards the expected samples.
        phaser.setParameter (Phaser::rate, 0.0f);
        phaser.setParameter (Phaser::depth, c.depth);
        phaser.setParameter (Phaser::centre, c.centre);
        phaser.setParameter (Phaser::spacing, c.spacing);
        phaser.setParameter (Phaser::feedback, c.feedback);
        phaser.setParameter (Phaser::spread, c.spread);
        const auto out = run (phaser, impulse (400));

        for (size_t i = 0; i < 5; ++i)
        {
            EXPECT_NEAR (out[0][places[i]], c.left[i], 2e-5f) << c.stages << " " << places[i];
            EXPECT_NEAR (out[1][places[i]], c.right[i], 2e-5f) << c.stages << " " << places[i];
        }
    }
}

TEST (Phaser, SweepsAtItsRate)
{
    // A cycle of 1000 samples: the same tone comes out the same after each.
    Phaser phaser;
    phaser.prepare (64, 48000.0f);
    phaser.setParameter (Phaser::wetLevel, 0.5f);
    // The rate is in half cycles a sample, so a full sweep takes 2 / 0.002 = 1000 samples.
    phaser.setParameter (Phaser::rate, 0.002f);
    phaser.setParameter (Phaser::depth, 0.2f);
    phaser.setParameter (Phaser::spacing, 0.5f);
    const auto out = run (phaser, sine (0.01, 48000));

    float difference = 0.0f, differenceOfHalfCycles = 0.0f;

    // Leaves out the beginning, so that what the start of the tone set off has died away. The tone
    // must repeat within 500 samples too, or the second difference would come from it and not from
    // the sweep.
    for (size_t i = 40000; i + 1000 < 48000; ++i)
    {
        difference = std::max (difference, std::abs (out[0][i + 1000] - out[0][i]));
        differenceOfHalfCycles = std::max (differenceOfHalfCycles, std::abs (out[0][i + 500] - out[0][i]));
    }

    EXPECT_LT (difference, 1e-3f);
    EXPECT_GT (differenceOfHalfCycles, 0.1f);
}

// The feedback of 0.98 may raise noise by 14 dB, and never more for what is turned.
TEST (Phaser, DoesNotBurstHoweverItIsSwept)
{
    for (float feedback : { -1.0f, 1.0f })
        for (float hertz : { 0.0f, 100.0f })
        {
            Phaser phaser;
            phaser.prepare (64, 48000.0f);
            phaser.setParameter (Phaser::wetLevel, 1.0f);
            // Without a sweep the depth is 0 as well, which leaves the jumps below as the only
            // movement.
            phaser.setParameter (Phaser::depth, hertz > 0.0f ? 1.0f : 0.0f);
            phaser.setParameter (Phaser::feedback, feedback);
            phaser.setParameter (Phaser::rate, 2.0f * hertz / 48000.0f);

            const auto out = run (phaser, noise (480000), 64, [&] (size_t position)
            {
                // Settings change every 4800 samples, a tenth of a second. Centre and spacing swap
                // at each turn and the stage count at every second one, so four turns go through
                // all their combinations here, and the run repeats them 25 times.
                const auto turn = position / 4800;
                phaser.setParameter (Phaser::centre, turn % 2 == 0 ? 0.1f : 0.9f);
                phaser.setParameter (Phaser::spacing, turn % 2 == 0 ? 0.1f : 1.0f);
                phaser.setParameter (Phaser::stageCount, turn % 4 < 2 ? 5.0f : 0.0f);
            });

            // 14 dB are a factor of 5, so the limit of 10 leaves room for peaks of the noise but
            // not for a loop that keeps growing.
            EXPECT_LT (peak (out), 10.0f) << feedback << ' ' << hertz;
        }
}
