/*
 * Runs the saw, triangle, pulse and sine oscillators through the same checks of tuning, aliasing,
 * block size, sync and modulation, with further tests for what only one of them can do. A table of
 * factories gives the shared tests a fresh oscillator for each run, so no phase is left over from
 * the one before. The usual path is make, set parameters, start and play. Settings made before
 * start() must survive its prepare(), and a start phase has to be set by then because the note
 * begins there.
 */
#include "instrument/dsp/FFT.h"
#include "instrument/dsp/SineOsc.h"
#include "instrument/dsp/WaveOscillator.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <functional>
#include <limits>
#include <memory>

using namespace fennik;

namespace
{

constexpr float sampleRate = 48000.0f;

// Lets one test body handle oscillators that share no class below AudioObject. A new oscillator
// added to the table is covered by all the tests that loop over it.
struct Kind
{
    const char* name;
    std::function<std::unique_ptr<AudioObject>()> make;
    // An index for setParameter and not an amount. It is kept here because the sine is addressed
    // through its own constant and the others through that of WaveOscillator.
    size_t syncOffset;
};

/** Every oscillator with plain settings, ready to play. */
const Kind kinds[] {
    { "saw", [] { return std::make_unique<WaveOscillator>(); }, WaveOscillator::syncOffset },
    { "triangle", []
      {
          auto triangle = std::make_unique<WaveOscillator>();
          triangle->setWavetable (&Wavetable::getTriangle());
          return triangle;
      }, WaveOscillator::syncOffset },
    { "pulse", []
      {
          auto pulse = std::make_unique<PulseOscillator>();
          pulse->setParameter (PulseOscillator::pulseWidth, 0.7f);
          return pulse;
      }, WaveOscillator::syncOffset },
    { "sine", []
      {
          auto sine = std::make_unique<SineOsc>();
          // With no offset and an asymmetry of 1 the wave is a pure sine, as the "plain" case
          // further down shows. An asymmetry of 0 would bend it towards a saw.
          sine->setParameter (SineOsc::syncOffset, 0.0f);
          sine->setParameter (SineOsc::asymmetry, 1.0f);
          return sine;
      }, SineOsc::syncOffset },
};

void start (AudioObject& oscillator, float note, float rate = sampleRate)
{
    // The order matters: the rate first, then the pitch, and the note last, so that it starts with
    // both in place. The pitch comes from the parameter; the key of 60 passed to noteOn is the
    // same for whatever is played.
    oscillator.prepare (16, rate);
    oscillator.setParameter (OscillatorBase::pitch, note);
    oscillator.noteOn (0, 0, 60, -1, -1, 0.0f, 1.0f);
}

std::vector<float> play (AudioObject& oscillator, int numSamples, const float* modulation = nullptr)
{
    // Calls continue where the last one stopped, so two calls in a row give one unbroken sound.
    // Without a modulation pointer the oscillator runs without input.
    std::vector<float> samples ((size_t) numSamples);
    oscillator.processChannel (modulation, samples.data(), samples.size());
    return samples;
}

/** Fades a stretch of sound in and out so smoothly that its spectrum shows what lies 120 dB below a neighbour. */
double window (double position)
{
    // The terms with their signs add up to nearly 0 at both ends, and their sizes to about 1 in
    // the middle. The first is the mean of the window, by which a spectrum has to be divided to
    // get its level back.
    constexpr double terms[] { 0.27105, -0.43330, 0.21812, -0.06593, 0.01081, -0.00078 };
    double sum = 0.0;

    for (int i = 0; i < 6; ++i)
        sum += terms[i] * std::cos (2.0 * M_PI * i * position);

    return sum;
}

// Correlates half a second with a turning pointer. The pointer's angle counts from sample 0 and
// not from begin, so a tone of exactly this frequency gives the same phase wherever it is
// measured, and any difference between two places is drift. There must be 24000 samples from begin
// on.
double phaseAt (const std::vector<float>& samples, size_t begin, double frequency)
{
    constexpr size_t length = 24000;
    std::complex<double> sum;

    for (size_t i = 0; i < length; ++i)
        sum += window ((double) i / length) * samples[begin + i] * std::polar (1.0, -2.0 * M_PI * frequency * (double) (begin + i) / sampleRate);

    return std::arg (sum);
}

} // namespace

