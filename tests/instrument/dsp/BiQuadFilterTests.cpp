/*
 * Checks the filter's types, its precision at low cutoffs, its glides, its peaks under modulation,
 * its four-in-a-row path and its recovery from bad samples. Filters come from one factory and are
 * then judged by a measured gain, by the first sample of an impulse response, or by comparison
 * with another filter. Where settings move, blocks of 16 samples matter, because the glide
 * advances once in each block.
 */
#include "instrument/dsp/BiQuadFilter.h"
#include "Response.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <random>

using namespace fennik;
using Filter = BiQuadFilter;

namespace
{

// The frequency is a fraction of the sample rate, so 20 Hz at 192 kHz is 20 / 192000. The type is
// set as a plain number, the rest through the normalised setter, where the gain may also be
// negative.
std::unique_ptr<Filter> makeFilter (float type, float frequency, float resonance = 0.0f, float gain = 0.0f, float sampleRate = 48000.0f)
{
    auto filter = std::make_unique<Filter>();
    filter->prepare (16, sampleRate);
    filter->setParameter (Filter::type, type);
    filter->setParameterFrom0to1 (Filter::cutoff, frequency);
    filter->setParameterFrom0to1 (Filter::resonance, resonance);
    filter->setParameterFrom0to1 (Filter::gain, gain);
    return filter;
}

} // namespace

TEST (BiQuadFilter, HasTheResponseOfItsType)
{
    const struct
    {
        // A gain of 0.5 stands for 10 dB and -1 for -20 dB. Types 9 and -1 lie outside the known
        // ones and must leave the sound unchanged. A level of -99 marks the bottom of a notch,
        // where no exact figure can be asked for.
        float type, resonance, gain;
        bool resonantBands;
        double below, atCutoff, above; ///< dB at 0.002, 0.05 and 0.3 of the sample rate
    } cases[] {
        { 0, 0.5f, 0.5f, false, 10.01, 9.87, 0.06 },   { 0, 0.5f, -0.5f, false, -10.01, -9.87, -0.06 },
        { 1, 0.5f, 0.5f, false, 0.01, 9.87, 10.05 },   { 1, 0.0f, -1.0f, false, 0.0, -17.03, -20.0 },
        { 2, 0.5f, 0.5f, false, 0.03, 10.0, 0.26 },    { 2, 0.5f, -0.5f, false, -0.03, -10.0, -0.26 },
        { 3, 0.5f, 0.0f, false, 0.0, -3.01, -37.56 },  { 3, 0.5f, 0.0f, true, 0.01, 2.92, -37.48 },
        { 4, 0.5f, 0.0f, false, -28.03, -3.01, -18.78 }, { 4, 0.5f, 0.0f, true, -28.02, 2.92, -18.69 },
        { 5, 0.5f, 0.0f, true, -56.05, 2.92, 0.09 },   { 6, 0.5f, 0.0f, false, 0.0, -99.0, -0.03 },
        { 7, 0.0f, 0.0f, false, -0.01, -2.97, -14.36 }, { 8, 0.0f, 0.0f, false, -27.89, -2.94, -0.06 },
        { 9, 1.0f, 1.0f, true, 0.0, 0.0, 0.0 },        { -1, 1.0f, 1.0f, true, 0.0, 0.0, 0.0 },
        { 2, 1.0f, 0.0f, false, 0.0, 0.0, 0.0 },
    };

    for (auto& c : cases)
    {
        auto filter = makeFilter (c.type, 0.05f, c.resonance, c.gain);
        filter->setResonantBands (c.resonantBands);

        for (auto [frequency, expected] : { std::pair (0.002, c.below), std::pair (0.05, c.atCutoff), std::pair (0.3, c.above) })
        {
            // The filter's own formula and the measured output are held to the same figure, so the
            // response it reports cannot drift away from its sound.
            const double shown = 20.0 * std::log10 (std::abs (filter->getResponse ((float) frequency))), heard = gainInDb (*filter, frequency);

            if (expected > -99.0)
            {
                EXPECT_NEAR (shown, expected, 0.02) << "type " << c.type << " at " << frequency;
                EXPECT_NEAR (heard, expected, 0.02) << "type " << c.type << " at " << frequency;
            }
            else
            {
                EXPECT_LT (std::max (shown, heard), -90.0);
            }
        }
    }
}

// The usual form of a biquad misses such a shelf by decibels in single precision.
TEST (BiQuadFilter, IsExactForTheLowestNotes)
{
    auto filter = makeFilter (0.0f, 20.0f / 192000.0f, 0.0f, 0.5f, 192000.0f);
    // One second of a constant gives the shelf time to settle at its full 10 dB: 0.1 * sqrt (10)
    // is about 0.316.
    std::vector<float> samples (192000, 0.1f);
    filter->processChannel (samples.data(), samples.data(), samples.size());
    EXPECT_NEAR (samples.back(), 0.1f * std::sqrt (10.0f), 1e-4f);
}

