/*
 * Puts Tollen, Brastow, Orlec and Carvash to the test as a host sees them: settings go in as typed
 * text, sound goes in as blocks, and the expectations are read off the output samples. An Effect
 * types its settings, starts the plugin and flushes it with silence before the measured signal. It
 * keeps its state from one process call to the next, and several tests rely on that by changing a
 * setting between two calls and looking at the transition. The tests of texts and presets need no
 * sound and use a bare Plugin.
 */
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

using namespace host;

namespace
{

using Settings = std::vector<std::pair<std::string, std::string>>;

/** An effect with these settings typed in, past its fade-in and its first latency. */
struct Effect : Plugin
{
    Effect (const std::string& name, const Settings& settings, double hostRate = 48000.0) : Plugin (name)
    {
        type (settings);
        start (hostRate, 512);
        // 20 ms is twice the 10 ms of latency that the tests below expect of Orlec and Carvash.
        // Three channels serve the widest effect, and run() cuts them down for the others.
        run (Channels (3, silence ((int) (hostRate * 0.02))));
    }

    /** Leaves out the side-chain where there is none. */
    Channels run (Channels input, const std::vector<int>& blockSizes = { 512 })
    {
        input.resize (std::min (input.size(), (size_t) record().numInputs));
        return process (input, blockSizes);
    }

    void type (const Settings& settings)
    {
        // A refused text fails the test without ending it, so the remaining settings are still
        // typed.
        for (const auto& [parameter, text] : settings)
            EXPECT_TRUE (typeParameter (parameter, text)) << parameter;
    }
};

float fromDb (double db) { return (float) std::pow (10.0, db / 20.0); }

Signal join (Signal first, const Signal& second)
{
    first.insert (first.end(), second.begin(), second.end());
    return first;
}

} // namespace

//==============================================================================
TEST (Dynamics, TurnSteadyLevelsDownByTheirCurves)
{
    // Levels of a steady signal before and after the effect. Over its threshold a compressor gives
    // threshold + (input - threshold) / ratio: -10 dB at a threshold of -30 dB and 2:1 becomes -30
    // + 20 / 2 = -20 dB.
    struct Case
    {
        const char* effect;
        Settings settings;
        double inputDb, outputDb;
    };

    const Settings brastow { { "Threshold", "-30" }, { "Ratio", "2" } };
    const Settings louder { { "Threshold", "-30" }, { "Ratio", "2" }, { "Make-up Gain", "8" } };
    // The expected values fit a gain that falls by 10^(2 (1 - 1 / ratio)) - 1 dB for each dB below
    // the threshold. Ratio 2 makes that 9 dB, so -24 dB, which is 6 dB under, loses 54 dB and ends
    // at -78 dB. Ratio 1 makes it 0.
    const Settings gate { { "Threshold", "-18" }, { "Ratio", "2" } };
    // Inside the knee the loss grows with the square of the distance from the knee's upper end.
    // Ratio 1.5 has a full slope of 3.64159, so at -18 dB the loss is 3.64159 * 6 * 6 / 24 =
    // 5.4624 dB. Below the knee the hard curve holds again: 12 * 3.64159 = 43.6991 dB at -30 dB.
    const Settings softGate { { "Threshold", "-18" }, { "Ratio", "1.5" }, { "Soft Knee", "6" } }; // -24 to -12 dB
    const Settings limiter { { "Ceiling", "-20" } };
    // The same square law over 10 dB: 5 * 5 / 20 = 1.25 dB of loss at the ceiling, 9 * 9 / 20 =
    // 4.05 dB at -16 dB.
    const Settings softLimiter { { "Ceiling", "-20" }, { "Soft Knee", "On" } }; // -25 to -15 dB

    // Levels above full scale are turned down as if they were 0 dB. In the last case -8 dB is
    // raised to +4 dB, loses 10 dB, as 0 dB would at this ceiling, and 2 dB more at the output,
    // which leaves -8 dB.
    const Case cases[] = {
        { "Brastow", brastow, -10.0, -20.0 },
        { "Brastow", brastow, -30.5, -30.5 },
        { "Brastow", louder, -10.0, -12.0 },
        { "Brastow", louder, -40.0, -32.0 },
        { "Brastow", { { "Threshold", "-20" }, { "Ratio", "30" } }, -5.0, -19.5 },
        { "Brastow", { { "Threshold", "-10" }, { "Ratio", "2" } }, 3.0, -2.0 }, // counts as 0 dBFS
        { "Brastow", { { "Threshold", "-60" }, { "Ratio", "1" } }, -3.0, -3.0 },
        { "Tollen", { { "Sidechain", "Off" }, { "Threshold", "-20" }, { "Ratio", "4" } }, -8.0, -17.0 },
        { "Orlec", gate, -17.5, -17.5 },
        { "Orlec", gate, -24.0, -78.0 },
        { "Orlec", softGate, -13.0, -13.1517 },
        { "Orlec", softGate, -18.0, -23.4624 },
        { "Orlec", softGate, -30.0, -73.6991 },
        { "Orlec", { { "Threshold", "-3" }, { "Ratio", "1" } }, -50.0, -50.0 },
        { "Carvash", { { "Ceiling", "-6" } }, 0.0, -6.0 },
        { "Carvash", limiter, -20.5, -20.5 },
        { "Carvash", softLimiter, -25.0, -25.0 },
        { "Carvash", softLimiter, -20.0, -21.25 },
        { "Carvash", softLimiter, -16.0, -20.05 },
        { "Carvash", softLimiter, -10.0, -20.0 },
        { "Carvash", { { "Ceiling", "-10" }, { "Input Gain", "6" }, { "Output", "-2" } }, -8.0, -12.0 },
        { "Carvash", { { "Ceiling", "-10" }, { "Input Gain", "12" }, { "Output", "-2" } }, -8.0, -8.0 }, // 4 dB hotter than it counts
    };

    for (const auto& c : cases)
    {
        Effect effect (c.effect, c.settings);
        // Two seconds, so that the last sample shows the settled gain and not the attack.
        const auto output = effect.process (stereo (constant (fromDb (c.inputDb), 96000)));
        EXPECT_NEAR (toDb (output[0].back()), c.outputDb, 0.01) << c.effect << " at " << c.inputDb << " dB";
        EXPECT_EQ (output[0].back(), output[1].back());
    }
}

