/*
 * Sends an impulse through the delay and looks for its echoes at exact samples. The first test
 * follows the first echo and the one fed back, with the stereo ratio shortening one side. The
 * second asks for the longest time at a low and a high rate.
 */
#include "EffectProbe.h"
#include "instrument/dsp/ShortModDelay.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (ShortModDelay, EchoesComeAtTheirTimes)
{
    // Ten milliseconds are 480 samples, and 2 more. An open low-pass lets 0.95679 of an impulse through.
    constexpr float open = 0.95679f, wet = 0.75f;

    // A ratio above one half shortens the left delay and one below it the right. For 0.75 the left
    // takes 480 * 2 * (1 - 0.75) = 240 samples, and 2 more. At 1 only those 2 remain.
    const struct
    {
        float ratio, feedback;
        size_t left, right, later; ///< the feedback of both comes after the longer delay
    } cases[] {
        { 0.5f, 0.5f, 482, 482, 482 },
        { 0.75f, 0.5f, 242, 482, 482 },
        { 0.25f, -0.5f, 482, 242, 482 },
        { 1.0f, 0.5f, 2, 482, 482 },
    };

    for (auto& c : cases)
    {
        ShortModDelay delay;
        delay.prepare (64, 48000.0f);
        delay.setParameter (ShortModDelay::wetLevel, 1.0f);
        delay.setParameter (ShortModDelay::time, 0.01f);
        delay.setParameter (ShortModDelay::modulation, 0.0f);
        delay.setParameter (ShortModDelay::stereoRatio, c.ratio);
        delay.setParameter (ShortModDelay::feedback, c.feedback);
        const auto out = run (delay, impulse (2000));

        for (auto& [channel, first] : { std::pair (0, c.left), std::pair (1, c.right) })
        {
            EXPECT_NEAR (out[(size_t) channel][0], 1.0f - wet, 1e-4f) << c.ratio;
            EXPECT_NEAR (out[(size_t) channel][first], wet * open, 1e-4f) << c.ratio;
            // The second echo passes the low-pass twice and the feedback once: 0.75 * 0.95679 *
            // 0.95679 * 0.5 = 0.343. For a ratio of 0.75 it comes at 242 + 482 = 724 on the left.
            EXPECT_NEAR (out[(size_t) channel][first + c.later], wet * open * open * c.feedback, 1e-4f) << c.ratio;
        }
    }
}

TEST (ShortModDelay, ASecondFitsAtAnyRate)
{
    for (float sampleRate : { 44100.0f, 192000.0f })
    {
        ShortModDelay delay;
        delay.prepare (64, sampleRate);
        delay.setParameter (ShortModDelay::wetLevel, 1.0f);
        delay.setParameter (ShortModDelay::modulation, 0.0f);
        delay.setParameter (ShortModDelay::time, 1.0f);
        delay.setParameter (ShortModDelay::stereoRatio, 0.5f);

        const auto second = (size_t) sampleRate;
        const auto out = run (delay, impulse (second + 64));
        // 0.75 * 0.95679 gives the level. The 64 samples beyond the second leave room for the 2
        // extra ones.
        EXPECT_NEAR (out[0][second + 2], 0.7176f, 1e-3f) << sampleRate;
        // The echo must also be the highest sample after the dry one, which a delay cut short by
        // its buffer would put elsewhere.
        EXPECT_EQ (std::max_element (out[0].begin() + 1, out[0].end()) - out[0].begin(), second + 2) << sampleRate;
    }
}
