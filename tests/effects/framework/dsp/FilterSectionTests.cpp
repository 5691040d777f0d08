/*
 * Runs pulses, noise and tones through the filters and compares the sound with formulas, with the
 * response the filters report and with other runs. The early tests hold the settings still; later
 * ones change them between blocks and check that the output stays bounded, free of clicks and
 * independent of the block size. Much rests on two facts: the answer to a pulse holds a filter's
 * whole frequency response, and a change of settings takes a set number of samples to arrive.
 * Buffers are filtered in place, and the right channel may be null.
 */
#include "effects/framework/dsp/BiquadFilter.h"
#include "effects/framework/dsp/DspFilter.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

using namespace corvane;
using Dsp::FilterKind;
using Crossover = Dsp::SmoothedFilterDesign<Dsp::Butterworth::Design::BandPass<10>>;

namespace
{
    constexpr double sampleRates[] { 44100.0, 48000.0, 96000.0, 192000.0 };

    // Gives minus infinity for a gain of zero, which passes as agreement where less than -80 dB is
    // expected.
    double decibels (double gain) { return 20.0 * std::log10 (gain); }

    /** The prewarped analogue frequency that the bilinear transform puts at f. */
    double warped (double f, double sampleRate) { return std::tan (M_PI * f / sampleRate); }

    double gainAt (const FilterBase& filter, double f, double sampleRate)
    {
        return std::abs (filter.getResponse (f / sampleRate));
    }

    /** What the sound gets: the spectrum of the answer to one pulse on the right channel. */
    double measuredGain (const std::vector<float>& pulseAnswer, double f, double sampleRate)
    {
        // Adds up the samples times a pointer that turns by one step per sample, which is the
        // Fourier sum at the single frequency f. The answer has to die away within the buffer, or
        // its missing tail falsifies the result.
        const auto step = std::polar (1.0, -2.0 * M_PI * f / sampleRate);
        std::complex<double> sum, turn = 1.0;

        for (auto sample : pulseAnswer)
        {
            sum += (double) sample * turn;
            turn *= step;
        }

        return std::abs (sum);
    }

    /** Within 0.01 dB, down to where single precision ends. */
    ::testing::AssertionResult agrees (double measured, double expectedDb)
    {
        // Below -80 dB the exact value no longer counts: -95 measured for -120 expected passes,
        // while -70 for -90 fails.
        if (std::abs (decibels (measured) - expectedDb) < 0.01 || (expectedDb < -80.0 && decibels (measured) < -80.0))
            return ::testing::AssertionSuccess();

        return ::testing::AssertionFailure() << decibels (measured) << " dB in place of " << expectedDb;
    }

    std::vector<float> pulseAnswer (FilterBase& filter, int length)
    {
        std::vector<float> left ((size_t) length), right ((size_t) length);
        // Halving is exact in floating point, so the channels keep this ratio to the last bit as
        // long as they are treated alike and don't mix. The check reads sample 5, so length must
        // be at least 6.
        left[0] = 0.5f;
        right[0] = 1.0f;
        filter.process (left.data(), right.data(), length);

        EXPECT_EQ (left[5], 0.5f * right[5]);
        return right;
    }

    std::vector<float> noise (int length)
    {
        // The fixed seed gives the same samples at each call, so that runs with other settings or
        // block sizes can be compared sample by sample.
        std::minstd_rand random (1);
        std::uniform_real_distribution<float> values (-1.0f, 1.0f);
        std::vector<float> samples ((size_t) length);
        std::generate (samples.begin(), samples.end(), [&] { return values (random); });
        return samples;
    }

    float peak (const std::vector<float>& samples)
    {
        float highest = 0.0f;

        // One NaN or infinity makes the result infinite, and no later sample can lower it again.
        // Left to std::max, a NaN could go unnoticed.
        for (auto sample : samples)
            highest = std::isfinite (sample) ? std::max (highest, std::abs (sample)) : HUGE_VALF;

        return highest;
    }

