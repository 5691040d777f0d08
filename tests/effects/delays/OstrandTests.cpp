/*
 * Plays pings, noise and tones through a delay whose echoes change sides, and compares the output
 * with times and levels worked out by hand. The fixture types neutral settings before those of a
 * test, and its base class runs half a second of silence before the first signal. The tests cover
 * free and tempo-bound times, independence of the block size, pitch movement, hiss and the
 * presets.
 */
#include "Echoes.h"

namespace
{

/** Echoes at full level on a perfect tape, without the dry signal. */
struct Tape : Delay
{
    explicit Tape (Typed typed, double hostRate = 48000.0, double tempo = 120.0, int beatUnit = 4)
        : Delay ("Ostrand", withDefaults (std::move (typed)), hostRate, tempo, beatUnit)
    {
    }

    static Typed withDefaults (Typed typed)
    {
        // They go in front because values are typed in order and the last one stays: a Feedback of
        // 50 from a test replaces the 0. Dry at -50 dB leaves 0.003 of the input, far below the
        // 0.04 that expectEchoes lets pass.
        typed.insert (typed.begin(), { { "Sync", "None" }, { "Wet", "0" }, { "Dry", "-50" }, { "Feedback", "0" } });
        return typed;
    }
};

} // namespace

TEST (Ostrand, EchoesAlternateBetweenTheSides)
{
    for (const double rate : { 22050.0, 48000.0, 192000.0 })
    {
        SCOPED_TRACE (rate);
        // The ping enters on the left only. Each round trip changes the side and halves the level.
        Tape pingPong ({ { "Delay", "100" }, { "Feedback", "50" } }, rate);
        expectEchoes (pingPong, 1.0f, 0.0f, { { 0, 0.1, 1.0f }, { 1, 0.2, 0.5f }, { 0, 0.3, 0.25f }, { 1, 0.4, 0.125f } });

        // The trim multiplies the left time and divides the right one: 125 ms and 80 ms. Two
        // rounds take 205 ms on either side. Input at -6 dB scales the echoes to 0.501, but not
        // the dry signal, which is 0.251 from its own level.
        Tape trimmed ({ { "Delay", "100" }, { "L/R Trim", "1.25" }, { "Feedback", "50" }, { "Input", "-6" }, { "Dry", "-12" } }, rate);
        expectEchoes (trimmed, 1.0f, 0.5f, { { 0, 0.0, 0.251f }, { 1, 0.0, 0.126f }, { 0, 0.125, 0.501f }, { 1, 0.08, 0.251f },
                                             { 0, 0.205, 0.125f }, { 1, 0.205, 0.251f }, { 0, 0.33, 0.125f }, { 1, 0.285, 0.063f }, { 0, 0.41, 0.031f }, { 1, 0.41, 0.063f } });
    }

    // The largest int stands for a tail without end, as the Pellory test of an amplifying loop
    // expects it.
    EXPECT_LT (Tape (Delay::Typed { { "Feedback", "99" } }).tailSamples(), std::numeric_limits<int>::max()) << "no echo is endless";
}

TEST (Ostrand, PlacesEchoesOnTheGrid)
{
    struct Case
    {
        double tempo;
        int beatUnit;
        const char *note, *offset, *trim;
        double left, right;
    };

    // The beat unit says which note the tempo counts: with 8, 120 eighths a minute make a
    // sixteenth 0.25 s. The last two cases meet the limits: 25 ms are raised to 60, and 12 s are
    // cut to 5 before the trim makes 7.5 and 3.33 of them.
    for (const auto& c : { Case { 120.0, 4, "Half", "0.75", "1", 0.75, 0.75 }, Case { 120.0, 4, "Quarter", "1", "1", 0.5, 0.5 },
                           Case { 90.0, 4, "eight", "1", "1", 1.0 / 3.0, 1.0 / 3.0 }, Case { 120.0, 8, "Sixteenth", "1", "1", 0.25, 0.25 },
                           Case { 300.0, 4, "Sixteenth", "0.5", "1", 0.06, 0.06 }, Case { 20.0, 4, "Half", "2", "1.5", 7.5, 5.0 / 1.5 } })
    {
        SCOPED_TRACE (std::string (c.note) + " at " + std::to_string (c.tempo));
        Tape tape ({ { "Sync", "Tempo" }, { "Note Delay", c.note }, { "Note Offset", c.offset }, { "L/R Trim", c.trim } }, 48000.0, c.tempo, c.beatUnit);
        // The left echo is never the earlier one in these cases, so its time decides how long to
        // listen.
        expectEchoes (tape, 1.0f, 1.0f, { { 0, c.left, 1.0f }, { 1, c.right, 1.0f } }, c.left + 0.05);
    }
}