// At 2:1 the loud channel has to lose 5 dB, and the quiet one the same although it lies far below
// the threshold. Averaging the power of both channels would give only about 3.5 dB, and a peak
// detector about 6.5 dB.
TEST (Dynamics, FollowTheMeanPowerOfTheLouderChannel)
{
    // A sine with a peak of -6.99 dB has a level of -10 dB: 10 dB over the threshold.
    const auto loud = sine (5000.0, fromDb (-10.0) * std::sqrt (2.0f), 96000), quiet = sine (3000.0, 0.001, 96000);

    for (const auto& input : { Channels { loud, quiet }, Channels { quiet, loud } })
    {
        Effect brastow ("Brastow", { { "Threshold", "-20" }, { "Ratio", "2" }, { "Attack", "20" }, { "Release", "20" } });
        const auto output = brastow.process (input);

        // Only the second half counts, when the 20 ms times have long settled.
        for (size_t channel = 0; channel < 2; ++channel)
            EXPECT_NEAR (toDb (rms (slice (output[channel], 48000)) / rms (slice (input[channel], 48000))), -5.0, 0.05) << channel;
    }
}

// Both rows of an effect look at the same moments: sample 220 at 44.1 kHz and sample 480 at 96 kHz
// are both 5 ms in. The first gains differ a little between the rates; from 2 ms on they agree
// within 0.02 dB.
TEST (Dynamics, AttackHoldAndReleaseKeepTheirTimesAtEveryRate)
{
    struct Case
    {
        const char* effect;
        double rate;
        Settings settings;
        int loudSamples;
        float loud, quiet;
        std::vector<std::pair<int, double>> gainsDb; ///< at these samples after the loud part's start
    };

    // 0.5 is 33.98 dB over the threshold, and 4:1 takes off three quarters of that, so the gain
    // heads for -25.48 dB.
    const Settings ducker { { "Threshold", "-40" }, { "Ratio", "4" }, { "Attack", "10" }, { "Release", "100" } };
    // Ratio 1.1 costs 0.52 dB for each dB under 0 dB: 3.13 dB for 0.5, and 20.8 dB for 0.01, which
    // the release is still approaching at the last sample listed.
    const Settings gate { { "Threshold", "0" }, { "Ratio", "1.1" }, { "Attack", "5" }, { "Hold", "50" }, { "Release", "30" } };
    const Settings limiter { { "Ceiling", "-12" }, { "Release", "20" } };

    const Case cases[] = {
        { "Tollen", 44100.0, ducker, 4410, 0.5f, 0.0f,
          { { 22, -4.078 }, { 44, -9.998 }, { 220, -21.508 }, { 882, -25.332 }, { 4454, -25.466 }, { 4851, -24.585 }, { 11025, -6.366 } } },
        { "Tollen", 96000.0, ducker, 9600, 0.5f, 0.0f,
          { { 48, -3.788 }, { 96, -9.866 }, { 480, -21.501 }, { 1920, -25.331 }, { 9696, -25.466 }, { 10560, -24.587 }, { 24000, -6.369 } } },
        { "Orlec", 44100.0, gate, 882, 0.5f, 0.01f, // held up to sample 882 + 2205
          { { 0, -34.003 }, { 4, -24.506 }, { 44, -11.098 }, { 220, -4.294 }, { 3086, -3.133 }, { 3131, -3.434 }, { 3528, -6.065 }, { 7497, -20.524 } } },
        { "Orlec", 96000.0, gate, 1920, 0.5f, 0.01f, // held up to sample 1920 + 4800
          { { 0, -39.252 }, { 9, -25.306 }, { 96, -11.184 }, { 480, -4.297 }, { 6719, -3.133 }, { 6816, -3.431 }, { 7680, -6.062 }, { 16320, -20.524 } } },
        { "Carvash", 44100.0, limiter, 2205, 0.9f, 0.05f,
          { { 22, -2.697 }, { 44, -6.758 }, { 88, -9.324 }, { 2161, -11.085 }, { 2249, -10.958 }, { 2646, -5.491 }, { 3528, 0.0 } } },
        { "Carvash", 96000.0, limiter, 4800, 0.9f, 0.05f,
          { { 48, -2.457 }, { 96, -6.681 }, { 192, -9.305 }, { 4704, -11.085 }, { 4896, -10.962 }, { 5760, -5.505 }, { 7680, 0.0 } } },
    };

    for (const auto& c : cases)
    {
        Effect effect (c.effect, c.settings, c.rate);
        const auto length = (int) c.rate / 2;
        const auto burst = join (constant (c.loud, c.loudSamples), constant (c.quiet, length - c.loudSamples));

        // Only Tollen has a third channel, so that the gain shows on a steady signal there.
        const auto isKeyed = effect.record().numInputs == 3;
        // The output gets divided by this signal, so it must not be zero. Tollen's key falls
        // silent while its audio stays at 0.25; the other two carry the burst itself, whose quiet
        // part is above zero.
        const auto audio = isKeyed ? constant (0.25f, length) : burst;
        const auto output = effect.run ({ audio, audio, burst })[0];

        // What goes in at a sample comes out latencySamples() later, so the output is read that
        // much further on than the input.
        for (const auto& [sample, gainDb] : c.gainsDb)
            EXPECT_NEAR (toDb (output[(size_t) (sample + effect.latencySamples())] / audio[(size_t) sample]), gainDb, 0.01)
                << c.effect << " at " << c.rate << " Hz, sample " << sample;
    }
}