    /** Runs noise through a filter in blocks and calls `change` with a running number before each one. */
    std::vector<float> sweep (FilterBase& filter, int length, int block, const std::function<void (int)>& change)
    {
        auto left = noise (length), right = left;

        for (int start = 0; start < length; start += block)
        {
            // Comes before the block it is numbered for, so a new setting applies from that
            // block's first sample on.
            change (start / block);
            filter.process (left.data() + start, right.data() + start, std::min (block, length - start));
        }

        return left;
    }
}

TEST (ButterworthFilter, CutsByTheFormulaAndDrawsWhatItDoes)
{
    for (auto sampleRate : sampleRates)
        for (auto kind : { FilterKind::lowPass, FilterKind::highPass })
            for (int order : { 1, 2, 3, 4 })
                for (double cutoff : { 30.0, 1000.0, 20000.0 })
                {
                    ButterworthFilter filter (kind);
                    filter.setParams ({ sampleRate, (double) order, cutoff });
                    // One second of output lets the slow decay of a 30 Hz cutoff end before the
                    // spectrum is taken.
                    const auto answer = pulseAnswer (filter, (int) sampleRate);

                    for (double f : { 10.0, 30.0, 1000.0, 12345.0, 0.49 * sampleRate })
                    {
                        SCOPED_TRACE (::testing::PrintToString (std::tuple (sampleRate, order, cutoff, f)));
                        // The gain depends on the ratio of the warped frequencies, turned upside
                        // down for a high pass. Order 2 at a ratio of 2 gives 1 + 2^4 = 17, or
                        // -12.3 dB.
                        const auto ratio = warped (f, sampleRate) / warped (cutoff, sampleRate);
                        const auto beyond = kind == FilterKind::lowPass ? ratio : 1.0 / ratio;
                        const auto expected = -10.0 * std::log10 (1.0 + std::pow (beyond, 2.0 * order));

                        EXPECT_NEAR (decibels (gainAt (filter, f, sampleRate)), expected, 0.001);

                        EXPECT_TRUE (agrees (measuredGain (answer, f, sampleRate), expected));
                    }
                }
}

TEST (DspFilter, PassesABandByTheFormula)
{
    struct Case { double center, width; };

    for (auto sampleRate : sampleRates)
        for (int order : { 2, 3, 10 })
            for (auto band : { Case { 1000.0, 500.0 }, Case { 5000.0, 9980.0 }, Case { 60.0, 30.0 }, Case { 15000.0, 4000.0 } })
            {
                DspFilter filter (std::make_unique<Crossover> (1000));
                filter.setParams ({ sampleRate, (double) order, band.center, band.width });
                filter.setOutputGain (0.5f);
                const auto answer = pulseAnswer (filter, 2 * (int) sampleRate);

                const auto lower = warped (band.center - band.width / 2.0, sampleRate);
                const auto upper = warped (band.center + band.width / 2.0, sampleRate);
                // An odd order is expected to act as the next even one, so 3 is computed as 4.
                const int evenOrder = order + order % 2;

                for (double f : { 10.0, 57.0, 500.0, 1250.0, 9000.0, 13000.0, 0.49 * sampleRate })
                {
                    SCOPED_TRACE (::testing::PrintToString (std::tuple (sampleRate, order, band.center, f)));
                    // Detuning is 0 in the warped middle of the band and 1 or -1 at its edges:
                    // with w = upper both numerator and denominator are upper * (upper - lower).
                    // The edges thus lie 3.01 dB below the middle at any order. The -6.0206 dB are
                    // the output gain of 0.5.
                    const auto w = warped (f, sampleRate), detuning = (w * w - lower * upper) / (w * (upper - lower));
                    const auto expected = -6.0206 - 10.0 * std::log10 (1.0 + std::pow (detuning, 2.0 * evenOrder));

                    EXPECT_NEAR (decibels (gainAt (filter, f, sampleRate)), expected, 0.001);
                    EXPECT_TRUE (agrees (measuredGain (answer, f, sampleRate), expected));
                }
            }
}

