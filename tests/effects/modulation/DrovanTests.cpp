/*
 * Drives the Drovan flanger through the plugin host and compares its output with delays and levels
 * worked out from the settings. A Drovan types its settings as text while it is built, signals
 * then go through process, and sum and centre reduce the output to a level and a position. The
 * plugin keeps its state between process calls, so some tests first send silence or sound and
 * measure a later call.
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

struct Drovan : Plugin
{
    explicit Drovan (const std::vector<Setting>& settings) : Plugin ("Drovan")
    {
        for (const auto& [parameter, text] : settings)
            EXPECT_TRUE (typeParameter (parameter, text)) << parameter;
    }
};

double sum (const Signal& signal)
{
    double total = 0.0;

    for (auto sample : signal)
        total += sample;

    return total;
}

/** Where an echo lies between its two samples. */
double centre (const Signal& signal)
{
    double moment = 0.0;

    for (size_t i = 0; i < signal.size(); ++i)
        moment += (double) i * signal[i];

    // Each position is weighted by its sample: 0.7 at 10 and 0.3 at 11 give 10.3. The samples must
    // not add up to zero.
    return moment / sum (signal);
}

} // namespace

TEST (Drovan, DelaysAndFeedsBackAsSet)
{
    for (const auto rate : { 22050.0, 44100.0, 48000.0, 192000.0 })
        for (const auto milliseconds : { 0.0, 0.3, 5.0, 10.0 })
        {
            // The text from std::to_string lives only until the end of this declaration, so
            // Setting's pointers must not be used after the constructor.
            Drovan flanger ({ { "Delay", std::to_string (milliseconds).c_str() }, { "Depth", "0" }, { "Feedback", "40" }, { "Gain", "-6" },
                              { "Wet", "0" }, { "Dry", "-50" } });
            flanger.start (rate, 512);
            flanger.process (stereo (silence ((int) (0.02 * rate))));

            // At 48000 Hz, 5 ms are 240 samples: the first window covers 0 to 360, the second 361
            // to 600 with the repeat at 480. Even 0 ms counts as one sample.
            const auto samples = std::max (1.0, milliseconds * rate / 1000.0);
            const auto middle = (int) (1.5 * samples);
            const auto output = flanger.process ({ impulse (8000), silence (8000) }, { 512, 77 });

            EXPECT_NEAR (centre (slice (output[0], 0, middle + 1)), samples, 0.5) << milliseconds << " ms at " << rate;
            // -6 dB is a factor of 10^(-6/20) = 0.501187, and 40 % feedback leaves 0.4 of that for
            // the repeat.
            EXPECT_NEAR (sum (slice (output[0], 0, middle + 1)), 0.501187, 0.001);
            EXPECT_NEAR (sum (slice (output[0], middle + 1, (int) samples)), 0.4 * 0.501187, 0.002);
            EXPECT_EQ (peak (output[1]), 0.0f);
        }
}

TEST (Drovan, SweepsWithTheSong)
{
    struct Case
    {
        const char* division;
        double tempo;
        int beatsPerBar, beatUnit;
        double beat;
        const char* middle;
        double delay;   // in ms, middle (1 + sin (2 pi phase)) from the song's beginning
    };

    // Beat 9 in bars of four is 2.25 bars, so phase 0.25 doubles 5 ms to 10. Beat 14410 in a cycle
    // of 16 is phase 0.625: 5 (1 - 0.7071) = 1.464466. In the 7/8 case the cycle is 14 beats, so
    // 10.5 is phase 0.75 and the delay drops to 0.
    for (const auto& c : { Case { "1 bar", 120.0, 4, 4, 0.0,     "5",  5.0 },
                           Case { "1 bar", 120.0, 4, 4, 9.0,     "5",  10.0 },
                           Case { "1 bar", 120.0, 4, 4, 9.0,     "10", 20.0 },
                           Case { "4 bars", 90.0, 4, 4, 14410.0, "5",  1.464466 },
                           Case { "1 bar", 120.0, 3, 4, 3.25,    "5",  7.5 },
                           Case { "2 bars", 60.0, 7, 8, 10.5,    "5",  0.0 },
                           Case { "Off",   120.0, 4, 4, 1.0,     "5",  5.0 } })
    {
        // Depth stays at its initial 100 %, which the formula for the delay depends on.
        Drovan flanger ({ { "Sync", "On" }, { "Rate (Sync On)", c.division }, { "Delay", c.middle }, { "Feedback", "0" }, { "Wet", "0" }, { "Dry", "-50" } });
        flanger.process (stereo (silence (4800)));  // while the song stands at its beginning

        flanger.transport.isPlaying = true;
        flanger.transport.tempo = c.tempo;
        flanger.transport.beatsPerBar = c.beatsPerBar;
        flanger.transport.beatUnit = c.beatUnit;
        flanger.transport.ppqPosition = c.beat;
        flanger.transport.samplePosition = c.beat * 60.0 / c.tempo * 48000.0;

        // A ramp tells the delay by how far it lags behind.
        Signal ramp (1000);
        for (size_t i = 0; i < ramp.size(); ++i)
            ramp[i] = (float) i / 2000.0f;

        // Both positions go back by the ramp's length, so that the song reaches c.beat at the
        // sample after the ramp.
        flanger.transport.samplePosition -= 1000;
        flanger.transport.ppqPosition -= 1000.0 / 48000.0 * c.tempo / 60.0;
        flanger.process (stereo (ramp), 1000);

        // A delay of 240 samples reads the ramp at 760, which is 0.38, and 1000 - 2000 * 0.38
        // gives 240 again. The longest delay here, 960 samples, still falls within the ramp.
        const auto next = flanger.process (stereo (constant (0.5f, 1)), 1)[1][0];
        EXPECT_NEAR (1000.0 - 2000.0 * next, std::max (1.0, 48.0 * c.delay), 0.5) << c.division << " at " << c.beat;
    }
}

