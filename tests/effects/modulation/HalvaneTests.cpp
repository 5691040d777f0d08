/*
 * Checks the Halvane reverb by its response to impulses, noise and a low tone, at host rates from
 * 22050 to 192000 Hz. Reverb sets parameters by value, starts the plugin and lets it run on
 * silence, so a test's first sound meets a plugin already at work. Early and late sound are told
 * apart by setting Mix to 1 and Early/Late Mix to 0 or 1. Expected values are reflection times and
 * gains, recorded peaks, or the output of a second Reverb.
 */
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{

/** A Halvane that has been running for a while with these parameters (0 to 1). */
struct Reverb : host::Plugin
{
    struct Value
    {
        const char* name;
        float value;
    };

    explicit Reverb (const std::vector<Value>& values, double hostRate = 48000.0) : Plugin ("Halvane")
    {
        // Values are set in the order given, so a name that occurs twice ends up with its last
        // value.
        for (const auto& v : values)
            setParameter (v.name, v.value);

        start (hostRate, 512);
        process (host::stereo (host::silence ((int) (hostRate * 0.05))));
    }

    host::Channels respondToImpulse (double seconds, const std::vector<int>& blocks = { 512 })
    {
        const auto length = (int) (seconds * sampleRate());
        // The right input stays silent, so whatever appears on the right has crossed over from the
        // left.
        return process ({ host::impulse (length), host::silence (length) }, blocks);
    }
};

// The sum over a window gives a reflection's full level even after a low-pass has spread it over
// several samples. The window has to lie within the signal, as nothing checks it.
double sumOf (const host::Signal& signal, int start, int length)
{
    double sum = 0.0;

    for (int i = start; i < start + length; ++i)
        sum += signal[(size_t) i];

    return sum;
}

// Mean square times length is the sum of squares, so only signals of equal length compare fairly.
double energyOf (const host::Signal& signal) { return std::pow (host::rms (signal), 2.0) * (double) signal.size(); }

} // namespace

TEST (Halvane, ReflectsEarlySoundAtItsTimesAtEveryRate)
{
    // An impulse on the left arrives with half its level in the left line and 0.3 of it in the right one.
    struct Line
    {
        double seconds, inputLevel;
        std::vector<std::pair<double, double>> taps;
    };

    // The offsets count back from the line's end. At 44100 Hz the left line ends at 3924 and the
    // offset 0.0219 is 965 samples, so that reflection starts at 3924 - 1 - 965 = 2958 with a
    // level of 0.5 * 0.6 = 0.3.
    const Line lines[] = { { 0.089, 0.5, { { 0.0219, 0.6 }, { 0.0354, 0.4 }, { 0.0389, 0.3 }, { 0.0414, 0.3 }, { 0.0692, 0.1 } } },
                           { 0.069, 0.3, { { 0.011, 0.6 }, { 0.0182, 0.4 }, { 0.0189, 0.3 }, { 0.0213, 0.3 }, { 0.0431, 0.1 } } } };

    for (const double rate : { 22050.0, 32000.0, 44100.0, 48000.0, 96000.0, 192000.0 })
    {
        Reverb reverb ({ { "Mix", 1.0f }, { "Early/Late Mix", 0.0f } }, rate);
        const auto response = reverb.respondToImpulse (0.15);

        for (size_t side = 0; side < 2; ++side)
        {
            const auto& line = lines[side];
            const auto end = (int) (line.seconds * rate);
            // 0.6 ms has to stay below the smallest distance between two taps, the 0.7 ms from
            // 0.0182 to 0.0189, or a window would take in the next reflection.
            const auto width = (int) (0.0006 * rate); // the input's low-pass spreads each reflection

            for (const auto& [offset, gain] : line.taps)
            {
                const auto position = end - 1 - (int) (offset * rate);
                EXPECT_NEAR (sumOf (response[side], position, width), line.inputLevel * gain, 0.002) << rate << " Hz, " << offset;
                // Silence just before the window shows that the reflection does not come early,
                // which the sum alone could miss.
                EXPECT_NEAR (sumOf (response[side], position - 3, 3), 0.0, 0.002) << rate << " Hz, before " << offset;
            }

            // The line's end comes back with its full level, next to a tap of a tenth.
            EXPECT_NEAR (sumOf (response[side], end - 1, width), line.inputLevel * 1.1, 0.002) << rate;
        }
    }
}

