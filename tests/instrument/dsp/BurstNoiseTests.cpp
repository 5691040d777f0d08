/*
 * Checks how often the noise draws a new value, how its power is spread over the octaves, and that
 * two instances differ. A helper plays one note on a fresh generator; another measures the power
 * in an octave of the result. The draws are random, so apart from the first sample of a note the
 * tests compare averages over long stretches.
 */
#include "instrument/dsp/BurstNoise.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>

using namespace fennik;

namespace
{

template <class Noise>
std::vector<float> play (float densityPitch, int numSamples, float sampleRate = 44100.0f)
{
    Noise noise;
    noise.prepare (16, sampleRate);
    noise.setParameter (BurstNoise::densityPitch, densityPitch);
    noise.noteOn (0, 0, 60, -1, -1, 0.0f, 1.0f);

    std::vector<float> samples ((size_t) numSamples);
    noise.processChannel (nullptr, samples.data(), samples.size());
    return samples;
}

/** The mean power per Hz from one frequency to its double, of many short stretches. */
double powerOfOctave (const std::vector<float>& samples, double frequency, double sampleRate = 44100.0)
{
    // Six frequencies stand for the octave, 352 to 592 Hz for one that begins at 320. The Hann
    // window keeps power from distant frequencies out. The sums are not scaled, so levels mean
    // something only against each other, and fewer than 4096 samples would leave the count at
    // zero.
    constexpr size_t length = 4096;
    double sum = 0.0;
    int count = 0;

    for (size_t begin = 0; begin + length <= samples.size(); begin += length)
    {
        for (double part : { 1.1, 1.25, 1.4, 1.55, 1.7, 1.85 })
        {
            std::complex<double> bin;

            for (size_t i = 0; i < length; ++i)
                bin += (0.5 - 0.5 * std::cos (2.0 * M_PI * (double) i / length)) * samples[begin + i]
                     * std::polar (1.0, -2.0 * M_PI * part * frequency * (double) i / sampleRate);

            sum += std::norm (bin);
            ++count;
        }
    }

    return 10.0 * std::log10 (sum / count);
}

} // namespace

TEST (BurstNoise, DrawsAsOftenAsItsDensitySays)
{
    // Every sample from note 137 on, else at half the note's frequency.
    const struct { float note; double drawsPerSecond; } cases[] {
        { 137.0f, 44100.0 },
        { 106.0f, 440.0 * std::exp2 (37.0 / 12.0) },
        { 82.0f, 440.0 * std::exp2 (13.0 / 12.0) },
    };

    for (auto& c : cases)
    {
        constexpr int seconds = 20;
        const auto samples = play<WhiteBurstNoise> (c.note, 44100 * seconds);
        int numDraws = 0;
        double power = 0.0;

        for (size_t i = 1; i < samples.size(); ++i)
        {
            // A value is held until the next draw, so a change marks a draw: note 106 is expected
            // to show about 3729 a second, or 74,600 in all.
            numDraws += samples[i] != samples[i - 1] ? 1 : 0;
            power += samples[i] * samples[i];
        }

        // A note opens with exactly 1. The later values spread evenly over -1 to 1, which has a
        // mean square of 1 / 3.
        EXPECT_EQ (samples[0], 1.0f);
        EXPECT_NEAR (numDraws / (c.drawsPerSecond * seconds), 1.0, 0.02) << c.note;
        EXPECT_NEAR (power / (double) samples.size(), 1.0 / 3.0, 0.02) << c.note;
    }
}

TEST (BurstNoise, WhiteIsEvenAndPinkFallsByThreeDecibelsAnOctave)
{
    const auto white = play<WhiteBurstNoise> (140.0f, 44100 * 8);
    const auto pink = play<PinkBurstNoise> (140.0f, 44100 * 8);

    EXPECT_NEAR (pink[0], 0.32661f, 1e-5f);

    const double whiteLevel = powerOfOctave (white, 320.0), pinkLevel = powerOfOctave (pink, 320.0);

    for (double frequency = 80.0; frequency < 10000.0; frequency *= 2.0)
    {
        EXPECT_NEAR (powerOfOctave (white, frequency), whiteLevel, 1.0) << frequency;
        // The added term undoes the fall: at 640 Hz it is 10 * log10 (2), about 3 dB.
        EXPECT_NEAR (powerOfOctave (pink, frequency) + 10.0 * std::log10 (frequency / 320.0), pinkLevel, 1.5) << frequency;
    }
}

TEST (BurstNoise, PinkSoundsAlikeAtEveryRate)
{
    constexpr float density = 106.0f;
    const auto levelOf = [&] (double frequency, int rate)
    {
        // The measure sums a fixed number of samples: for the same power per Hz it grows with the rate.
        return powerOfOctave (play<PinkBurstNoise> (density, 8 * rate, (float) rate), frequency, rate) - 10.0 * std::log10 (rate);
    };

    for (double frequency : { 320.0, 1280.0 })
        for (int rate : { 48000, 96000, 192000 })
            EXPECT_NEAR (levelOf (frequency, rate), levelOf (frequency, 44100), 1.0) << frequency << " Hz at " << rate;
}

TEST (BurstNoise, NoTwoSoundAlike)
{
    const auto a = play<WhiteBurstNoise> (140.0f, 44100), b = play<WhiteBurstNoise> (140.0f, 44100);
    double product = 0.0;

    for (size_t i = 0; i < a.size(); ++i)
        product += a[i] * b[i];

    // Two equal runs would give their mean square, 1 / 3, while independent ones scatter around 0
    // by only about 0.0016 over 44100 samples.
    EXPECT_NEAR (product / (double) a.size(), 0.0, 0.01);
}
