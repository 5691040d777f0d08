/*
 * Checks where the chorus places its voices, how its delay follows the LFO, and that extreme
 * settings stay within the delay line. Each test sets up one plain voice, changes a few parameters
 * and sends an impulse, a sine or noise through the effect in blocks of 64, the size given to
 * prepare.
 */
#include "EffectProbe.h"
#include "instrument/dsp/Chorus.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

/** One plain voice, 102 samples late and alone. */
void prepare (Chorus& chorus, float sampleRate = 48000.0f)
{
    chorus.prepare (64, sampleRate);
    chorus.setParameter (Chorus::wetLevel, 1.0f);
    chorus.setParameter (Chorus::depth, 0.0f);
    // The voice arrives two samples later than this setting, and a depth of 0 keeps the LFO from
    // moving it.
    chorus.setParameter (Chorus::baseDelay, 100.0f);
}

} // namespace

TEST (Chorus, VoicesAnswerInTheirPlacesAndShares)
{
    const struct
    {
        // The figures follow from floor (voices) + 1 voices, each at 1 - 0.25 * voices. So 1.5
        // gives two at 0.625, and 2 gives three at 0.5, of which two share place 102 and add up to
        // 1. In the last case the later voice is fed back at full level times 0.5: its 103 samples
        // plus 102 or 103 lead to the echoes at 205 and 206.
        float voices, feedback;
        std::vector<std::pair<size_t, float>> echoes;
    } cases[] {
        { 0.9f, 0.0f, { { 102, 0.775f } } },
        { 1.5f, 0.0f, { { 102, 0.625f }, { 103, 0.625f } } },
        { 2.0f, 0.0f, { { 102, 1.0f }, { 103, 0.5f } } },
        { 0.0f, -0.5f, { { 102, 1.0f }, { 204, -0.5f }, { 306, 0.25f } } },
        { 1.0f, 0.5f, { { 102, 0.75f }, { 103, 0.75f }, { 205, 0.375f }, { 206, 0.375f } } },
    };

    for (auto& c : cases)
    {
        Chorus chorus;
        prepare (chorus);
        chorus.setParameter (Chorus::voices, c.voices);
        chorus.setParameter (Chorus::feedback, c.feedback);

        std::vector<float> expected (307);

        for (auto& [place, level] : c.echoes)
            expected[place] = level;

        const auto out = run (chorus, impulse (307));

        for (size_t i = 0; i < expected.size(); ++i)
        {
            ASSERT_NEAR (out[0][i], expected[i], 1e-5f) << c.voices << " " << i;
            ASSERT_NEAR (out[1][i], expected[i], 1e-5f) << c.voices << " " << i;
        }
    }
}

TEST (Chorus, TheTapFollowsTheLfo)
{
    // 480 samples deep, half a cycle a second, and right half a cycle behind left.
    constexpr double frequency = 0.005, rate = 0.5 / 48000.0;

    Chorus chorus;
    prepare (chorus);
    chorus.setParameter (Chorus::rate, (float) rate);
    // The depth is a fraction of 0.2 * (48000 - 128) = 9574.4 samples, so 480 samples are about
    // 0.05.
    chorus.setParameter (Chorus::depth, 480.0f / (0.2f * (48000.0f - 128.0f)));
    chorus.setParameter (Chorus::spread, 0.5f);
    const auto out = run (chorus, sine (frequency, 96000, 1.0));

    for (int channel = 0; channel < 2; ++channel)
    {
        // The delay swings between 102 samples at the ends of a cycle and 582 in its middle. The
        // check starts at 1000, when the sine has filled even the longest delay.
        for (int i = 1000; i < 96000; ++i)
        {
            const double phase = std::fmod (rate * i + 0.5 * channel, 1.0), hump = 4.0 * phase * (1.0 - phase);
            const double delay = 102.0 + 480.0 * hump * hump;
            ASSERT_NEAR (out[(size_t) channel][(size_t) i], std::sin (2.0 * M_PI * frequency * (i - delay)), 2e-3) << channel << " " << i;
        }
    }
}

TEST (Chorus, TheLongestDelaysFitAtAnyRate)
{
    for (float sampleRate : { 44100.0f, 192000.0f })
    {
        Chorus chorus;
        prepare (chorus, sampleRate);

        for (size_t parameter : { Chorus::baseDelay, Chorus::depth, Chorus::driftDepth, Chorus::spread, Chorus::voices })
            chorus.setParameterFrom0to1 (parameter, 1.0f);

        // The whole range of the LFO at once: nothing is heard before a fifth of a second.
        chorus.setParameter (Chorus::rate, 1e-4f);
        const auto length = (size_t) (0.19f * sampleRate);
        EXPECT_EQ (peak (run (chorus, noise (length))), 0.0f) << sampleRate;
        // The same chorus plays on, so this run also brings out the noise that the first one left
        // in the delay line.
        EXPECT_GT (peak (run (chorus, noise (4 * length))), 0.2f) << sampleRate;
    }

    // No rate at all with a depth that grows as it falls.
    Chorus chorus;
    prepare (chorus);
    chorus.setParameter (Chorus::depthMode, 1.0f);
    chorus.setParameter (Chorus::rate, 0.0f);
    chorus.setParameter (Chorus::depth, 0.5f);
    // A sample that is not finite makes the peak infinite, which would fail here too.
    EXPECT_NEAR (peak (run (chorus, noise (20000))), 0.5f, 0.1f);
    EXPECT_EQ (chorus.getParameter (Chorus::baseDelay), 100.0f);
}