TEST (Halvane, PlacesLateSoundAtEveryRate)
{
    // Four strong peaks a side for an impulse on the left, at full size and open filters
    struct Peak
    {
        int position;
        float level;
    };

    struct Case
    {
        int rate;
        size_t side;
        std::vector<Peak> peaks;
    };

    // Positions grow with the rate while the time stays: 1566 at 22050 Hz and 13633 at 192000 Hz
    // are both 71 ms. Levels do not carry over from one rate to another, so each rate has its own.
    const Case cases[] = {
        { 22050, 0, { { 1566, 0.05005f }, { 2271, -0.05571f }, { 2551, 0.05651f }, { 3552, 0.06419f } } },
        { 22050, 1, { { 1080, 0.05017f }, { 3506, 0.05012f }, { 3953, 0.05818f }, { 4233, -0.05602f } } },
        { 44100, 0, { { 3132, 0.03840f }, { 4543, -0.04169f }, { 5103, 0.04309f }, { 7105, 0.05115f } } },
        { 44100, 1, { { 2161, 0.03840f }, { 2721, -0.03878f }, { 7012, 0.03888f }, { 8057, 0.03988f } } },
        { 48000, 0, { { 3408, 0.03622f }, { 4944, -0.03979f }, { 5553, 0.04062f }, { 7733, 0.04290f } } },
        { 48000, 1, { { 2961, -0.03681f }, { 7632, 0.03660f }, { 8241, -0.03634f }, { 8769, 0.03987f } } },
        { 96000, 0, { { 6817, 0.01924f }, { 9889, -0.01916f }, { 11108, 0.01887f }, { 15467, 0.02219f } } },
        { 96000, 1, { { 4705, 0.01927f }, { 5924, -0.01901f }, { 15265, 0.01946f }, { 17376, 0.02063f } } },
        { 192000, 0, { { 13633, 0.01192f }, { 19777, -0.01233f }, { 22215, 0.01257f }, { 30933, 0.01404f } } },
        { 192000, 1, { { 9409, 0.01239f }, { 11847, -0.01298f }, { 32314, -0.01303f }, { 35079, 0.01699f } } }
    };

    for (const auto& [rate, side, peaks] : cases)
    {
        Reverb reverb ({ { "Mix", 1.0f }, { "Early/Late Mix", 1.0f }, { "Size", 1.0f } }, rate);
        // 0.3 s covers the latest peak of the table, 4233 samples at 22050 Hz or 0.192 s.
        const auto response = reverb.respondToImpulse (0.3);

        // Single samples are compared, not sums, so a shift by one sample can already fail.
        for (const auto& peak : peaks)
            EXPECT_NEAR (response[side][(size_t) peak.position], peak.level, 1.0e-5f) << rate << " Hz, " << peak.position;
    }
}