TEST (BiQuadFilter, GlidesToNewSettingsButStartsNotesAtThem)
{
    // 36 steps of 100 radians a second lead from 0.1 to 1.4.
    auto filter = makeFilter (7.0f, 0.0f, 0.0f, 0.0f, 44100.0f);
    const auto impulse = [&] // at the end of a step, where the glide has arrived
    {
        float in[16] {}, out[16];
        in[15] = 1.0f;
        filter->processChannel16 (in, out);
        return out[15];
    };
    // For type 7 the first output of an impulse is the filter's input coefficient, which tells the
    // cutoff in force: an angle of 0.1 gives 1 - exp (-0.2), about 0.181.
    const auto firstSample = [] (float angle) { return 1.0f - std::exp (-2.0f * angle); };

    filter->setParameter (Filter::cutoff, 0.1f);
    EXPECT_NEAR (impulse(), firstSample (0.1f), 1e-4f);

    filter->setParameter (Filter::cutoff, 1.4f);

    // These 18 steps and the one in the next impulse make 19: 0.1 + 19 * 0.0363 is about 0.789,
    // still short of 1.4. The reset between them must therefore leave the glide where it is.
    for (int i = 0; i < 18; ++i)
        impulse();

    filter->reset();
    EXPECT_NEAR (impulse(), firstSample (0.1f + 19.0f * 0.0362812f), 1e-4f);

    // The note skips the remaining steps: 1 - exp (-2.8) is about 0.939.
    filter->noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f);
    EXPECT_NEAR (impulse(), firstSample (1.4f), 1e-4f);
}

TEST (BiQuadFilter, IsHardlyLouderInSweepsAndJumpsThanAtRest)
{
    std::minstd_rand generator;
    std::uniform_real_distribution<float> sample (-1.0f, 1.0f);

    // With zero steps between changes the settings stay put, which gives the level at rest. The
    // generator is captured by reference, so each run goes on with new noise.
    const auto highestPeak = [&] (Filter& filter, int stepsBetween, bool changesType)
    {
        float peak = 0.0f;

        for (int step = 0; step < 6000; ++step)
        {
            float samples[16];
            std::generate (samples, samples + 16, [&] { return sample (generator); });

            if (stepsBetween > 0 && step % stepsBetween == 0)
            {
                filter.setParameterFrom0to1 (Filter::cutoff, 0.5f * std::abs (sample (generator)));
                filter.setParameterFrom0to1 (Filter::gain, sample (generator));

                if (changesType)
                    filter.setParameter (Filter::type, (float) (generator() % 9));
            }

            filter.processChannel16 (samples, samples);

            for (float x : samples)
                peak = std::max (peak, std::abs (x));
        }

        return peak;
    };

    float loudest = 0.0f;

    for (float type : { 0.0f, 1.0f, 2.0f, 3.0f, 4.0f, 5.0f, 6.0f, 7.0f, 8.0f })
    {
        float atRest = 0.0f;

        for (float frequency : { 0.0f, 0.01f, 0.05f, 0.15f, 0.3f, 0.5f })
            atRest = std::max (atRest, highestPeak (*makeFilter (type, frequency, 0.5f, 1.0f), 0, false));

        for (int stepsBetween : { 1, 7, 40 })
            EXPECT_LT (highestPeak (*makeFilter (type, 0.1f, 0.5f, 1.0f), stepsBetween, false), 1.5f * atRest) << type << ' ' << stepsBetween;

        loudest = std::max (loudest, atRest);
    }

    // Jumps between types are measured against the loudest type of all, as any of the nine may
    // sound along the way.
    for (int stepsBetween : { 1, 7, 40 })
        EXPECT_LT (highestPeak (*makeFilter (0.0f, 0.1f, 0.5f, 1.0f), stepsBetween, true), 2.0f * loudest) << stepsBetween;
}

TEST (BiQuadFilter, SoundsTheSameInASeriesOfFour)
{
    BiQuadFilter together[4], apart[4];
    std::minstd_rand generator;

    for (int step = 0; step < 100; ++step)
    {
        for (auto* filters : { together, apart })
            for (int i = 0; i < 4; ++i)
            {
                filters[i].setParameter (Filter::type, (float) i);
                filters[i].setParameterFrom0to1 (Filter::cutoff, 0.01f * (float) (i + 1));
                filters[i].setParameterFrom0to1 (Filter::gain, 0.01f * (float) step);
            }

        float expected[16], out[16];
        std::generate (expected, expected + 16, [&] { return (float) (generator() % 1000) * 0.001f; });
        // The series has to read the input before the loop below overwrites it in place. Both ways
        // must agree exactly, even while the gain rises from step to step.
        BiQuadFilter::processFourInSeries (together, expected, out, 16);

        for (auto& filter : apart)
            filter.processChannel16 (expected, expected);

        for (int i = 0; i < 16; ++i)
            ASSERT_EQ (out[i], expected[i]) << step;
    }
}

TEST (BiQuadFilter, RecoversFromBadInputAndFallsSilent)
{
    for (float bad : { std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity() })
    {
        auto filter = makeFilter (2.0f, 0.01f, 0.9f, 0.5f);
        std::vector<float> samples (96000);
        samples[3] = bad;
        // The bad sample lies in the first block of 16 and this click in the second, so the filter
        // must have recovered by the next block.
        samples[20] = 1.0f;

        for (size_t i = 0; i < samples.size(); i += 16)
            filter->processChannel16 (&samples[i], &samples[i]);

        EXPECT_GT (samples[20], 0.5f);
        // isnormal rejects NaN, infinity and denormals, but also zero, so silence is allowed
        // separately. After two seconds the tail must have ended in an exact zero.
        EXPECT_TRUE (std::all_of (samples.begin() + 16, samples.end(), [] (float x) { return x == 0.0f || std::isnormal (x); }));
        EXPECT_EQ (samples.back(), 0.0f);
    }
}
