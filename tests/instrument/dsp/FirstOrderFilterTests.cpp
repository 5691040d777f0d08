/*
 * Measures the frequency response of two first-order filters and feeds them numbers that are not
 * finite. Expected gains come from the formula for a single pole, with frequencies given as a
 * share of the sample rate. The recovery check is shared by both filters and works on a filter
 * whose state carries over from block to block, so a bad sample that stayed in the state would
 * spoil the rest of the output.
 */
#include "instrument/dsp/DCFilter.h"
#include "instrument/dsp/OnePole.h"
#include "Response.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace fennik;

namespace
{

constexpr float bad[] { std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity() };

/** An impulse, silence, and a bad number on the way. */
template <class Filter>
void expectRecovery (Filter& filter, float badSample)
{
    std::vector<float> in (32000), out (in.size());
    in[3] = badSample;
    in[20] = 1.0f;

    // The bad sample sits in the first block and the impulse in the second, so the checks start at
    // sample 16.
    for (size_t i = 0; i < in.size(); i += 16)
        filter.processChannel16 (&in[i], &out[i]);

    // A low-pass with a cutoff of 0.01 passes 1 - 0.939 = 0.061 of the impulse at once, well above
    // this limit.
    EXPECT_GT (std::abs (out[20]), 0.01f);
    EXPECT_TRUE (std::all_of (out.begin() + 16, out.end(), [] (float x) { return x == 0.0f || std::isnormal (x); }));
    // With a pole of 0.99869 the tail would still be about 1e-18 of its start here, which a float
    // can hold. An exact 0 needs the filter to drop tiny values.
    EXPECT_EQ (out.back(), 0.0f);
}

} // namespace

// A pole p = exp (-2 pi 0.05) = 0.7304 gives a low-pass |1 - p| / |1 - p z|, a high-pass (1 + p) / 2 |1 - z| / |1 - p z|.
TEST (OnePole, HasTheResponseOfItsMode)
{
    const struct
    {
        // Modes 0.5 and 1.2 act as the high-pass, 0.49 and 2 as the low-pass. A cutoff of 0.7
        // behaves like 0.5: its pole exp (-pi) = 0.0432 gives the -0.68 dB.
        float cutoff, mode;
        double low, middle, high; ///< dB at 0.001, 0.05 and 0.4 of the sample rate
    } cases[] {
        { 0.05f, 0.49f, 0.0, -2.97, -15.72 }, { 0.05f, 0.5f, -33.91, -2.94, -0.01 }, { 0.05f, 1.2f, -33.91, -2.94, -0.01 },
        { 0.05f, 2.0f, 0.0, -2.97, -15.72 },  { 0.7f, 0.0f, 0.0, -0.02, -0.68 },
    };

    for (auto& c : cases)
    {
        OnePole filter;
        filter.setParameter (OnePole::cutoff, c.cutoff);
        filter.setParameter (OnePole::mode, c.mode);

        EXPECT_NEAR (gainInDb (filter, 0.001), c.low, 0.02) << c.cutoff << ' ' << c.mode;
        EXPECT_NEAR (gainInDb (filter, 0.05), c.middle, 0.02) << c.cutoff << ' ' << c.mode;
        EXPECT_NEAR (gainInDb (filter, 0.4), c.high, 0.02) << c.cutoff << ' ' << c.mode;
    }
}

TEST (OnePole, GivesTheSameSampleBySampleAndInBlocks)
{
    OnePole one, other;

    for (auto* filter : { &one, &other })
        filter->setParameter (OnePole::cutoff, 0.1f);

    for (int block = 0; block < 10; ++block)
    {
        float in[16], out[16];
        // Runs through -2 to 2 again and again and starts one value later in each block, so the
        // blocks differ.
        std::generate (in, in + 16, [i = block]() mutable { return (float) (i++ % 5) - 2.0f; });
        one.processChannel16 (in, out);

        for (int i = 0; i < 16; ++i)
            ASSERT_FLOAT_EQ (other.processSample (in[i]), out[i]);
    }
}

TEST (OnePole, RecoversFromBadInputAndFallsSilent)
{
    for (float badSample : bad)
        for (float mode : { 0.0f, 1.0f })
        {
            OnePole filter;
            filter.setParameter (OnePole::cutoff, 0.01f);
            filter.setParameter (OnePole::mode, mode);
            expectRecovery (filter, badSample);

            filter.processSample (badSample);
            // The tail has already ended at 0, so whatever came out here would be left over from
            // the bad sample.
            EXPECT_EQ (filter.processSample (0.0f), 0.0f);
        }
}

// Its pole for 10 Hz at 48 kHz is 0.99869, and it is down by 3 dB there.
TEST (DCFilter, TakesOutAnOffsetAndLittleElse)
{
    DCFilter filter;
    // The normalised value is a frequency divided by the sample rate, and the pole is exp (-2 pi)
    // to the power of it.
    filter.setParameterFrom0to1 (DCFilter::pole, 10.0f / 48000.0f);
    EXPECT_NEAR (filter.getParameter (DCFilter::pole), 0.99869f, 1e-5f);
    EXPECT_NEAR (gainInDb (filter, 0.01), 0.0, 0.02);

    std::vector<float> offset (48000, 1.0f);
    filter.processChannel (offset.data(), offset.data(), offset.size());
    EXPECT_LT (std::abs (offset.back()), 1e-5f);

    for (float badSample : bad)
        expectRecovery (filter, badSample);
}