TEST (Oscillators, AreInTuneToAHundredthOfACent)
{
    for (auto& kind : kinds)
    {
        for (float note : { 21.0f, 69.0f, 96.3f })
        {
            const auto oscillator = kind.make();
            start (*oscillator, note);

            const double frequency = 440.0 * std::exp2 ((note - 69.0) / 12.0);
            constexpr int seconds = 8;
            const auto samples = play (*oscillator, (seconds + 1) * (int) sampleRate);
            // Compares the phases eight seconds apart. The remainder makes the result unambiguous
            // up to half a cycle, which is 0.0625 Hz or about 0.25 cents at 440 Hz. The permitted
            // 0.01 cents are only 0.02 cycles there. The ninth second leaves room for the second
            // measurement.
            const double drift = std::remainder (phaseAt (samples, seconds * (size_t) sampleRate, frequency) - phaseAt (samples, 0, frequency), 2.0 * M_PI);

            EXPECT_NEAR (1200.0 * std::log2 (1.0 + drift / (2.0 * M_PI * seconds * frequency)), 0.0, 0.01) << kind.name << " " << note;
        }
    }
}

TEST (Oscillators, HaveNothingBetweenTheirHarmonics)
{
    constexpr int order = 16, length = 1 << order;

    for (auto& kind : kinds)
    {
        // Aliases fold to places that depend on pitch and rate. Fractional notes, a high one with
        // few harmonics below half the rate and a low rate keep them from landing on harmonics by
        // chance.
        for (auto [note, rate] : { std::pair (45.0f, 48000.0f), { 80.9f, 48000.0f }, { 112.0f, 48000.0f }, { 60.0f, 22050.0f } })
        {
            const auto oscillator = kind.make();
            start (*oscillator, note, rate);

            auto samples = play (*oscillator, length);
            std::vector<float> spectrum (length);
            // The fundamental as a fractional bin number: note 45 is 110 Hz, and 110 / 48000 *
            // 65536 is bin 150.2.
            const double fundamental = 440.0 * std::exp2 ((note - 69.0) / 12.0) / rate * length;

            for (int i = 0; i < length; ++i)
                samples[(size_t) i] *= (float) (window ((double) i / length) / 0.27105);

            Ostrake::FFT::create (order)->forward (samples.data(), spectrum.data());

            // The first bins hold what the window spreads from a constant offset, so the search
            // begins behind them.
            for (int bin = 8; bin < length / 2; ++bin)
            {
                // A harmonic may fill 8 bins to either side, which the window needs for its main
                // lobe. Zero is a multiple of the fundamental too, and the first condition keeps
                // its neighbourhood from passing as a harmonic.
                const bool isHarmonic = bin > 0.5 * fundamental && std::abs (std::remainder (bin, fundamental)) <= 8.0;
                const double level = std::hypot (spectrum[(size_t) (2 * bin)], spectrum[(size_t) (2 * bin + 1)]);
                ASSERT_TRUE (isHarmonic || level < 2e-5) << kind.name << " " << note << ", " << bin * rate / length << " Hz";
            }
        }
    }
}

// Compares for exact equality, so whatever an oscillator carries from one call to the next must
// not depend on where the calls are split. The single block of 1000 comes first and sets the
// standard.
TEST (Oscillators, SoundTheSameInAnyBlockSize)
{
    const std::vector<float> modulation (1000, 0.003f);

    for (auto& kind : kinds)
    {
        for (float depth : { 0.0f, 1.0f })
        {
            std::vector<float> expected;

            // Blocks of 16 leave 8 samples for the last call and blocks of 37 leave one, so
            // incomplete steps are covered as well as whole ones.
            for (size_t blockSize : { 1000u, 16u, 1u, 37u })
            {
                const auto oscillator = kind.make();
                oscillator->setParameter (OscillatorBase::startPhase, 0.3f);
                oscillator->setParameter (OscillatorBase::modulationDepth, depth);
                oscillator->setParameter (kind.syncOffset, 7.0f);
                start (*oscillator, 69.0f);

                std::vector<float> samples (1000);

                for (size_t i = 0; i < samples.size(); i += blockSize)
                    oscillator->processChannel (&modulation[i], &samples[i], std::min (blockSize, samples.size() - i));

                if (expected.empty())
                    expected = samples;

                EXPECT_EQ (samples, expected) << kind.name << " " << blockSize;
            }
        }
    }
}

