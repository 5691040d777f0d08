/*
 * Tests the state variable filter with one and two stages: its frequency response, the version
 * that runs many filters side by side, and its behaviour under drive, jumps, bad settings and bad
 * input. Responses are measured with gainInDb(), while the other tests mostly compare two filters
 * sample by sample. Cutoffs are parts of the sample rate. Filters keep their state between calls,
 * so a test that needs a clean start makes a new one or begins a note. Most tests feed steps of 16
 * samples, the block size given to prepare().
 */
#include "instrument/dsp/StateVariableFilterOversample.h"
#include "Response.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <numeric>
#include <random>

using namespace fennik;
using Filter = StateVariableFilterOversample;

namespace
{

// The type decides the number of stages: 1 gives the plain filter and any other number the 24 one,
// handled through the same base class. The defaults stand for no resonance, mode 0 and no drive.
std::unique_ptr<Filter> makeFilter (int numStages, float cutoff, float resonance = 0.0f, float mode = 0.0f, float drive = 0.0f)
{
    std::unique_ptr<Filter> filter (numStages == 1 ? new Filter : new StateVariableFilterOversample24);
    filter->prepare (16, 48000.0f);
    filter->setParameter (Filter::cutoff, cutoff);
    filter->setParameter (Filter::resonance, resonance);
    filter->setParameter (Filter::mode, mode);
    filter->setParameter (Filter::drive, drive);
    return filter;
}

std::vector<float> noise (size_t numSamples, float amplitude, unsigned seed)
{
    // The seed fixes the sequence, so the same arguments give the same noise and two filters can
    // be fed alike.
    std::minstd_rand generator (seed);
    std::uniform_real_distribution<float> sample (-amplitude, amplitude);
    std::vector<float> result (numSamples);
    std::generate (result.begin(), result.end(), [&] { return sample (generator); });
    return result;
}

float peak (const std::vector<float>& samples)
{
    // Takes the highest distance from zero, and 0 for an empty list.
    return std::accumulate (samples.begin(), samples.end(), 0.0f, [] (float highest, float x) { return std::max (highest, std::abs (x)); });
}

} // namespace

TEST (StateVariableFilter, HasTheResponseOfItsMode)
{
    const struct
    {
        int numStages;
        float mode;
        // A value of -50 at the cutoff is a limit and not a measurement: the notch of mode 3 must
        // be deeper than that.
        double below, atCutoff, above; ///< dB at 0.001, 0.02 and 0.2 of the sample rate
    } cases[] {
        { 1, 0.0f, -2.49, -2.51, -43.10 }, { 1, 1.0f, -16.65, 9.35, -11.40 },  { 1, 2.4f, -42.50, 9.53, 9.76 }, { 1, 7.0f, -2.49, -2.51, -43.10 },
        { 2, 0.0f, -5.01, -11.04, -86.15 }, { 2, 1.0f, -33.34, 12.68, -22.72 }, { 2, 2.0f, -85.04, 13.04, 19.57 },
        { 1, 3.0f, -2.51, -50.0, -2.36 },   { 2, 3.0f, -5.06, -50.0, -4.68 },
    };

    for (auto& c : cases)
    {
        // Makes a new filter for each frequency, so that no tone rings on into the next
        // measurement.
        const auto gain = [&] (double frequency) { return gainInDb (*makeFilter (c.numStages, 0.02f, 0.0625f, c.mode), frequency); };

        EXPECT_NEAR (gain (0.001), c.below, 0.05) << c.numStages << ' ' << c.mode;
        EXPECT_NEAR (gain (0.2), c.above, 0.05) << c.numStages << ' ' << c.mode;

        if (c.atCutoff > -50.0)
            EXPECT_NEAR (gain (0.02), c.atCutoff, 0.05) << c.numStages << ' ' << c.mode;
        else
            EXPECT_LT (gain (0.02), c.atCutoff) << c.numStages << ' ' << c.mode;
    }
}