//==============================================================================
TEST (Dynamics, TollensThirdInputDucksTheOtherTwo)
{
    Effect tollen ("Tollen", { { "Threshold", "-30" }, { "Ratio", "2" } });
    EXPECT_EQ (tollen.record().numInputs, 3);
    EXPECT_EQ (tollen.record().numOutputs, 2);

    // One instance goes through all the steps, and three seconds let the default release run out
    // between them.
    const auto left = constant (0.5f, 144000), right = constant (-0.25f, 144000);
    const auto key = constant (fromDb (-20.0), 144000), nothing = silence (144000);

    const auto ducked = tollen.process ({ left, right, key });
    EXPECT_NEAR (toDb (ducked[0].back() / 0.5), -5.0, 0.01);
    EXPECT_NEAR (toDb (ducked[1].back() / -0.25), -5.0, 0.01);

    // The match is exact: with a silent key the gain has to return to 1 from the 5 dB of the step
    // before, not merely come near it.
    EXPECT_EQ (tollen.process ({ left, right, nothing })[0].back(), 0.5f);

    // With the side-chain off it hears itself: 23.98 dB over the threshold.
    tollen.type ({ { "Sidechain", "Off" } });
    EXPECT_NEAR (toDb (tollen.process ({ left, right, nothing })[0].back() / 0.5), -11.99, 0.01);

    // Its side-chain stays the third channel.
    tollen.stop();
    EXPECT_FALSE (tollen.setSpeakers (vst2::kSpeakerArrMono, 1, vst2::kSpeakerArrMono, 1));
    EXPECT_TRUE (tollen.setSpeakers (vst2::kSpeakerArrStereo, 2, vst2::kSpeakerArrStereo, 2));
}