// Tests hard sync through its period. The offset gives the audible wave another pitch than the
// master, so it repeats with the master's cycle only if it is restarted there.
TEST (Oscillators, BeginAgainWithEveryCycleOfTheMaster)
{
    for (auto& kind : kinds)
    {
        const auto oscillator = kind.make();
        oscillator->setParameter (kind.syncOffset, 7.0f);
        // The scale is the frequency of note 69. At 480 Hz a cycle takes exactly 100 samples, so
        // samples can be compared without reading between them.
        oscillator->setFrequencyScale (480.0f);
        start (*oscillator, 69.0f);

        const auto samples = play (*oscillator, 4800);
        float largestDifference = 0.0f, differenceOfHalfCycles = 0.0f;

        for (size_t i = 0; i + 100 < samples.size(); ++i)
        {
            largestDifference = std::max (largestDifference, std::abs (samples[i + 100] - samples[i]));
            // Half a cycle apart the sound must differ, or silence and a constant would pass the
            // check above.
            differenceOfHalfCycles = std::max (differenceOfHalfCycles, std::abs (samples[i + 50] - samples[i]));
        }

        EXPECT_LT (largestDifference, 0.01f) << kind.name;
        EXPECT_GT (differenceOfHalfCycles, 0.5f) << kind.name;
    }
}

TEST (Oscillators, AnInputMovesTheFrequency)
{
    // 480 Hz and as much again: 0.02 half cycles a sample.
    const std::vector<float> modulation (4800, 0.04f);

    for (auto& kind : kinds)
    {
        const auto oscillator = kind.make();
        oscillator->setFrequencyScale (480.0f);
        oscillator->setParameter (OscillatorBase::modulationDepth, 0.5f);
        start (*oscillator, 69.0f);
        const auto samples = play (*oscillator, 4800, modulation.data());

        // Both parts together make 960 Hz, and 48000 / 960 is 50 samples a cycle, half of what the
        // note alone would take.
        for (size_t i = 0; i + 50 < samples.size(); ++i)
            ASSERT_NEAR (samples[i + 50], samples[i], 0.01f) << kind.name << " " << i;

        // What isn't finite counts as no input.
        const std::vector<float> bad (16, std::numeric_limits<float>::quiet_NaN());
        play (*oscillator, 16, bad.data());
        // Back without input, the note must run at 480 Hz again, 100 samples a cycle. A phase
        // spoilt by NaN would stay so, and the comparisons would fail.
        const auto after = play (*oscillator, 200);

        for (size_t i = 0; i + 100 < after.size(); ++i)
            ASSERT_NEAR (after[i + 100], after[i], 0.01f) << kind.name << " " << i;
    }
}