TEST (Halvane, DecaysWithinTheTailItReports)
{
    struct Case
    {
        double rate;
        float decay, density, size, bandwidth;
    };

    // Full decay is combined with both ends of density and of size; the last case has no decay and
    // a closed bandwidth.
    for (const auto& c : { Case { 48000.0, 1.0f, 1.0f, 1.0f, 1.0f }, Case { 22050.0, 1.0f, 1.0f, 0.0f, 1.0f }, Case { 22050.0, 1.0f, 0.0f, 1.0f, 1.0f },
                           Case { 192000.0, 0.5f, 0.5f, 0.5f, 1.0f }, Case { 44100.0, 0.0f, 1.0f, 0.3f, 0.0f } })
    {
        Reverb reverb ({ { "Mix", 1.0f }, { "Early/Late Mix", 1.0f }, { "Decay", c.decay }, { "Density", c.density },
                         { "Size", c.size }, { "Bandwidth", c.bandwidth } }, c.rate);
        const auto second = (int) c.rate;
        const auto loudest = host::rms (reverb.process (host::stereo (host::noise (0.5f, second)))[0]);
        // The extra second leaves something to measure behind the reported tail and gives the loop
        // at least one whole second.
        const auto tail = reverb.process (host::stereo (host::silence (reverb.tailSamples() + second)))[0];
        auto previous = std::numeric_limits<double>::max();

        for (int start = 0; start + second <= (int) tail.size(); start += second)
        {
            const auto energy = energyOf (host::slice (tail, start, second));
            // Each second may hold at most 0.1 % more energy than the one before. The tiny
            // constant leaves room for rounding once the sound has all but vanished.
            EXPECT_LE (energy, previous * 1.001 + 1.0e-20) << c.rate << " Hz, after " << start;
            previous = energy;
        }

        EXPECT_LT (host::toDb (host::rms (host::slice (tail, reverb.tailSamples())) / loudest), -80.0) << c.rate;
        // Holds for the case with Decay at 0 too: a reverb may not report next to no tail.
        EXPECT_GT (reverb.tailSamples(), second / 10) << c.rate;
    }
}

TEST (Halvane, SoundsTheSameInAnyBlockSize)
{
    const std::vector<Reverb::Value> values { { "Mix", 0.5f }, { "Size", 0.0f }, { "Predelay", 0.3f }, { "Damping", 0.5f } };
    const auto expected = Reverb (values).respondToImpulse (0.5, { 4800 });

    // The second list mixes very short blocks with one of 8192, far above the 512 given to start.
    for (const auto& blocks : std::vector<std::vector<int>> { { 64 }, { 1, 17, 8192, 300 } })
    {
        const auto response = Reverb (values).respondToImpulse (0.5, blocks);

        for (size_t side = 0; side < 2; ++side)
            EXPECT_LT (host::maxDifference (response[side], expected[side]), 1.0e-6f) << blocks[0];
    }
}

/** The bandwidth is the input's, the damping only the tank's; and of both coefficients there, only the decay makes the sound last. */
TEST (Halvane, EachControlWorksInItsPlace)
{
    // Measures the half second that follows the given time: for 1.0 it renders 72000 samples and
    // keeps the last 24000. Both sides of a comparison thus have the same length.
    const auto getEnergy = [] (float lateShare, double seconds, const char* control, float value)
    {
        const auto response = Reverb ({ { "Mix", 1.0f }, { "Early/Late Mix", lateShare }, { control, value } }).respondToImpulse (seconds + 0.5)[0];
        return energyOf (host::slice (response, (int) (seconds * 48000.0)));
    };

    // Damping runs against Bandwidth: 1000 Hz is 0.95109 on one and 0.04891 on the other. So 0.9
    // and 0.1 are both dark settings, yet only the bandwidth may dim the early sound.
    EXPECT_LT (getEnergy (0.0f, 0.0, "Bandwidth", 0.1f), 0.5 * getEnergy (0.0f, 0.0, "Damping", 0.9f));
    EXPECT_GT (getEnergy (1.0f, 1.0, "Decay", 0.9f), 10.0 * getEnergy (1.0f, 1.0, "Density", 0.9f));
}

TEST (Halvane, MixesDryAndWet)
{
    Reverb reverb ({ { "Mix", 0.0f }, { "Gain", 0.5f } });
    const auto input = host::noise (0.5f, 4800);
    const auto output = reverb.process (host::stereo (input));

    // Gain is a plain factor, so 0.5 halves each sample, and the dry sound must not be delayed.
    // ASSERT ends the test at the first wrong sample instead of reporting thousands.
    for (size_t i = 0; i < input.size(); ++i)
        ASSERT_FLOAT_EQ (output[1][i], 0.5f * input[i]);
}

