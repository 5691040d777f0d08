/*
 * Measures the Sorrith filter against formulas for its resonance and for the phase of its sweep,
 * and checks that it stays stable, free of clicks and true to its reported tail. The Sorrith
 * helper types its settings as text, in order, and the tests then play signals through it. Gains
 * are taken from the second half of a tone, and the sweep is read from the level of short windows.
 * Tests that need another sample rate call start before they play.
 */
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace host;

namespace
{

struct Setting
{
    const char *parameter, *text;
};

struct Sorrith : Plugin
{
    explicit Sorrith (const std::vector<Setting>& settings) : Plugin ("Sorrith")
    {
        for (const auto& [parameter, text] : settings)
            EXPECT_TRUE (typeParameter (parameter, text)) << parameter;
    }
};

constexpr double pi = 3.14159265358979;

} // namespace

TEST (Sorrith, ResonatesAsItsShapesSay)
{
    struct Resonance
    {
        const char* percent;
        // Resonance in percent becomes x from 0 to 1 in the formula below: 50 gives 0.025 + 39.975
        // * 0.03125 = 1.274219.
        double q;
    };

    // 0.025 + 39.975 x^5
    for (const auto& [percent, q] : { Resonance { "20", 0.037792 }, Resonance { "50", 1.274219 }, Resonance { "80", 13.124008 }, Resonance { "100", 40.0 } })
        for (const char* shape : { "0", "1", "2" })
            for (const auto& [rate, cutoff] : { std::pair { 22050.0, 3000.0 }, std::pair { 48000.0, 1000.0 }, std::pair { 192000.0, 12000.0 } })
            {
                // Setting only borrows its text, and the string from std::to_string lives until
                // the end of this declaration. That is long enough because the constructor types
                // the settings at once; a list kept in a variable would point to text that is
                // gone.
                Sorrith filter ({ { "Shape", shape }, { "Resonance", percent }, { "Cutoff", std::to_string (cutoff).c_str() },
                                  { "Cutoff Mod", "0" }, { "Wet", "0" }, { "Dry", "-50" } });
                filter.start (rate, 512);

                for (const auto frequency : { 0.5 * cutoff, cutoff, 2.0 * cutoff })
                {
                    // The analogue filter, with frequencies bent as the bilinear transform does
                    const auto s = std::complex<double> (0.0, std::tan (pi * frequency / rate) / std::tan (pi * cutoff / rate));
                    // Shape 0 is the low-pass, 1 the high-pass and 2 the band-pass. At the cutoff
                    // s is i, so s * s + 1 vanishes and all three have a gain of exactly q.
                    const auto numerator = *shape == '0' ? 1.0 : *shape == '1' ? s * s : s;
                    const auto expected = std::abs (numerator / (s * s + s / q + 1.0));

                    const auto second = (int) rate;
                    // The tone is quiet because a resonance of 40 lifts 0.02 to 0.8.
                    const auto input = sine (frequency, 0.02f, second, rate);
                    const auto output = slice (filter.process (stereo (input))[1], second / 2);
                    const auto gain = std::abs (response (slice (input, second / 2), output, frequency, rate));
                    EXPECT_NEAR (gain / expected, 1.0, 0.01) << "shape " << shape << ", Q " << q << ", " << frequency << " Hz at " << rate;
                }
            }
}