TEST (StateVariableFilter, SoundsTheSameAloneAndBesideOthers)
{
    // 19 is no multiple of 2, 4, 8 or 16, so a group of such a size is left incomplete at the end.
    constexpr size_t numFilters = 19, numSamples = 4800;
    std::vector<std::unique_ptr<Filter>> alone, together;
    std::vector<std::vector<float>> in, expected, out;

    for (size_t i = 0; i < numFilters; ++i)
    {
        const float part = (float) i / numFilters;

        for (auto* filters : { &alone, &together })
            filters->push_back (makeFilter (i % 3 == 0 ? 2 : 1, 0.4f * part * part, 1.0f - part, (float) (i % 5), i % 4 == 0 ? part : 0.0f));

        // Each gets its own noise, or results written to the wrong filter could go unseen.
        in.push_back (noise (numSamples, 1.0f, (unsigned) i + 1));
        expected.emplace_back (numSamples);
        out.emplace_back (numSamples);
    }

    for (size_t position = 0; position < numSamples; position += 16)
    {
        std::vector<Filter::Job> jobs;

        for (size_t i = 0; i < numFilters; ++i)
        {
            // Moves between 0.05 and 0.45, differently for each filter, and is set anew for every
            // 16 samples.
            const float cutoff = 0.25f + 0.2f * std::sin ((float) (position * (i + 1)) * 0.0003f);
            alone[i]->setParameter (Filter::cutoff, cutoff);
            together[i]->setParameter (Filter::cutoff, cutoff);
            alone[i]->processChannel16 (&in[i][position], &expected[i][position]);
            // A job only points to a filter and its samples. These belong to the vectors above and
            // must outlive the call.
            jobs.push_back ({ together[i].get(), &in[i][position], &out[i][position] });
        }

        Filter::processSideBySide (jobs.data(), numFilters, 16);
    }

    for (size_t i = 0; i < numFilters; ++i)
        EXPECT_EQ (out[i], expected[i]) << i;
}

// A drive of 0.5 and an input of 0.5 raise the loop's coefficient by 3 * 0.5^2 * 0.5: the cutoff goes from 0.02 to 0.0275.
TEST (StateVariableFilter, MovesItsCutoffWithTheInput)
{
    // Adds a constant to the quiet test tone, so that the filter works around 0.5, where the drive
    // has shifted the cutoff, while the tone is too small to shift it further. The constant
    // doesn't disturb the measurement, which covers whole cycles at the frequencies used. Only a
    // reference is kept, so the filter must live longer.
    struct WithOffset : AudioObject
    {
        explicit WithOffset (Filter& filterToUse) : filter (filterToUse) {}

        void processChannel (const float* in, float* out, size_t numSamples) override
        {
            std::transform (in, in + numSamples, out, [] (float x) { return x + 0.5f; });
            filter.processChannel (out, out, numSamples);
        }

        Filter& filter;
    };

    for (int numStages : { 1, 2 })
    {
        // The rise is 0.375, and 0.02 * 1.375 = 0.0275. An undriven filter set there must match
        // the driven one.
        auto driven = makeFilter (numStages, 0.02f, 0.2f, 0.0f, 0.5f), higher = makeFilter (numStages, 0.0275f, 0.2f);
        WithOffset input (*driven);

        for (double frequency : { 0.01, 0.03, 0.1 })
            EXPECT_NEAR (gainInDb (input, frequency), gainInDb (*higher, frequency), 0.1) << numStages << ' ' << frequency;
    }
}

TEST (StateVariableFilter, TakesBadSettingsFor0)
{
    // The filter starts with other values, so a NaN that was merely ignored would leave them in
    // place and the outputs would differ.
    auto filter = makeFilter (1, 0.02f, 0.5f, 2.0f, 0.5f), expected = makeFilter (1, 0.0f);
    const auto in = noise (160, 1.0f, 1);
    std::vector<float> out (160), expectedOut (160);

    for (auto index : { Filter::cutoff, Filter::resonance, Filter::drive, Filter::mode })
        filter->setParameter (index, std::numeric_limits<float>::quiet_NaN());

    filter->processChannel (in.data(), out.data(), in.size());
    expected->processChannel (in.data(), expectedOut.data(), in.size());
    EXPECT_EQ (out, expectedOut);
}

TEST (StateVariableFilter, KeepsTheChannelsOfAStereoFilterApart)
{
    StereoStateVariableFilterOversample stereo;
    Filter mono;

    for (Filter* filter : std::initializer_list<Filter*> { &stereo, &mono })
    {
        filter->prepare (480, 48000.0f);
        filter->setParameter (Filter::cutoff, 0.05f);
        filter->setParameter (Filter::resonance, 0.5f);
    }

    // The copy for the mono filter has to be made before the stereo filter overwrites the left
    // channel in place.
    auto left = noise (480, 1.0f, 1), right = std::vector<float> (480), expected = left;
    float* const channels[] { left.data(), right.data() };
    stereo.process (channels, channels, 480);
    mono.processChannel (expected.data(), expected.data(), 480);
    EXPECT_EQ (left, expected);
    // Silence stays exactly 0 while the left is loud, so nothing crosses over. The click below
    // then shows that the right channel does work.
    EXPECT_EQ (right, std::vector<float> (480));

    right[0] = 1.0f;
    stereo.process (channels, channels, 480);
    EXPECT_GT (peak (right), 0.01f);
}

