/*
 * Checks an FFT against a known cosine and then uses it to measure the harmonics in the bands of
 * the saw and triangle wavetables. cycleOf reads a band at its sample points, harmonicsOf turns
 * that cycle into amplitudes, and a test compares these with the Fourier series of both waves. The
 * last test reads between the points.
 */
#include "instrument/dsp/FFT.h"
#include "instrument/dsp/Wavetable.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

using namespace fennik;

namespace
{

constexpr int size = WavetableBand::size;

std::vector<float> cycleOf (const WavetableBand& band)
{
    std::vector<float> cycle;

    // A phase of 32 bits covers one cycle, so the index goes into its top bits and the fraction
    // for interpolation stays 0.
    for (std::uint32_t i = 0; i < size; ++i)
        cycle.push_back (band.read (i << (32 - WavetableBand::order)));

    return cycle;
}

std::vector<float> harmonicsOf (const WavetableBand& band)
{
    std::vector<float> spectrum (size), levels;
    Ostrake::FFT::create (WavetableBand::order)->forward (cycleOf (band).data(), spectrum.data());

    // Real and imaginary parts lie side by side, so size floats hold size / 2 pairs.
    for (int i = 0; i < size / 2; ++i)
        levels.push_back (std::hypot (spectrum[(size_t) (2 * i)], spectrum[(size_t) (2 * i + 1)]));

    return levels;
}

} // namespace

TEST (FFT, MeasuresAmplitudesAndGoesBack)
{
    constexpr int length = 64;
    const auto fft = Ostrake::FFT::create (6);
    std::vector<float> samples, spectrum (length), result (length);

    for (int i = 0; i < length; ++i)
        samples.push_back (0.25f + 0.5f * std::cos ((float) (2.0 * M_PI * 5.0 * i / length)));

    fft->forward (samples.data(), spectrum.data());
    // A constant part counts twice: 0.25 comes out as 0.5. The cosine's 0.5 stays as it is and,
    // with 5 cycles, stands at 2 * 5 = 10.
    EXPECT_NEAR (spectrum[0], 0.5f, 1e-5f);
    EXPECT_NEAR (spectrum[10], 0.5f, 1e-5f);
    EXPECT_NEAR (spectrum[12], 0.0f, 1e-5f);

    fft->inverse (spectrum.data(), result.data());

    for (size_t i = 0; i < length; ++i)
        ASSERT_NEAR (result[i], samples[i], 1e-5f) << i;

    // In place, the highest frequency survives, too.
    samples.assign (2 * length, 0.0f);

    for (size_t i = 0; i < length; ++i)
        samples[i] = i % 2 == 0 ? 1.0f : -1.0f;

    fft->forwardInPlace (samples.data());
    fft->inverseInPlace (samples.data());
    EXPECT_NEAR (samples[0], 1.0f, 1e-5f);
    EXPECT_NEAR (samples[1], -1.0f, 1e-5f);
}

TEST (Wavetable, BandsHoldTheHarmonicsThatTheirNotesCanHave)
{
    // The number of harmonics in the band of each half octave, from below note 5 up.
    constexpr int counts[] { 2047, 1447, 1022, 723, 510, 361, 254, 180, 126, 89, 62, 44, 30, 21, 14, 10, 6, 4, 2, 1, 1 };
    float octaves = 0.25f;

    for (int count : counts)
    {
        const auto saw = harmonicsOf (Wavetable::getSaw().bandForPitch (octaves));
        const auto triangle = harmonicsOf (Wavetable::getTriangle().bandForPitch (octaves));

        for (int i = 1; i < size / 2; ++i)
        {
            const double x = M_PI * i;
            // The factor is almost 1 for the lowest harmonics and about pi / 2 for number 2047,
            // where x / size is nearly pi / 2.
            const double sampled = x / size / std::sin (x / size); // the steps between samples lift the highest harmonics
            ASSERT_NEAR (saw[(size_t) i], i <= count ? 2.0 / x * sampled : 0.0, 2e-6) << count << " " << i;
            ASSERT_NEAR (triangle[(size_t) i], i <= count && i % 2 == 1 ? 8.0 / (x * x) * sampled * sampled : 0.0, 2e-6) << count << " " << i;
        }

        octaves += 0.5f;
    }

    // Pitches beyond either end get the first or the last band.
    EXPECT_EQ (&Wavetable::getSaw().bandForPitch (-0.5f), &Wavetable::getSaw().bandForPitch (0.25f));
    EXPECT_EQ (&Wavetable::getSaw().bandForPitch (100.0f), &Wavetable::getSaw().bandForPitch (9.75f));
}

TEST (Wavetable, ReadsBetweenSamplesAndAcrossTheEnd)
{
    const auto& saw = Wavetable::getSaw().bandForPitch (0.0f);
    const auto& triangle = Wavetable::getTriangle().bandForPitch (0.0f);

    EXPECT_EQ (saw.read (0), 1.0f);
    EXPECT_EQ (saw.read (0x80000000u), 0.0f);
    // Half a step past the middle: with 4096 samples a step is 0x100000, and the saw falls by 1 /
    // 2048 in it.
    EXPECT_EQ (saw.read (0x80080000u), -0.5f / 2048.0f);
    EXPECT_NEAR (saw.read (0xfff80000u), 1.0f / 2.0f / 2048.0f, 1e-7f); // halfway from almost -1 to 1
    EXPECT_EQ (triangle.read (0x40000000u), 1.0f);
    EXPECT_EQ (triangle.read (0xfff80000u), -0.5f / 1024.0f);
}