TEST (BiquadFilter, ShapesByTheFormula)
{
    constexpr float gainDb = 9.0f;
    constexpr double q = 2.0;
    // Stands for half the gain in decibels, so its square makes the full 9 dB. The peak formula
    // multiplies by it above the line and divides by it below, which gives that square at the
    // centre.
    const auto amplitude = std::pow (10.0, gainDb / 40.0);

    for (auto sampleRate : sampleRates)
        for (double frequency : { 10.0, 1000.0, 21000.0 })
            for (int shape = BiquadFilter::lowPass; shape <= BiquadFilter::highPass; ++shape)
            {
                BiquadFilter filter;
                filter.setCoefficients (BiquadFilter::makeCoefficients (sampleRate, frequency, q, gainDb, shape));
                const auto answer = pulseAnswer (filter, 2 * (int) sampleRate);

                for (double f : { 10.0, 100.0, 1000.0, 5000.0, 0.49 * sampleRate })
                {
                    SCOPED_TRACE (::testing::PrintToString (std::tuple (sampleRate, shape, frequency, f)));
                    const std::complex<double> s (0.0, warped (f, sampleRate) / warped (frequency, sampleRate));
                    const auto root = std::sqrt (amplitude) / q;
                    const auto damped = s * s + s / q + 1.0;

                    // Stands in the order of the shape numbers, which serve as the index: low
                    // pass, low shelf, peak, band pass, band stop, high shelf, high pass. Changing
                    // one order without the other would hold a shape against a foreign formula.
                    const std::complex<double> expected[] {
                        1.0 / damped,
                        amplitude * (s * s + root * s + amplitude) / (amplitude * s * s + root * s + 1.0),
                        (s * s + s * amplitude / q + 1.0) / (s * s + s / (amplitude * q) + 1.0),
                        s / q / damped,
                        (s * s + 1.0) / damped,
                        amplitude * (amplitude * s * s + root * s + 1.0) / (s * s + root * s + amplitude),
                        s * s / damped };

                    EXPECT_TRUE (agrees (measuredGain (answer, f, sampleRate), decibels (std::abs (expected[shape]))));
                    // Compares complex values, so the phase has to match as well as the gain.
                    EXPECT_NEAR (std::abs (filter.getResponse (f / sampleRate) - expected[shape]), 0.0, 1.0e-5);
                }
            }
}

TEST (BiquadFilter, LimitsWhatNoFilterCanDo)
{
    const auto same = [] (double f, double q, float gain, int shape, double limitedF, double limitedQ, float limitedGain)
    {
        return BiquadFilter::makeCoefficients (44100.0, f, q, gain, shape)
               == BiquadFilter::makeCoefficients (44100.0, limitedF, limitedQ, limitedGain, shape);
    };

    EXPECT_TRUE (same (5.0, 1.0, 0.0f, BiquadFilter::lowPass, 10.0, 1.0, 0.0f));
    // The upper limit is 0.49 times the sample rate, 0.49 * 44100 = 21609.
    EXPECT_TRUE (same (30000.0, 1.0, 0.0f, BiquadFilter::highPass, 21609.0, 1.0, 0.0f));
    EXPECT_TRUE (same (1000.0, 1.0, HUGE_VALF, BiquadFilter::lowShelf, 1000.0, 1.0, 100.0f));
    // A NaN frequency ends up at the lower limit of 10 Hz, as a frequency that is too low does.
    // The unknown shape 7 below gives default coefficients.
    EXPECT_TRUE (same (NAN, 0.0, -200.0f, BiquadFilter::peakNotch, 10.0, 1.0e-5, -100.0f));
    EXPECT_TRUE (BiquadFilter::makeCoefficients (44100.0, 1000.0, 1.0, 12.0f, 7) == Dsp::BiquadCoefficients {});
}

