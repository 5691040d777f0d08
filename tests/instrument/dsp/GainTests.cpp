/*
 * Covers the objects that scale a signal: how their level curve runs, how quickly a new level is
 * reached, and what becomes of numbers that are not finite. A first block or a new note takes a
 * Gain straight to its level, while a later change is a linear ramp, whose length depends on the
 * method called. Inputs are mostly ones, so the output shows the gain itself. The last case times
 * a ramp that falls to 0 by counting its steps.
 */
#include "instrument/dsp/Gain.h"
#include "instrument/dsp/RampDown.h"
#include "instrument/dsp/StereoAmp.h"

#include <gtest/gtest.h>

#include <vector>

using namespace fennik;

namespace
{

constexpr auto notANumber = std::numeric_limits<float>::quiet_NaN();

std::vector<float> ones (size_t number) { return std::vector<float> (number, 1.0f); }

} // namespace

TEST (Gain, HasALevelCurve)
{
    const float levels[][2] { { 0.0f, 0.0f }, { 0.5f, 0.1f }, { 1.0f, 1.0f } };

    for (auto [normalised, gain] : levels)
    {
        EXPECT_FLOAT_EQ (Gain().convertFrom0to1 (Gain::level, normalised), gain);
        EXPECT_FLOAT_EQ (StereoAmp().convertFrom0to1 (StereoAmp::level, normalised), gain);
    }
}

TEST (Gain, ReachesANewLevelInAStepOf16)
{
    Gain gain;
    auto samples = ones (16);
    gain.setParameter (Gain::level, 0.0f);
    gain.processChannel16 (samples.data(), samples.data());
    EXPECT_EQ (samples, std::vector<float> (16, 0.0f));

    // The target is 0.5 times the factor of 2, so 1. The ramp starts at the old gain of 0 and adds
    // a sixteenth a sample, which brings it to 1 with the first sample of the next block.
    gain.setParameter (Gain::level, 0.5f);
    gain.setParameter (Gain::factor, 2.0f);
    samples = ones (16);
    gain.processChannel16 (samples.data(), samples.data());

    for (int i = 0; i < 16; ++i)
        EXPECT_FLOAT_EQ (samples[(size_t) i], (float) i / 16.0f);

    samples = ones (16);
    gain.processChannel16 (samples.data(), samples.data());
    EXPECT_EQ (samples, ones (16));
}

TEST (Gain, ReachesANewLevelIn10MsOfAnyBlocks)
{
    for (size_t blockSize : { 1, 100, 441, 1000 })
    {
        Gain gain;
        auto samples = ones (1000);
        gain.setParameter (Gain::level, 0.0f);
        // One sample at level 0 settles the gain there. Without it the first block would begin at
        // the new level and show no ramp. The sample itself is set back to 1 afterwards.
        gain.processChannel (samples.data(), samples.data(), 1);
        samples[0] = 1.0f;
        gain.setParameter (Gain::level, 1.0f);

        for (size_t i = 0; i < samples.size(); i += blockSize)
            gain.processChannel (&samples[i], &samples[i], std::min (blockSize, samples.size() - i));

        EXPECT_EQ (samples[0], 0.0f);
        // The ramp takes 441 samples, 10 ms at 44.1 kHz, and has to go on across block borders
        // whatever their size.
        EXPECT_NEAR (samples[221], 221.0f / 441.0f, 1e-4f) << blockSize;
        EXPECT_NEAR (samples[440], 440.0f / 441.0f, 1e-4f) << blockSize;
        EXPECT_EQ (samples[441], 1.0f) << blockSize;
    }
}

TEST (Gain, StartsANoteAtItsLevel)
{
    Gain gain;
    auto samples = ones (16);
    gain.processChannel16 (samples.data(), samples.data());
    gain.setParameter (Gain::level, 0.25f);
    // The gain has settled at another level before, so without a new note this block would be a
    // ramp towards 0.25.
    gain.noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f);
    gain.processChannel16 (samples.data(), samples.data());
    EXPECT_EQ (samples, std::vector<float> (16, 0.25f));
}

TEST (Gain, ReplacesBadSamples)
{
    Gain gain;
    std::vector<float> samples { 1.0f, notANumber, 1.0f };
    gain.processChannel (samples.data(), samples.data(), 3);
    EXPECT_EQ (samples, std::vector<float> ({ 1.0f, 0.0f, 1.0f }));
}