/** A square sweep between both ends of the range makes the low-pass a gate, open for the first half of each cycle. */
TEST (Sorrith, SweepsWithTheSong)
{
    struct Case
    {
        const char *division, *syncPhase, *stereoPhase;
        double tempo;
        int beatsPerBar, beatUnit;
        double beat;                        // where the song begins, in quarter notes
        // Phases are parts of a cycle. Stereo Phase is split between the sides: beat 5 of a 4-beat
        // cycle is at 0.25, and 90 degrees make that 0.125 on the left and 0.375 on the right.
        // Sync Phase counts double here: beat 14402.5 is at 0.5 of a quarter note, 45 adds 0.25,
        // and a stereo phase of 180 takes 0.25 from the left and gives it to the right, hence 0.5
        // and 1.0, which is 0.0 again.
        double cycleSeconds, left, right;   // the phases at the beginning
        double pulseWidth = 50.0;
    };

    // In 3/4 the cycle starts anew with the bar: beat 4.5 is 1.5 beats into the second bar, and
    // 1.5 / 2 is 0.75. The bar of 7/8 is expected to last 7 quarter notes, 3 s at 140, so beat 3.5
    // is its middle.
    for (const auto& c : { Case { "1/1", "0",  "0",   120.0, 4, 4, 0.0,      2.0,    0.0,   0.0 },
                           Case { "1/1", "0",  "90",  120.0, 4, 4, 5.0,      2.0,    0.125, 0.375 },
                           Case { "1/4", "45", "180", 90.0,  4, 4, 14402.5,  0.6667, 0.5,   0.0 },
                           Case { "1/2", "0",  "0",   150.0, 3, 4, 4.5,      0.8,    0.75,  0.75 },
                           Case { "1 bar", "0", "0",  140.0, 7, 8, 3.5,      3.0,    0.5,   0.5 },
                           Case { "1/1", "0",  "0",   120.0, 4, 4, 0.0,      2.0,    0.0,   0.0, 20.0 } })
    {
        // Cutoff stays at its default of 632.5 Hz, midway between 20 and 20000 Hz on a logarithmic
        // scale, so that full modulation reaches both ends.
        Sorrith filter ({ { "Resonance", "40" }, { "Cutoff Mod", "100" }, { "Waveform", "4" }, { "Rate", c.division }, { "Sync Phase", c.syncPhase },
                          { "Stereo Phase", c.stereoPhase }, { "Pulse Width", std::to_string (c.pulseWidth).c_str() }, { "Wet", "0" }, { "Dry", "-50" } });
        filter.transport.isPlaying = true;
        filter.transport.tempo = c.tempo;
        filter.transport.beatsPerBar = c.beatsPerBar;
        filter.transport.beatUnit = c.beatUnit;
        filter.transport.ppqPosition = c.beat;
        // The same place as ppqPosition, in samples: 5 beats at 120 are 2.5 s, or 120000 samples.
        filter.transport.samplePosition = c.beat * 60.0 / c.tempo * 48000.0;

        // The cycle of 3/4 that the first bar cuts short isn't asked for
        const auto duration = c.beatsPerBar == 3 ? 0.5 : 1.5;
        const auto output = filter.process (stereo (sine (2000.0, 0.2f, (int) (duration * 48000.0))), 300);

        for (int start = 480; start + 480 <= (int) output[0].size(); start += 480)
            for (size_t side = 0; side < 2; ++side)
            {
                // Taking off the floor also wraps phases below zero, which come up when the check
                // for silence looks back 40 ms from the first windows.
                const auto isOpenAt = [&] (double time)
                {
                    const auto phase = (side == 0 ? c.left : c.right) + time / c.cycleSeconds;
                    return phase - std::floor (phase) < c.pulseWidth / 100.0;
                };

                const auto seconds = start / 48000.0;
                const auto level = rms (slice (output[side], start, 480));

                // Both ends of the 10 ms window have to lie in the open part. A window with an
                // edge of the square in it is held to neither limit.
                if (isOpenAt (seconds) && isOpenAt (seconds + 0.01))
                {
                    EXPECT_GT (level, 0.1) << c.division << ", side " << side << ", " << seconds;
                }

                // A closing low-pass lets go of what it holds within 40 ms.
                if (! (isOpenAt (seconds - 0.04) || isOpenAt (seconds) || isOpenAt (seconds + 0.01)))
                {
                    EXPECT_LT (level, 0.01) << c.division << ", side " << side << ", " << seconds;
                }
            }
    }
}

TEST (Sorrith, ChangesItsShapeWithoutAClick)
{
    // Ten whole periods from the crest, so that the two runs join smoothly. With the cutoff at
    // 5000 Hz the low-pass lets this tone through and the high-pass nearly silences it, so an
    // abrupt change would be a step of almost 0.5. The tone's own largest step is about 0.0065.
    const auto tone = sine (100.0, 0.5f, 4800, 48000.0, pi / 2.0);

    for (const auto& [from, to] : { std::pair { "0", "1" }, std::pair { "1", "2" }, std::pair { "2", "0" } })
    {
        Sorrith filter ({ { "Shape", from }, { "Cutoff Mod", "0" }, { "Cutoff", "5000" }, { "Resonance", "90" }, { "Wet", "0" }, { "Dry", "-50" } });
        auto output = slice (filter.process (stereo (tone), 64)[0], 960);
        EXPECT_TRUE (filter.typeParameter ("Shape", to));
        const auto changed = filter.process (stereo (tone), 64)[0];
        output.insert (output.end(), changed.begin(), changed.end());
        EXPECT_LT (largestStep (output), 0.01f) << from << " to " << to;
    }
}

TEST (Sorrith, StaysCalmAtTheWildestSettings)
{
    for (const auto rate : { 22050.0, 44100.0, 192000.0 })
        for (const char* wave : { "0", "2", "4", "5" })
        {
            Sorrith filter ({ { "Sync", "Off" }, { "Frequency", "10000" }, { "Waveform", wave }, { "Resonance", "100" }, { "Cutoff Mod", "100" },
                              { "Cutoff", "20000" }, { "Wet", "0" } });
            filter.start (rate, 512);

            // Block sizes change during the run, and at 22050 the cutoff of 20000 Hz lies above
            // half the sample rate.
            const auto output = filter.process (stereo (noise (0.5f, (int) rate / 2)), { 1, 63, 512, 4000 })[0];
            EXPECT_TRUE (isFinite (output));
            // Silence would be finite too, so the filter also has to let something through.
            EXPECT_GT (rms (output), 0.01);

            filter.setParameter ("Cutoff Mod", 0.0f);
            filter.process (stereo (silence ((int) rate)));
            EXPECT_LT (peak (filter.process (stereo (silence (512)))[0]), 1.0e-6f) << rate << ", wave " << wave;
        }
}