TEST (Ostrand, SoundsTheSameInAnyBlockSize)
{
    const auto render = [] (const std::vector<int>& blocks)
    {
        Tape tape ({ { "Delay", "80" }, { "Feedback", "70" }, { "Wow Freq", "3" }, { "Wow Int", "60" }, { "Flutter Int", "50" } });
        tape.transport.isPlaying = true;
        auto output = tape.process (host::stereo (host::noise (0.25f, 19200)), blocks);

        // The change comes after 19200 samples, which is a whole number of rounds for each list of
        // blocks (4800, 64, and 1 + 31 + 608 = 640). Otherwise it would not fall on the same
        // sample in every rendering.
        tape.type ({ { "Delay", "100" }, { "L/R Trim", "1.2" }, { "High Cut", "2000" }, { "Wow Int", "10" } });
        const auto later = tape.process ({ host::noise (0.25f, 19200, 2), host::noise (0.25f, 19200, 3) }, blocks);

        for (size_t side = 0; side < 2; ++side)
            output[side].insert (output[side].end(), later[side].begin(), later[side].end());

        return output;
    };

    const auto expected = render ({ 4800 });

    for (const auto& blocks : std::vector<std::vector<int>> { { 64 }, { 1, 31, 608 } })
    {
        const auto output = render (blocks);

        for (size_t side = 0; side < 2; ++side)
            EXPECT_LT (host::maxDifference (output[side], expected[side]), 1.0e-4f) << blocks[0];
    }
}

TEST (Ostrand, WowAndFlutterMoveTheTape)
{
    // The steepest climb of a sine is 2 pi x rate x depth, and so is the change of pitch.
    struct Case
    {
        const char *wowHz, *wow, *flutterHz, *flutter;
        double change;
    };

    constexpr double toneHz = 500.0, pi = 3.14159265;

    // Wow at 100 % swings by 10 ms at 0.5 Hz but by only 2.5 ms at 4 Hz, as 2 pi x 4 x 0.0025 is 2
    // pi x 0.01. Flutter at 50 % and 20 Hz swings by 0.25 ms. A rate of 0 stands still.
    for (const auto& c : { Case { "0.5", "100", "20", "0", 2.0 * pi * 0.5 * 0.01 }, Case { "4", "100", "20", "0", 2.0 * pi * 0.01 },
                           Case { "4", "0", "20", "50", pi * 0.01 }, Case { "0", "100", "20", "0", 0.0 } })
    {
        SCOPED_TRACE (std::string (c.wowHz) + " Hz, " + c.flutter + " %");
        Tape tape ({ { "Delay", "200" }, { "Wow Freq", c.wowHz }, { "Wow Int", c.wow }, { "Flutter Freq", c.flutterHz }, { "Flutter Int", c.flutter } });
        // A second fills the 200 ms of delay. It holds 500 whole cycles, so the next tone joins
        // without a jump.
        tape.process (host::stereo (host::sine (toneHz, 0.5f, 48000)));
        // Two seconds hold one full turn of the slowest wow, with both its steepest climb and its
        // steepest fall.
        const auto output = tape.process (host::stereo (host::sine (toneHz, 0.5f, 96000)))[0];

        // The time between two rising zero crossings, to a fraction of a sample
        double previous = -1.0, shortest = 1.0e9, longest = 0.0;

        for (size_t i = 1; i < output.size(); ++i)
        {
            if (output[i - 1] < 0.0f && output[i] >= 0.0f)
            {
                // A straight line between the two samples: from -0.01 to 0.03 the crossing lies
                // 0.75 before the second one.
                const auto crossing = (double) i - output[i] / (output[i] - output[i - 1]);

                // The first crossing has no predecessor. Real ones are above zero, so -1 can't be
                // mistaken for one.
                if (previous >= 0.0)
                {
                    shortest = std::min (shortest, crossing - previous);
                    longest = std::max (longest, crossing - previous);
                }

                previous = crossing;
            }
        }

        const auto period = 48000.0 / toneHz;
        // The longest period is the lowest pitch. With a change of 0.0628 the 96 samples stretch
        // to about 102.4.
        EXPECT_NEAR (period / longest, 1.0 - c.change, 0.002);
        EXPECT_NEAR (period / shortest, 1.0 + c.change, 0.002);
    }
}

TEST (Ostrand, HissesGentlyAndSeparatelyOnBothSides)
{
    Tape tape (Delay::Typed { { "Noise", "100" } });
    const auto hiss = tape.process (host::stereo (host::silence (480000)));
    double product = 0.0, fourthPower = 0.0;

    for (size_t i = 0; i < hiss[0].size(); ++i)
    {
        product += (double) hiss[0][i] * hiss[1][i];
        fourthPower += std::pow ((double) hiss[0][i], 4.0);
    }

    const auto count = (double) hiss[0].size();

    // A hundredth of full scale, less what lies above 20 kHz
    EXPECT_NEAR (host::rms (hiss[0]), 0.00905, 0.0001);
    EXPECT_NEAR (host::rms (hiss[1]), 0.00905, 0.0001);
    // The same noise on both sides would give 0.00905², about 8.2e-5.
    EXPECT_NEAR (product / count, 0.0, 1.0e-6);
    EXPECT_NEAR (fourthPower / count / std::pow (host::rms (hiss[0]), 4.0), 3.0, 0.1); // as a normal distribution has it
}

TEST (Ostrand, PresetsSound)
{
    expectSoundPresets ("Ostrand");
}