//==============================================================================
TEST (Dynamics, ReportedLatencyIsTheDelayThatOneHears)
{
    enum State { on, off, bypassed };

    for (const std::string name : { "Orlec", "Carvash" })
    {
        Effect effect (name, {});

        // At the default ratio the gate could shape the impulse. Ratio 1 makes its curve flat, so
        // that the samples can be compared exactly. Carvash passes 0.5 anyway, under its default
        // ceiling of 0 dB.
        if (name == "Orlec")
            effect.type ({ { "Ratio", "1" } });

        for (const double rate : { 22050.0, 44100.0, 48000.0, 88200.0, 96000.0, 192000.0 })
            for (const auto* lookahead : { "0", "0.01", "5", "9.99", "10" })
                for (const auto state : { on, off, bypassed })
                {
                    // The start comes last, so that each combination is set before the first
                    // sample.
                    effect.typeParameter ("Lookahead", lookahead);
                    effect.setParameter ("Enable", state == off ? 0.0f : 1.0f);
                    effect.setBypass (state == bypassed);
                    effect.start (rate, 512);

                    const auto latency = effect.latencySamples();
                    // 10 ms, rounded down: 220 samples at 22.05 kHz. Neither lookahead nor state
                    // may change it, because a host lines up its tracks by this number.
                    EXPECT_EQ (latency, (int) (rate / 100.0));
                    EXPECT_EQ (effect.tailSamples(), latency);

                    const auto output = effect.process (stereo (impulse ((int) (rate / 25.0), 100, 0.5f)));

                    for (const auto& channel : output)
                        EXPECT_EQ (channel, impulse ((int) (rate / 25.0), 100 + latency, 0.5f)) << name << ' ' << rate << ' ' << lookahead << ' ' << state;
                }
    }
}

TEST (Dynamics, BypassIsAPlainDelayWithoutAClick)
{
    const Settings loud { { "Ceiling", "-20" }, { "Input Gain", "6" }, { "Output", "1" } };
    const Settings closed { { "Threshold", "0" }, { "Ratio", "100" } };

    for (const auto& [name, settings] : { std::pair ("Carvash", loud), std::pair ("Orlec", closed) })
    {
        Effect effect (name, settings);
        // The peak of 1.05 shows that bypass does not cut at full scale. 100 Hz fits whole periods
        // into 48000 samples, so the second pass continues the first without a jump of its own.
        const auto input = sine (100.0, 1.05, 48000);
        effect.process (stereo (input));

        effect.setBypass (true);
        const auto output = effect.process (stereo (input))[0];
        EXPECT_LT (largestStep (output), largestStep (input) * 1.5f) << name;
        // The first 20 ms may hold the transition. After them the output equals the input of 480
        // samples earlier, bit for bit.
        EXPECT_EQ (slice (output, 960), slice (input, 480, 48000 - 960)) << name;
    }
}

TEST (Dynamics, LookaheadOpensTheGateBeforeTheSoundArrives)
{
    for (const double rate : { 44100.0, 96000.0 })
    {
        const auto burst = constant (0.5f, (int) rate / 4);
        const Settings gate { { "Threshold", "-20" }, { "Ratio", "1.5" }, { "Attack", "1" } };

        Effect without ("Orlec", gate, rate), with ("Orlec", gate, rate);
        with.type ({ { "Lookahead", "5" } });
        with.process (stereo (silence (1000)));

        const auto latency = without.latencySamples();
        const auto late = without.process (stereo (burst))[0], early = with.process (stereo (burst))[0];

        // This is where the burst's first sample comes out. Without lookahead the 1 ms attack has
        // barely begun; with 5 ms of it the gate is already open.
        EXPECT_LT (late[(size_t) latency], 0.1f) << rate;
        EXPECT_GT (early[(size_t) latency], 0.499f) << rate;

        // Never less than was asked for: 0.05 ms are 2.2 samples at 44.1 kHz.
        Effect slightly ("Orlec", gate, rate);
        slightly.type ({ { "Lookahead", "0.05" } });
        const auto ahead = (int) std::ceil (rate * 0.00005);
        // Under a constant burst the output has the shape of the gain, so opening 3 samples sooner
        // at 44.1 kHz, or 5 at 96 kHz, looks like the late output shifted by that many.
        EXPECT_EQ (slice (slightly.process (stereo (burst))[0], latency, 1000), slice (late, latency + ahead, 1000)) << rate;

        // Moving it under steady sound is not heard.
        with.type ({ { "Lookahead", "10" } });
        // The burst before has left the gate open, so 0.5 must go on as a flat line while the
        // lookahead moves from 5 to 10 ms.
        EXPECT_LT (largestStep (with.process (stereo (burst))[0]), 1.0e-6f) << rate;
    }
}