TEST (StateVariableFilter, IsNoLouderInSweepsAndJumpsThanAtRest)
{
    // The jumps reach 0.5 at most, so cutoff and resonance stay within the range that is also
    // measured at rest.
    const auto in = noise (48000, 1.0f, 1), jumps = noise (48000, 0.5f, 2);

    /** Moves to other settings every so many steps, or never. */
    const auto highestPeak = [&] (Filter& filter, size_t stepsBetween)
    {
        std::vector<float> out (in.size());

        for (size_t i = 0; i < in.size(); i += 16)
        {
            // A step is 16 samples: 1 changes the settings at each step, 40 after 640 samples, and
            // 0 leaves them as they are.
            if (stepsBetween > 0 && i / 16 % stepsBetween == 0)
            {
                filter.setParameter (Filter::cutoff, std::abs (jumps[i]));
                filter.setParameter (Filter::resonance, std::abs (jumps[i + 1]));
            }

            filter.processChannel16 (&in[i], &out[i]);
        }

        return peak (out);
    };

    for (int numStages : { 1, 2 })
        for (float mode : { 0.0f, 1.0f, 2.0f, 3.0f })
            for (float drive : { 0.0f, 1.0f })
            {
                float atRest = 0.0f;

                // The loudest of 14 fixed settings is the measure, since the jumps may pass
                // through any of them. What moving adds on top may be 10 % at most.
                for (float cutoff : { 0.01f, 0.03f, 0.1f, 0.2f, 0.3f, 0.4f, 0.5f })
                    for (float resonance : { 0.0f, 0.5f })
                        atRest = std::max (atRest, highestPeak (*makeFilter (numStages, cutoff, resonance, mode, drive), 0));

                for (size_t stepsBetween : { 1, 40 })
                    EXPECT_LT (highestPeak (*makeFilter (numStages, 0.1f, 0.5f, mode, drive), stepsBetween), 1.1f * atRest)
                        << numStages << " stages, mode " << mode << ", drive " << drive << ", " << stepsBetween;
            }
}

TEST (StateVariableFilter, SingsAtItsCutoffWithFullResonance)
{
    // At full resonance a single click must keep ringing. Mode 1 is used, which is loudest around
    // the cutoff.
    auto filter = makeFilter (1, 0.02f, 1.0f, 1.0f);
    std::vector<float> in (48000), out (48000);
    in[0] = 1.0f;

    for (size_t i = 0; i < in.size(); i += 16)
        filter->processChannel16 (&in[i], &out[i]);

    int numRises = 0;

    // Counts rises through zero in the second half: 24000 samples * 0.02 = 480 cycles. It starts
    // one sample late because it looks back by one.
    for (size_t i = 24001; i < out.size(); ++i)
        numRises += out[i - 1] < 0.0f && out[i] >= 0.0f ? 1 : 0;

    EXPECT_NEAR (numRises, 480, 2);
    EXPECT_GT (peak (out), 0.05f);
}

TEST (StateVariableFilter, SoundsTheSameInEveryNote)
{
    const auto in = noise (480, 0.5f, 1);
    const auto play = [&] (Filter& filter, float cutoff)
    {
        std::vector<float> out (in.size());
        // The note must clear what is left of the last one, and the cutoff set after it must count
        // at once. A glide from 0.5 would make the third note differ from the first.
        filter.noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f);
        filter.setParameter (Filter::cutoff, cutoff);

        for (size_t i = 0; i < in.size(); i += 16)
            filter.processChannel16 (&in[i], &out[i]);

        return out;
    };

    for (int numStages : { 1, 2 })
    {
        auto filter = makeFilter (numStages, 0.02f, 0.5f, 2.0f);
        const auto first = play (*filter, 0.02f);
        play (*filter, 0.5f);
        EXPECT_EQ (play (*filter, 0.02f), first) << numStages;
    }
}

TEST (StateVariableFilter, RecoversFromBadInputAndFallsSilent)
{
    for (float bad : { std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity() })
        for (int numStages : { 1, 2 })
        {
            auto filter = makeFilter (numStages, 0.1f, 0.2f);
            std::vector<float> in (48000), out (48000);
            // The bad sample lies in the first step of 16 and the click in the second, so the
            // filter has just the rest of one step to recover.
            in[3] = bad;
            in[20] = 1.0f;

            for (size_t i = 0; i < in.size(); i += 16)
                filter->processChannel16 (&in[i], &out[i]);

            EXPECT_GT (std::abs (out[25]), 0.01f);
            // Values from the second step on must be 0 or normal: NaN, infinity and denormal
            // numbers all fail.
            EXPECT_TRUE (std::all_of (out.begin() + 16, out.end(), [] (float x) { return x == 0.0f || std::isnormal (x); }));
            // The tail has to end in a true 0 and not just fade to something very small.
            EXPECT_EQ (out.back(), 0.0f);
        }
}