TEST (FilterSections, StayBoundedUnderTheWildestAutomation)
{
    std::minstd_rand random (2);
    const auto pick = [&] (std::initializer_list<double> values) { return values.begin()[random() % values.size()]; };
    // 0 Hz, and 30000 Hz at the two lower rates, lie outside what a filter can do, so the limits
    // are exercised along with the jumps.
    const auto frequency = [&] { return pick ({ 0.0, 20.0, 20.0, 300.0, 4000.0, 20000.0, 30000.0 }); };

    // Once in 2000 samples on average
    const auto isDue = [&] (int block) { return random() % 2000 < (unsigned) block; };

    // The chance of a change is block / 2000 per block: one in 2000 for single samples, while each
    // block of 2000 brings a new setting.
    for (auto sampleRate : { 22050.0, 44100.0, 192000.0 })
        for (int block : { 1, 37, 2000 })
        {
            for (int shape = BiquadFilter::lowPass; shape <= BiquadFilter::highPass; ++shape)
            {
                BiquadFilter filter;
                filter.prepare (sampleRate, 0.01);

                // The loudest steady gain is 3.98 * 10 = 39.8, so the limit of 40 leaves hardly
                // any room for a burst on top of it.
                const auto output = sweep (filter, 400000, block, [&] (int)
                {
                    const auto f = frequency(), q = pick ({ 0.1, 0.7, 10.0 }), gainDb = pick ({ -24.0, 0.0, 12.0 });

                    if (isDue (block))
                        filter.setCoefficients (BiquadFilter::makeCoefficients (sampleRate, f, q, (float) gainDb, shape));
                });

                // 12 dB with a resonance of 10
                EXPECT_LT (peak (output), 40.0f) << shape << " " << block << " " << sampleRate;
            }

            DspFilter crossover (std::make_unique<Crossover> (1000));
            const auto output = sweep (crossover, 400000, block, [&] (int)
            {
                // A width of 0 leaves no band at all, and 20000 around 300 Hz would put the lower
                // edge at -9700 Hz. Both have to be coped with while the order jumps too.
                const auto order = pick ({ 2.0, 2.0, 2.0, 10.0 }), width = pick ({ 0.0, 2.0, 300.0, 20000.0 });

                if (isDue (block))
                    crossover.setParams ({ sampleRate, order, frequency(), width });
            });
            EXPECT_LT (peak (output), 4.0f) << block << " " << sampleRate;

            for (auto kind : { FilterKind::lowPass, FilterKind::highPass })
            {
                ButterworthFilter cut (kind);
                const auto cutOutput = sweep (cut, 400000, block, [&] (int)
                {
                    if (isDue (block))
                        cut.setParams ({ sampleRate, pick ({ 1.0, 2.0, 4.0 }), frequency() });
                });
                EXPECT_LT (peak (cutOutput), 3.0f) << (int) kind << " " << block << " " << sampleRate;
            }
        }
}

TEST (BiquadFilter, WidensAPeakOrANotchWithoutABurst)
{
    // The tone lies on the filter's own frequency, where a narrow filter has stored the most
    // energy. Widening it must not let that out as a burst.
    for (const auto& [shape, gainDb] : { std::pair { BiquadFilter::peakNotch, 12.0f }, std::pair { BiquadFilter::peakNotch, -12.0f },
                                         std::pair { BiquadFilter::bandStop, 0.0f } })
        for (double from : { 40.0, 8.0, 0.3 })
            for (double to : { 0.3, 2.0, 40.0 })
            {
                BiquadFilter filter;
                filter.prepare (48000.0, 0.01);

                std::vector<float> left (48000);

                for (size_t i = 0; i < left.size(); ++i)
                    left[i] = (float) std::sin (2.0 * M_PI * 1000.0 / 48000.0 * (double) i);

                auto right = left;

                for (int start : { 0, 24000 })
                {
                    // Sets the first width before the tone starts and the second in the middle of
                    // it. With 12 dB the output may reach 3.98 * 1.12; for the cuts the limit is
                    // 1.12, as the input has a peak of 1.
                    filter.setCoefficients (BiquadFilter::makeCoefficients (48000.0, 1000.0, start == 0 ? from : to, gainDb, shape));
                    filter.process (left.data() + start, right.data() + start, 24000);
                }

                // No louder, within a decibel, than the steady peak or the input
                EXPECT_LT (peak (left), std::max (1.0f, std::pow (10.0f, gainDb / 20.0f)) * 1.12f) << shape << " " << from << " to " << to;
            }
}