TEST (Dynamics, CarvashIsReadyForARisingInputGain)
{
    Effect carvash ("Carvash", { { "Ceiling", "-20" }, { "Release", "50" }, { "Lookahead", "10" } });
    // A peak of -20 dB means a level 3 dB under the ceiling, so the limiter has nothing to do
    // until the 18 dB are added.
    const auto input = sine (1000.0, 0.1, 24000);
    carvash.process (stereo (input), 64);
    carvash.type ({ { "Input Gain", "18" } });
    // The level is a mean power, so a sine held at -20 dB peaks at -16.99 dB. The limiter must
    // have turned down by the time the louder sound comes out.
    EXPECT_LT (toDb (peak (carvash.process (stereo (input), 64)[0])), -16.9); // a sine at the ceiling
}

TEST (Dynamics, AutomationReachesTheSoundThatItIsMeantFor)
{
    const auto input = constant (0.02f, 4800);

    // Two settings of equal loudness
    Effect carvash ("Carvash", { { "Input Gain", "10" }, { "Output", "-10" } });

    for (const auto* lookahead : { "0", "10" })
    {
        carvash.type ({ { "Lookahead", lookahead }, { "Input Gain", "10" }, { "Output", "-10" } });
        carvash.process (stereo (input));
        // Both pairs of gains cancel, so the level stays put only if the two changes meet the same
        // samples. If the output gain moved at once, the sound already raised by 10 dB and still
        // in the delay would come out 10 dB too loud.
        carvash.type ({ { "Input Gain", "0" }, { "Output", "0" } });

        const auto output = carvash.process (stereo (input))[0];
        EXPECT_GT (*std::min_element (output.begin(), output.end()), 0.0199f) << lookahead;
        EXPECT_LT (peak (output), 0.0201f) << lookahead;
        EXPECT_NEAR (output[479], 0.02f, 1.0e-6f) << lookahead;
    }

    // The sound of the moment of the change comes out 480 samples later, and so does the gate's new gain.
    Effect orlec ("Orlec", { { "Threshold", "0" }, { "Ratio", "100" } });
    orlec.process (stereo (input));
    orlec.setParameter ("Enable", 0.0f);
    const auto output = orlec.process (stereo (input))[0];
    EXPECT_LT (output[479], 1.0e-4f);
    // Half of the input after 240 samples: the gain is midway between shut and open, as on a
    // straight ramp of 480 samples.
    EXPECT_NEAR (output[480 + 240], 0.01f, 1.0e-4f);
}

TEST (Dynamics, CarvashKeepsPeaksWithinFullScaleBeforeItsOutputGain)
{
    // Switching the effect off stops neither the gains nor the limit: either way the sine is
    // raised to nearly 4, held to 1.0 and turned down to 0.501.
    for (const auto* enable : { "1", "0" })
    {
        Effect carvash ("Carvash", { { "Enable", enable }, { "Input Gain", "12" }, { "Output", "-6" } });
        EXPECT_FLOAT_EQ (peak (carvash.process (stereo (sine (50.0, 1.0, 48000)))[0]), fromDb (-6.0)) << enable;
    }
}

//==============================================================================
TEST (Dynamics, SoundTheSameInBlocksOfAnySize)
{
    for (const auto* name : { "Tollen", "Brastow", "Orlec", "Carvash" })
    {
        const Channels input { noise (0.9f, 50000, 1), noise (0.5f, 50000, 2), noise (0.7f, 50000, 3) };
        const Settings settings = std::string (name) == "Carvash" ? Settings { { "Ceiling", "-20" }, { "Lookahead", "3" } } : Settings();

        const auto expected = Effect (name, settings).run (input);
        // The 8192 go far beyond the 512 given to start(). The samples must still match exactly,
        // so no gain or ramp may depend on where a block begins.
        const auto output = Effect (name, settings).run (input, { 1, 7, 255, 8192, 257, 64 }); // more than was announced

        for (size_t channel = 0; channel < 2; ++channel)
            EXPECT_EQ (output[channel], expected[channel]) << name;
    }
}

