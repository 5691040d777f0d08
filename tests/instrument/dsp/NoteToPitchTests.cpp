/*
 * Checks the conversion between normalised parameter values and what they stand for: the pitch
 * becomes a phase step in cycles per sample, the tuning a frequency in Hz. The first test goes
 * there and back and measures both errors in cents. The second covers the ends of the tuning range
 * and input that isn't finite.
 */
#include "instrument/dsp/NoteToPitch.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace fennik;

TEST (NoteToPitch, IsInTuneToAHundredthOfACentBothWays)
{
    // At a rate of 1 the step is the frequency itself, so an error in the pitch can't hide behind
    // the division by the rate.
    for (float sampleRate : { 1.0f, 44100.0f, 192000.0f })
        for (float tuning : { 432.0f, 440.0f })
        {
            NoteToPitch converter (128.0f, 106.0f);
            converter.prepare (16, sampleRate);
            converter.setParameter (NoteToPitch::tuning, tuning);

            for (double note = -100.0; note < 140.0; note += 0.37)
            {
                // The inverse of note = normalised * 128 - 106. Notes above 22 give values above
                // 1, which must convert just as exactly.
                const auto normalised = (float) ((note + 106.0) / 128.0);
                const float step = converter.convertFrom0to1 (NoteToPitch::pitch, normalised);
                const double exact = tuning * std::exp2 ((note - 69.0) / 12.0) / sampleRate;

                ASSERT_NEAR (1200.0 * std::log2 (step / exact), 0.0, 0.01) << note;
                // One unit of the normalised value is 128 semitones of 100 cents, hence the factor
                // of 12800.
                ASSERT_NEAR (1200.0 * 128.0 / 12.0 * (converter.convertTo0to1 (NoteToPitch::pitch, step) - normalised), 0.0, 0.01) << note;
            }
        }
}

TEST (NoteToPitch, MapsTheTuningTo100HzAndTakesBadPitchesFor0)
{
    NoteToPitch converter (192.0f, 60.0f);

    for (auto [normalised, hz] : { std::pair (0.0f, 400.0f), std::pair (0.4f, 440.0f), std::pair (1.0f, 500.0f) })
    {
        EXPECT_FLOAT_EQ (converter.convertFrom0to1 (NoteToPitch::tuning, normalised), hz);
        EXPECT_NEAR (converter.convertTo0to1 (NoteToPitch::tuning, hz), normalised, 1e-6f);
    }

    // NaN never equals itself, so the comparison also fails if a bad value gets through to the
    // result.
    for (float bad : { std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity() })
        EXPECT_EQ (converter.convertFrom0to1 (NoteToPitch::pitch, bad), converter.convertFrom0to1 (NoteToPitch::pitch, 0.0f));
}