TEST (Mix, AddsToTheOutputOrReplacesIt)
{
    Mix mix;
    mix.setParameter (Gain::level, 0.5f);
    const auto in = ones (16);
    auto out = std::vector<float> (16, 2.0f);

    // Adds 1 * 0.5 to the 2 that is there, the next call adds as much again, and the last one
    // drops the sum.
    mix.processChannel16 (in.data(), out.data());
    EXPECT_EQ (out, std::vector<float> (16, 2.5f));
    mix.processChannel (in.data(), out.data(), 16);
    EXPECT_EQ (out, std::vector<float> (16, 3.0f));
    mix.processChannel16Replace (in.data(), out.data());
    EXPECT_EQ (out, std::vector<float> (16, 0.5f));
}

TEST (StereoAmp, PlacesTheProductOfItsInputs)
{
    const struct
    {
        // In the middle each side gets 0.75, and a level that is not a number gives silence on
        // both.
        float pan, level, left, right;
    } cases[] { { 0.0f, 1.0f, 1.0f, 0.0f }, { 0.5f, 1.0f, 0.75f, 0.75f }, { 1.0f, 0.5f, 0.0f, 0.5f }, { 0.5f, notANumber, 0.0f, 0.0f } };

    for (auto& c : cases)
    {
        StereoAmp amp;
        amp.setParameter (StereoAmp::pan, c.pan);
        amp.setParameter (StereoAmp::level, c.level);
        // Takes the level over at once; otherwise the three samples would be the start of a ramp
        // from 0.
        amp.noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f);

        // The voice's buffers: the second output is the first input's.
        std::vector<float> signal { 1.0f, -2.0f, notANumber }, amplitude { 0.5f, 0.25f, 1.0f }, left (3);
        const float* const in[] { signal.data(), amplitude.data() };
        float* const out[] { left.data(), signal.data() };
        // The right output overwrites the signal, so each input sample must be read for both sides
        // before it is replaced. The products are 0.5, -0.5 and, for the bad sample, 0.
        amp.process (in, out, 3);

        EXPECT_EQ (left, std::vector<float> ({ 0.5f * c.left, -0.5f * c.left, 0.0f })) << c.pan;
        EXPECT_EQ (signal, std::vector<float> ({ 0.5f * c.right, -0.5f * c.right, 0.0f })) << c.pan;
    }

    // Modulation may ask for places beyond both sides.
    for (auto [pan, place] : { std::pair (-1.0f, 0.0f), { 0.05f, 0.05f }, { 2.0f, 1.0f } })
        EXPECT_EQ (StereoAmp().convertFrom0to1 (StereoAmp::pan, pan), place);
}

TEST (StereoAmp, ReachesANewLevelIn10Ms)
{
    StereoAmp amp;
    amp.prepare (16, 48000.0f);
    amp.setParameter (StereoAmp::pan, 0.5f);
    const auto in = ones (480);
    std::vector<float> left (480), right (480);

    for (size_t i = 0; i < 480; i += 16)
    {
        const float* const ins[] { &in[i], &in[i] };
        float* const outs[] { &left[i], &right[i] };
        // No note is started, so the level climbs from 0 over 480 samples. At 240 it is halfway to
        // the 0.75 that the middle gives each side.
        amp.process (ins, outs, 16);
    }

    EXPECT_EQ (left[0], 0.0f);
    EXPECT_NEAR (left[240], 0.375f, 1e-4f);
    EXPECT_EQ (left, right);
}

TEST (RampDown, FallsInItsTimeAtAnyRate)
{
    // The times follow 20 s times the fourth power of the setting: 0.5 gives 20 / 16 = 1.25 s.
    for (float sampleRate : { 44100.0f, 192000.0f })
        for (auto [time, seconds] : { std::pair (0.5f, 1.25f), std::pair (1.0f, 20.0f), std::pair (0.0f, 0.0f) })
        {
            RampDown ramp;
            ramp.prepare (16, sampleRate);
            ramp.setParameterFrom0to1 (RampDown::step, time);
            ramp.noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f);

            // Begins at 1 to count the call that returns 0 and ends the loop. With a time of 0
            // that is the sole step, 16 samples or at most 0.36 ms, which the fixed part of the
            // tolerance covers.
            int steps = 1;

            while (ramp.processSample (0.0f) > 0.0f)
                ++steps;

            EXPECT_NEAR ((float) steps * 16.0f / sampleRate, seconds, 0.002f * seconds + 0.001f);
            EXPECT_EQ (ramp.processSample (0.0f), 0.0f);
        }
}