TEST (Sorrith, SweepsBothSidesTogetherWithoutAStereoPhase)
{
    const auto output = Sorrith ({ { "Sync", "Off" }, { "Frequency", "10" } }).process (stereo (noise (0.2f, 48000)));
    EXPECT_EQ (maxDifference (output[0], output[1]), 0.0f);
}

TEST (Sorrith, SoundsTheSameInAnyBlockSize)
{
    const std::vector<Setting> settings { { "Sync", "Off" }, { "Frequency", "50" }, { "Stereo Phase", "60" }, { "Resonance", "70" } };
    const auto input = stereo (noise (0.2f, 24000));
    const auto expected = Sorrith (settings).process (input, 24000);

    // Both sides are compared because a Stereo Phase of 60 gives each its own sweep.
    for (int blockSize : { 1, 100, 8192 })
        for (size_t side = 0; side < 2; ++side)
            EXPECT_LT (maxDifference (Sorrith (settings).process (input, blockSize)[side], expected[side]), 1.0e-4f) << blockSize;
}

TEST (Sorrith, ShowsWhatWasTyped)
{
    struct Case
    {
        const char *parameter, *atStart, *typed, *shown;
    };

    Sorrith filter ({});

    // The order matters: the three Cutoff cases share one filter, and each starts from what the
    // one before it left. 10 Hz is raised to 20.0, the lowest cutoff. The bytes c2 b0 are the
    // degree sign in UTF-8.
    for (const auto& c : { Case { "Cutoff", "632.5 Hz", "1000", "1000.0 Hz" },
                           Case { "Cutoff", "1000.0 Hz", "12345.6 Hz", "12345.6 Hz" },
                           Case { "Cutoff", "12345.6 Hz", "10", "20.0 Hz" },
                           Case { "Resonance", "50.00 %", "33.33", "33.33 %" },
                           Case { "Sync", "On", "Off", "Off" },
                           Case { "Rate", "1/1", "1/8t", "1/8t" },
                           Case { "Frequency", "0.951 Hz", "2.5", "2.500 Hz" },
                           Case { "Sync Phase", "0.00 \xc2\xb0", "-90", "-90.00 \xc2\xb0" },
                           Case { "Wet", "-10.00 dB", "3", "+3.00 dB" },
                           Case { "Dry", "-40.00 dB", "-inf", "-INF dB" } })
    {
        EXPECT_EQ (filter.parameterText (c.parameter), c.atStart) << c.parameter;
        EXPECT_TRUE (filter.typeParameter (c.parameter, c.typed)) << c.parameter;
        EXPECT_EQ (filter.parameterText (c.parameter), c.shown) << c.parameter;
    }
}

TEST (Sorrith, TellsTheHostHowLongItsResonanceRings)
{
    // At 20 Hz: set there, or held there by the lowest point of a slow sweep
    for (const auto& [cutoff, depth] : { std::pair { "20", "0" }, std::pair { "200", "67" } })
    {
        // Full resonance is a Q of 40, which at 20 Hz fades with a time constant of 40 / (pi * 20)
        // = 0.64 s, so that 90 dB take about 6.6 s. A depth of 67 % of 1.5 decades is one decade,
        // from 200 down to 20 Hz. Sync Phase 135 counts double, 270 degrees, the lowest point of a
        // sine, and at 32 bars a cycle the sweep hardly leaves it while the sound dies.
        Sorrith ringing ({ { "Cutoff", cutoff }, { "Cutoff Mod", depth }, { "Resonance", "100" }, { "Rate", "32 bars" },
                           { "Sync Phase", "135" }, { "Wet", "0" }, { "Dry", "-50" } });
        const auto tail = ringing.tailSamples();
        ringing.process (stereo (noise (0.5f, 48000)));
        // 3.2e-5 is about -90 dB.
        EXPECT_LT (peak (slice (ringing.process (stereo (silence (tail + 4800)))[0], tail)), 3.2e-5f) << cutoff;
    }
}

TEST (Sorrith, AChangeOfPresetsIsNoLouderThanTheLouderOne)
{
    Sorrith filter ({});
    filter.transport.isPlaying = true;

    const auto play = [&] (int length = 96000) { return peak (filter.process (stereo (sine (220.0, 0.1f, length)))[0]); };

    // A strong resonance with a quiet output, and a gentle one with a loud output
    filter.setProgram ("Hard Envelope High Pass");
    play();
    const auto before = play();
    play (33600); // to where the sweeps are far apart
    filter.setProgram ("Pulsing Band Pass");
    // Holds the first 0.1 s after the switch, when the old resonance could still ring into the
    // new, louder output. The play after it lets the new preset settle before its own level is
    // taken.
    const auto change = play (4800);
    play();
    EXPECT_LT (change, 1.1f * std::max (before, play()));
}