TEST (SineOsc, BendsDrivesAndModulatesItsWave)
{
    // Calculated with double precision, sample after sample, from a quarter of the cycle on.
    constexpr size_t places[] { 0, 30, 77, 123, 399 };

    // The rows fill the members by position, so their order must match the declaration. In the
    // "plain" row, note 57 is 220 Hz, and 30 samples are 0.1375 cycles. From the quarter on, that
    // gives sin (2 pi * 0.3875) = 0.6494.
    const struct
    {
        const char* name;
        float note, syncOffset, asymmetry, saturation, shape;
        float samples[5];
    } cases[] {
        { "plain", 57, 0, 1.0f, 0.0f, 0.0f, { 1.00000f, 0.64945f, -0.60251f, -0.92085f, 0.47486f } },
        { "restarted", 57, 7, 1.0f, 0.0f, 0.0f, { -0.70144f, -0.87707f, -0.82425f, -0.18680f, 0.74113f } },
        { "saw", 57, 0, 0.0f, 0.0f, 0.0f, { 0.71223f, 0.34918f, -0.32055f, -0.83865f, 0.97248f } },
        { "leaning", 69, 0, 0.4f, 0.0f, 0.0f, { 0.83900f, -0.09938f, -0.61122f, 0.46865f, -0.98133f } },
        { "square", 57, 0, 1.0f, 1.0f, 0.0f, { 1.00000f, 1.00000f, -1.00000f, -1.00000f, 1.00000f } },
        { "high square", 93, 0, 1.0f, 0.5f, 0.0f, { 1.00000f, 1.00000f, 1.00000f, -1.00000f, -1.00000f } },
        { "triangle", 45, 0, 1.0f, -1.0f, 0.0f, { 1.00000f, 0.72642f, 0.29527f, -0.12802f, 0.65904f } },
        { "half a triangle", 93, 0, 1.0f, -0.3f, 0.0f, { 1.00000f, 0.74457f, 0.39699f, -0.98683f, -0.62083f } },
        { "modulated", 57, 0, 1.0f, 0.0f, 1.5f, { 1.00000f, 0.81527f, -0.86858f, -0.77968f, 0.98425f } },
        { "all at once", 69, 5, 0.3f, -0.5f, -2.0f, { 0.00944f, 0.27521f, -1.00000f, 1.00000f, -1.00000f } },
    };

    for (auto& c : cases)
    {
        SineOsc sine;
        sine.setParameter (SineOsc::syncOffset, c.syncOffset);
        sine.setParameter (SineOsc::asymmetry, c.asymmetry);
        sine.setParameter (SineOsc::saturation, c.saturation);
        sine.setParameter (SineOsc::shape, c.shape);
        // Has to come before start(), whose noteOn puts the phase there.
        sine.setParameter (SineOsc::startPhase, 0.25f);
        start (sine, c.note);
        const auto samples = play (sine, 400);

        for (size_t i = 0; i < 5; ++i)
            EXPECT_NEAR (samples[places[i]], c.samples[i], 2e-4f) << c.name << " " << i;
    }
}

// A wider setting shortens the high part and raises it so that the mean stays at 0. For 0.5 the
// wave is high for 1 - 0.5 / 2 = 75 % of the time at a level of 0.5, and 0.75 * 0.5 is balanced by
// 0.25 * 1.5 below zero.
TEST (PulseOscillator, IsAsWideAsItSaysAndHasNoOffset)
{
    for (float width : { 0.0f, 0.5f, 1.0f, 1.5f, 2.0f })
    {
        PulseOscillator pulse;
        pulse.setParameter (PulseOscillator::pulseWidth, width);
        // Note 33 is 55 Hz, so one second holds whole cycles and no cut one shifts the mean.
        start (pulse, 33.0f);

        const auto samples = play (pulse, (int) sampleRate);
        double sum = 0.0, numHigh = 0.0;

        for (float x : samples)
        {
            sum += x;
            numHigh += x > 0.0f ? 1.0 : 0.0;
        }

        EXPECT_NEAR (sum / sampleRate, 0.0, 1e-3) << width;

        // At 0 and 2 one of the two parts has no length left, and only the missing offset can be
        // checked. The wide tolerance of the peak allows for the ripple of a band-limited edge.
        if (width > 0.0f && width < 2.0f)
        {
            EXPECT_NEAR (numHigh / sampleRate, 1.0 - width / 2.0, 2e-3) << width;
            EXPECT_NEAR (*std::max_element (samples.begin(), samples.end()), width, 0.2f) << width;
        }
    }
}

TEST (Oscillators, NotesBeginWhereTheyAreTold)
{
    for (float startPhase : { 0.25f, 0.75f, 1.0f })
    {
        WaveOscillator saw;
        saw.setParameter (OscillatorBase::startPhase, startPhase);
        start (saw, 0.0f);
        // The saw falls from 1 to -1, so phase 0.25 gives 0.5 and 0.75 gives -0.5. A start phase
        // of 1 is the beginning of the next cycle and gives 1, not -1.
        EXPECT_NEAR (play (saw, 1)[0], startPhase == 1.0f ? 1.0f : 1.0f - 2.0f * startPhase, 1e-6f);
    }

    // Without a start phase, the next note goes on from the last.
    SineOsc sine;
    sine.setParameter (SineOsc::syncOffset, 0.0f);
    start (sine, 69.0f);
    play (sine, 1000);
    // 1000 samples at 440 Hz are 9.17 cycles, so the phase stands well inside a cycle and a
    // restart would show.
    const float phase = sine.getParameter (SineOsc::masterPhase);
    sine.noteOn (0, 0, 60, -1, -1, 0.0f, 1.0f);
    EXPECT_EQ (sine.getParameter (SineOsc::masterPhase), phase);
}