TEST (FilterSections, JumpFarAndBackWithoutABurstOrAClick)
{
    BiquadFilter biquad;
    biquad.prepare (48000.0, 0.01);
    DspFilter crossover (std::make_unique<Crossover> (1000));

    const auto shape = [&] (int number, double f, double q, float gainDb)
    {
        // Copies the settings, which are gone once this outer call returns, but refers to the
        // filter, which the later calls have to reach.
        return [=, &biquad] { biquad.setCoefficients (BiquadFilter::makeCoefficients (48000.0, f, q, gainDb, number)); };
    };

    const auto band = [&] (double center, double width)
    {
        return [=, &crossover] { crossover.setParams ({ 48000.0, 4.0, center, width }); };
    };

    struct Case { const char* name; FilterBase& filter; std::function<void()> setHome, setAway; };

    const Case cases[] {
        { "shelf up", biquad, shape (BiquadFilter::lowShelf, 1000.0, 3.0, -12.0f), shape (BiquadFilter::lowShelf, 1000.0, 3.0, 12.0f) },
        { "wide cut", biquad, shape (BiquadFilter::peakNotch, 1000.0, 0.025, -30.0f), shape (BiquadFilter::highShelf, 300.0, 3.0, -18.0f) },
        { "other side", biquad, shape (BiquadFilter::lowPass, 200.0, 1.0, 0.0f), shape (BiquadFilter::highPass, 4000.0, 1.0, 0.0f) },
        { "other band", crossover, band (100.0, 70.0), band (5000.0, 3500.0) } };

    std::vector<float> tone (72000);

    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = (float) std::sin (2.0 * M_PI * 1000.0 / 48000.0 * (double) i);

    for (const auto& [name, filter, setHome, setAway] : cases)
        for (int stay : { 100, 24000 }) // the shorter one turns back on the way
        {
            const auto run = [&, &section = filter, stay = stay] (const std::function<void()>& home, const std::function<void()>& away)
            {
                auto output = tone;
                auto* next = output.data();
                // The first three cases share one biquad, so a run must not start with what the
                // one before left in it.
                section.reset();

                // The lengths add up to the 72000 samples of the tone, such as 24000 + 100 +
                // 47900. A stay of 100 is shorter than the glide of 480 or 1000 samples, so the
                // way home starts halfway.
                for (const auto& [set, length] : { std::pair { home, 24000 }, std::pair { away, stay }, std::pair { home, 48000 - stay } })
                {
                    set();
                    section.process (next, nullptr, length);
                    next += length;
                }

                // Drops the first quarter of a second, in which the filter settles on the tone.
                // The switch away, at sample 24000, is kept.
                output.erase (output.begin(), output.begin() + 12000);
                return output;
            };

            const auto output = run (setHome, setAway), home = run (setHome, setHome), away = run (setAway, setAway);

            // The 0.1 keeps the limit from shrinking to nothing where both settings nearly silence
            // the tone.
            EXPECT_LT (peak (output), 1.1f * std::max ({ peak (home), peak (away), 0.1f })) << name << " " << stay;
            EXPECT_NEAR (output.back(), home.back(), 1.0e-5f) << name << " " << stay;

            auto clicks = output;

            // One pass lowers 1000 Hz by 80 * log10 (0.577 / 0.0655) = 75.6 dB, so two leave about
            // 3e-8 of the tone. Whatever then reaches 1.0e-4 must be a click.
            for (int i = 0; i < 2; ++i)
            {
                ButterworthFilter cut (FilterKind::highPass);
                cut.setParams ({ 48000.0, 4.0, 8000.0 });
                cut.process (clicks.data(), nullptr, (int) clicks.size());
            }

            // The high passes start in the middle of the tone and make a click of their own. It is
            // cut away here, well before the switch, which now lies at sample 12000.
            clicks.erase (clicks.begin(), clicks.begin() + 6000);
            EXPECT_LT (peak (clicks), 1.0e-4f) << name << " " << stay;
        }
}