TEST (Dynamics, ShowAndReadTheirSettings)
{
    struct Case
    {
        const char *effect, *parameter, *initially, *typed, *shown;
    };

    // Values out of range go to the nearest end: 12 ms becomes 10 ms, -50 dB becomes -40 dB and
    // -INF becomes -60 dB. A ratio loses its sign, so -3 reads as 3:1. Units may be typed or left
    // out.
    const Case cases[] = {
        { "Tollen", "Sidechain", "On", "Off", "Off" },
        { "Tollen", "Threshold", "-30.00 dB", "-INF", "-60.00 dB" },
        { "Tollen", "Ratio", "2.00:1", "8:1", "8.00:1" },
        { "Tollen", "Attack", "50.000 ms", "0.1 ms", "0.100 ms" },
        { "Tollen", "Release", "500.0 ms", "2000", "1000.0 ms" },
        { "Brastow", "Threshold", "-30.00 dB", "0", "+0.00 dB" },
        { "Brastow", "Ratio", "2.00:1", "-3", "3.00:1" },
        { "Brastow", "Make-up Gain", "+0.00 dB", "2.5", "+2.50 dB" },
        { "Orlec", "Threshold", "-18.00 dB", "-20.5", "-20.50 dB" },
        { "Orlec", "Ratio", "10.00:1", "1.5:1", "1.50:1" },
        { "Orlec", "Attack", "1.000 ms", "30", "30.000 ms" },
        { "Orlec", "Hold", "2.0 ms", "180", "180.0 ms" },
        { "Orlec", "Release", "100.0 ms", "80.9", "80.9 ms" },
        { "Orlec", "Soft Knee", "+0.00 dB", "5.18", "+5.18 dB" },
        { "Orlec", "Lookahead", "0.00 ms", "12", "10.00 ms" },
        { "Carvash", "Input Gain", "+0.00 dB", "4.6", "+4.60 dB" },
        { "Carvash", "Ceiling", "+0.00 dB", "-50", "-40.00 dB" },
        { "Carvash", "Release", "2.0 ms", "273.6", "273.6 ms" },
        { "Carvash", "Output", "+0.00 dB", "3", "+1.00 dB" },
        { "Carvash", "Lookahead", "0.00 ms", "1.79", "1.79 ms" },
        { "Carvash", "Soft Knee", "Off", "On", "On" },
    };

    for (const auto& c : cases)
    {
        Plugin plugin (c.effect);
        EXPECT_EQ (plugin.parameterText (c.parameter), c.initially) << c.effect << ' ' << c.parameter;
        EXPECT_TRUE (plugin.typeParameter (c.parameter, c.typed));
        EXPECT_EQ (plugin.parameterText (c.parameter), c.shown) << c.effect << ' ' << c.parameter;
    }
}

TEST (Dynamics, BringTheirPresets)
{
    struct Case
    {
        const char* effect;
        int numPresets;
        const char *preset, *parameter, *shown;
    };

    const Case cases[] = {
        { "Tollen", 5, "House Kick/Pad", "Ratio", "5.55:1" },
        { "Brastow", 12, "PA Default ", "Release", "715.0 ms" },
        { "Orlec", 10, "Vocal Gate", "Hold", "320.0 ms" },
        { "Carvash", 10, "For Vocals", "Soft Knee", "On" },
    };

    for (const auto& c : cases)
    {
        Plugin plugin (c.effect);
        EXPECT_GE (plugin.numPrograms(), c.numPresets + 1) << c.effect;
        auto isThere = false;

        for (int program = 0; program < plugin.numPrograms(); ++program)
        {
            const auto name = plugin.programName (program);
            // Switched off anew before each program, or the 1.0 left by the one before would
            // satisfy the check.
            plugin.setParameter ("Enable", 0.0f);
            plugin.setProgram (program);
            EXPECT_EQ (plugin.parameter ("Enable"), 1.0f) << c.effect << ": who chooses " << name << " wants to hear it";

            if (name == c.preset)
            {
                isThere = true;
                EXPECT_EQ (plugin.parameterText (c.parameter), c.shown) << c.effect;
            }
        }

        EXPECT_TRUE (isThere) << c.preset;
    }
}