TEST (Drovan, FullFeedbackStaysBoundedAndKeepsNoOffset)
{
    Drovan flanger ({ { "Feedback", "100" }, { "Gain", "20" }, { "Wet", "0" }, { "Dry", "-50" } });
    const auto loud = flanger.process (stereo (constant (0.9f, 48000)))[0];
    EXPECT_TRUE (isFinite (loud));
    EXPECT_LE (peak (loud), 1.0f);

    flanger.process (stereo (silence (5 * 48000)));
    const auto tail = flanger.process (stereo (silence (48000)))[0];
    // Only the mean is limited, since an oscillation may go on at full feedback while an offset
    // may not.
    EXPECT_LT (std::abs (sum (tail) / 48000.0), 0.01);
}

TEST (Drovan, SoundsTheSameInAnyBlockSize)
{
    const auto input = stereo (noise (0.2f, 24000));
    // A new Drovan for each run keeps one run's state out of the next.
    const auto expected = Drovan ({}).process (input, 24000);

    for (int blockSize : { 1, 100, 8192 })
        EXPECT_LT (maxDifference (Drovan ({}).process (input, blockSize)[1], expected[1]), 1.0e-4f) << blockSize;
}

TEST (Drovan, ShowsWhatWasTyped)
{
    struct Case
    {
        const char *parameter, *atStart, *typed, *shown;
    };

    Drovan flanger ({});

    // One plugin serves all rows, so atStart also shows that the rows before left this parameter
    // alone. Units may be left out, and 200 % feedback stops at 100.
    for (const auto& c : { Case { "Gain", "+0.00 dB", "-3.5", "-3.50 dB" },
                           Case { "Delay", "5.0 ms", "1.7 ms", "1.7 ms" },
                           Case { "Depth", "100.0 %", "12.5", "12.5 %" },
                           Case { "Sync", "Off", "On", "On" },
                           Case { "Rate (Sync On)", "1/8t", "2 bars", "2 bars" },
                           Case { "Rate (Sync Off)", "3.00 Hz", "0.35", "0.35 Hz" },
                           Case { "----", "50.0", "62.5", "62.5" },
                           Case { "Feedback", "67.0 %", "200", "100.0 %" },
                           Case { "Wet", "-10.00 dB", "-60", "-INF dB" } })
    {
        EXPECT_EQ (flanger.parameterText (c.parameter), c.atStart) << c.parameter;
        EXPECT_TRUE (flanger.typeParameter (c.parameter, c.typed)) << c.parameter;
        EXPECT_EQ (flanger.parameterText (c.parameter), c.shown) << c.parameter;
    }
}

TEST (Drovan, TellsTheHostHowLongItRings)
{
    for (const char* feedback : { "0", "90", "97" })
    {
        Drovan ringing ({ { "Feedback", feedback }, { "Wet", "0" }, { "Delay", "10" }, { "Depth", "20" }, { "Rate (Sync Off)", "0.5" } });
        const auto tail = ringing.tailSamples();
        EXPECT_GT (tail, 0);
        ringing.process (stereo (noise (0.5f, 9600)));
        // Checks the 4800 samples after the reported tail, which have to stay below -80 dB of full
        // scale.
        EXPECT_LT (peak (slice (ringing.process (stereo (silence (tail + 4800)))[0], tail)), 1.0e-4f) << feedback;
    }
}