TEST (Halvane, ANewSizeCutsTheLateSound)
{
    Reverb reverb ({ { "Mix", 1.0f }, { "Early/Late Mix", 1.0f }, { "Decay", 1.0f } });
    reverb.process (host::stereo (host::noise (0.5f, 48000)));
    // Makes sure that there is late sound left to cut; otherwise the last check would pass on
    // silence.
    EXPECT_GT (host::peak (reverb.process (host::stereo (host::silence (4800)))[0]), 0.05f);

    reverb.setParameter ("Size", 0.6f);
    // The change gets 512 samples to take effect before the output has to be silent.
    reverb.process (host::stereo (host::silence (512)));
    EXPECT_LT (host::peak (reverb.process (host::stereo (host::silence (512)))[0]), 1.0e-6f);
}

TEST (Halvane, MovesItsControlsWithoutClicks)
{
    // A low tone changes little from sample to sample; a tear shows as a step.
    const auto tone = host::sine (90.0, 0.2f, 48000, 48000.0, 1.5708);

    for (const char* name : { "Damping", "Density", "Bandwidth", "Decay", "Predelay", "Size", "Gain", "Mix", "Early/Late Mix" })
        for (const auto& [from, to] : { std::pair { 0.3f, 1.0f }, std::pair { 1.0f, 0.3f } })
        {
            // The tested control comes last, so it replaces the 0.5 or 0.9 when it is itself one
            // of the two mixes.
            Reverb reverb ({ { "Mix", 0.5f }, { "Early/Late Mix", 0.9f }, { name, from } });
            // Keeps one sample from before the change, so that a step right at the change is seen.
            // The tone has 90 whole cycles and starts at its crest, so it joins its repetition
            // smoothly; its own steps reach only 0.2 * 2 pi * 90 / 48000 = 0.0024.
            auto output = host::slice (reverb.process (host::stereo (tone), 64)[0], 47999);
            reverb.setParameter (name, to);
            const auto moved = reverb.process (host::stereo (tone), 64)[0];
            output.insert (output.end(), moved.begin(), moved.end());
            EXPECT_LT (host::largestStep (output), 0.01f) << name << " to " << to;
        }
}

TEST (Halvane, ShowsAndReadsItsUnits)
{
    struct Case
    {
        const char *name, *atStart, *typed, *shown;
        float value;
    };

    host::Plugin reverb ("Halvane");

    // The rows build on each other: the first Gain row leaves -6.00 dB, where the second starts,
    // and the third starts from -INF. The value for -6 dB is the factor 10^(-6/20) = 0.50119.
    for (const auto& c : { Case { "Enable", "1", "0", "0", 0.0f },
                           Case { "Damping", "18500 Hz", "1000 Hz", "1000 Hz", 0.95109f },
                           Case { "Density", "0.40", "0.1", "0.10", 0.11882f },
                           Case { "Bandwidth", "18500 Hz", "1000", "1000 Hz", 0.04891f },
                           Case { "Decay", "0.40", "0.8", "0.80", 0.99437f },
                           Case { "Predelay", "0 ms", "50 ms", "50 ms", 0.25f },
                           Case { "Size", "50%", "75", "75%", 0.75f },
                           Case { "Gain", "+0.00 dB", "-6", "-6.00 dB", 0.50119f },
                           Case { "Gain", "-6.00 dB", "-inf db", "-INF dB", 0.0f },
                           Case { "Gain", "-INF dB", "-120", "-INF dB", 0.0f },
                           Case { "Mix", "15 %", "40 %", "40 %", 0.4f },
                           Case { "Early/Late Mix", "75 %", "0", "0 %", 0.0f } })
    {
        EXPECT_EQ (reverb.parameterText (c.name), c.atStart) << c.name;
        EXPECT_TRUE (reverb.typeParameter (c.name, c.typed)) << c.name;
        EXPECT_EQ (reverb.parameterText (c.name), c.shown) << c.name;
        EXPECT_NEAR (reverb.parameter (c.name), c.value, 1.0e-5f) << c.name;
    }
}