TEST (FilterSections, GlideAtTheSameSpeedInAnyBlockSize)
{
    BiquadFilter biquad;
    ButterworthFilter cut (FilterKind::lowPass);
    DspFilter crossover (std::make_unique<Crossover> (1000));

    // The glide length is in samples: 0.01 s * 48000 = 480 for the biquad, and for the crossover
    // the 1000 given to its constructor.
    struct Case { FilterBase& filter; std::function<void (double)> setFrequency; size_t glideLength; };

    const auto lowPass = [] (double f) { return BiquadFilter::makeCoefficients (48000.0, f, 1.0, 0.0f, BiquadFilter::lowPass); };

    const Case cases[] {
        { biquad, [&] (double f) { biquad.setCoefficients (lowPass (f)); }, 480 },
        { cut, [&] (double f) { cut.setParams ({ 48000.0, 4.0, f }); }, 1024 },
        { crossover, [&] (double f) { crossover.setParams ({ 48000.0, 6.0, f, f }); }, 1000 } };

    biquad.prepare (48000.0, 0.01);

    for (const auto& [filter, setFrequency, glideLength] : cases)
    {
        constexpr size_t changeAt = 2000;

        const auto run = [&, &section = filter, &set = setFrequency] (int block, double before, double after)
        {
            section.reset();
            set (before);

            return sweep (section, 8000, block, [&] (int number)
            {
                // The block sizes used all divide 2000, so the change falls on the same sample in
                // each run. From there on the same target is set again before each block, which
                // must not restart the glide.
                if (number * block >= (int) changeAt)
                    set (after);
            });
        };

        const auto output = run (2000, 500.0, 8000.0), before = run (2000, 500.0, 500.0), after = run (2000, 8000.0, 8000.0);

        // The first sample after the change may hardly move, as the glide sets out from the old
        // setting. 100 samples before its end the output must still be on the way, and 100 after
        // it must have arrived, which pins down the length.
        EXPECT_NEAR (output[changeAt], before[changeAt], 0.002f) << glideLength;
        EXPECT_GT (std::abs (output[changeAt + glideLength - 100] - after[changeAt + glideLength - 100]), 1.0e-5f) << glideLength;

        for (size_t i = changeAt + glideLength + 100; i < output.size(); ++i)
            ASSERT_NEAR (output[i], after[i], 1.0e-5f) << i << " " << glideLength;

        for (int block : { 1, 2, 5, 50, 1000 })
        {
            const auto inBlocks = run (block, 500.0, 8000.0);

            for (size_t i = 0; i < output.size(); ++i)
                ASSERT_NEAR (inBlocks[i], output[i], 1.0e-6f) << block << " " << i << " " << glideLength;
        }
    }
}

TEST (BiquadFilter, FadesInAndOutWhereEverythingPassedOrWill)
{
    constexpr int half = 2400, glideLength = 480;

    for (int shape = BiquadFilter::lowPass; shape <= BiquadFilter::highPass; ++shape)
    {
        const auto coefficients = BiquadFilter::makeCoefficients (48000.0, 300.0, 0.1, -24.0f, shape);

        BiquadFilter filter, alwaysOn;
        filter.prepare (48000.0, 0.01);
        // Has its coefficients in force from the start and begins at the same sample as the fade,
        // so it yields the sound that the other filter fades to and from.
        alwaysOn.setCoefficients (coefficients);

        const auto dry = noise (3 * half);
        auto output = dry, filtered = dry;
        alwaysOn.process (filtered.data() + half, nullptr, 2 * half);

        filter.process (output.data(), nullptr, half);
        filter.setCoefficients (coefficients);
        filter.process (output.data() + half, nullptr, half);
        filter.setCoefficients ({});
        filter.process (output.data() + 2 * half, nullptr, half);

        for (int i = 0; i < 3 * half; ++i)
        {
            // Rises from 1 / 480 at the start to 1 at start + 479. At i = 2639 the fade in stands
            // at 240 / 480 and the fade out at 0, so the output is half dry and half filtered; at
            // 5039 it is halfway out again. What is tested is thus a linear blend of the two
            // sounds, not a filter whose coefficients move.
            const auto glided = [=] (int start) { return std::clamp ((i + 1 - start) / (float) glideLength, 0.0f, 1.0f); };
            const auto part = glided (half) - glided (2 * half), in = dry[(size_t) i];
            ASSERT_NEAR (output[(size_t) i], in + part * (filtered[(size_t) i] - in), 1.0e-5f) << shape << " " << i;
        }
    }
}

TEST (FilterSections, OutliveBadSamplesAndFallSilent)
{
    BiquadFilter biquad;
    biquad.setCoefficients (BiquadFilter::makeCoefficients (44100.0, 10.0, 1.0, 24.0f, BiquadFilter::peakNotch));
    ButterworthFilter cut (FilterKind::highPass);
    cut.setParams ({ 44100.0, 3.0, 20.0 });

    for (FilterBase* filter : { (FilterBase*) &biquad, (FilterBase*) &cut })
    {
        // Bad samples count as zeros: the right channel gets zeros in their place, and both have
        // to come out equal. As NaN differs from itself, a NaN in the output would fail here too.
        std::vector<float> bad { 1.0f, NAN, HUGE_VALF, -HUGE_VALF, 0.5f }, clean { 1.0f, 0.0f, 0.0f, 0.0f, 0.5f };
        filter->process (bad.data(), clean.data(), 5);
        EXPECT_EQ (bad, clean);

        // After a minute without input the output has to be exactly 0, not just very small. The
        // filters sit at 10 and 20 Hz, where the tail is long.
        std::vector<float> silence (60 * 44100);
        filter->process (silence.data(), nullptr, (int) silence.size());
        EXPECT_EQ (silence.back(), 0.0f);
    }
}

TEST (BiquadFilter, SoundsTheSameInASeries)
{
    BiquadFilter together[7], apart[7];
    auto left = noise (3000), right = left, expected = left;

    for (int shape = 0; shape < 7; ++shape)
        for (auto* filter : { &together[shape], &apart[shape] })
        {
            filter->prepare (44100.0, 0.01);
            filter->setCoefficients (BiquadFilter::makeCoefficients (44100.0, 2000.0, 0.5, 0.0f, shape));
        }

    for (int start = 0; start < 3000; start += 1000)
    {
        // Moves the third filter to 1000, 2000 and 3000 Hz in turn. A glide of 0.01 s takes 441 of
        // the 1000 samples, so the series is checked both on the way and after arrival.
        const auto moved = BiquadFilter::makeCoefficients (44100.0, 1000.0 + start, 1.0, 6.0f, BiquadFilter::peakNotch);
        together[2].setCoefficients (moved);
        apart[2].setCoefficients (moved);

        BiquadFilter::processSeries (together, 7, left.data() + start, right.data() + start, 1000);

        for (auto& filter : apart)
            filter.process (expected.data() + start, nullptr, 1000);
    }

    for (size_t i = 0; i < left.size(); ++i)
        ASSERT_NEAR (left[i], expected[i], 1.0e-6f) << i;

    // Both channels began with the same noise, so they must agree to the last bit.
    EXPECT_EQ (left, right);
}
