/*
 * Plays test tones and noise through the Pavonne effect and compares the result with the
 * mathematics of a chain of all-pass stages with feedback. The Pavonne helper types its settings
 * as text on construction, and gainAt measures how strongly one frequency comes through. Where
 * Floor and Ceiling are equal the sweep stands still, which makes exact gains predictable. The
 * other tests cover the sweep's timing, decay at full feedback, clicks when the stages change,
 * block sizes, displayed text and the reported tail.
 */
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>

using namespace host;

namespace
{

struct Setting
{
    const char *parameter, *text;
};

struct Pavonne : Plugin
{
    explicit Pavonne (const std::vector<Setting>& settings) : Plugin ("Pavonne")
    {
        for (const auto& [parameter, text] : settings)
            EXPECT_TRUE (typeParameter (parameter, text)) << parameter;
    }

    /** Of the right channel, once it has settled. */
    double gainAt (double frequency, float level = 0.1f)
    {
        // Plays one second and compares the second halves of input and output, so the first half
        // is there for the effect to settle. The effect isn't restarted between calls, so that
        // half also has to outlast what rings on from the previous tone.
        const auto length = (int) sampleRate();
        const auto input = sine (frequency, level, length, sampleRate());
        const auto output = process (stereo (input))[1];
        return std::abs (response (slice (input, length / 2), slice (output, length / 2), frequency, sampleRate()));
    }
};

} // namespace

TEST (Pavonne, PutsItsNotchesWhereTheStagesTurnThePhase)
{
    struct Case
    {
        const char *stages, *corner;
        double rate;
        // With 4 stages, a corner of 1000 Hz and a rate of 48000, a total turn of pi needs a ratio
        // of tangents of tan (pi / 8) = 0.4142, which is 414.7 Hz. A turn of 3 pi needs 2.4142,
        // which is 2397.8 Hz. Wet and Dry are both at 0 dB, since the two cancel only at equal
        // levels.
        std::vector<double> notches;
    };

    // Each stage turns the phase by 2 atan (tan (pi f / rate) / tan (pi corner / rate)); odd multiples of pi cancel.
    for (const auto& c : { Case { "4", "1000", 48000.0, { 414.7, 2397.8 } },
                           Case { "5", "2000", 44100.0, { 653.8, 2736.3 } },
                           Case { "12", "500", 96000.0, { 65.8, 207.1, 383.7, 651.6, 1206.6, 3778.8 } },
                           Case { "6", "9000", 22050.0, { 5154.3, 9000.0, 10468.0 } } })
    {
        Pavonne phaser ({ { "Stages", c.stages }, { "Floor", c.corner }, { "Ceiling", c.corner }, { "Feedback", "0" }, { "Wet", "0" }, { "Dry", "0" } });
        phaser.start (c.rate, 512);

        for (const auto notch : c.notches)
            EXPECT_LT (phaser.gainAt (notch), 0.006) << c.stages << " stages, " << notch << " Hz";
    }
}

TEST (Pavonne, ResonatesWithItsFeedback)
{
    struct Case
    {
        std::vector<Setting> settings;
        // Frequency and expected gain. At the corner, 6 stages turn the phase by 3 pi, so A = -1,
        // and with feedback 0.5 the sum is about 1 - 1 / 1.5 = 0.333; z, the delay of one sample
        // in the loop, makes it 0.334. In the second case Floor lies above Ceiling, and the gains
        // are those of a corner at 3000 Hz, the Ceiling: there A = 1 and 1 / |1 - 0.8 z| = 2.486.
        std::vector<std::pair<double, double>> gains;
    };

    // |A / (1 - feedback z A) + dry| for the chain A
    for (const auto& c : { Case { { { "Stages", "6" }, { "Floor", "1000" }, { "Ceiling", "1000" }, { "Feedback", "50" }, { "Wet", "0" }, { "Dry", "0" } },
                                  { { 100.0, 1.3498 }, { 300.0, 0.37 }, { 1000.0, 0.334 }, { 3000.0, 0.574 }, { 10000.0, 2.671 } } },
                           Case { { { "Stages", "12" }, { "Floor", "9000" }, { "Ceiling", "3000" }, { "Feedback", "80" }, { "Wet", "0" }, { "Dry", "-50" } },
                                  { { 100.0, 1.376 }, { 700.0, 1.4517 }, { 1000.0, 0.8148 }, { 3000.0, 2.4861 }, { 10000.0, 0.8073 } } } })
    {
        Pavonne phaser (c.settings);

        for (const auto& [frequency, gain] : c.gains)
            EXPECT_NEAR (phaser.gainAt (frequency) / gain, 1.0, 0.01) << frequency;
    }

    // Loud sound in resonance stays clean.
    Pavonne loud ({ { "Stages", "12" }, { "Floor", "1000" }, { "Ceiling", "1000" }, { "Feedback", "76" }, { "Wet", "-14" }, { "Dry", "-50" } });
    // At 989.5 Hz the 12 stages and the delayed feedback add up to whole turns, so the loop
    // amplifies by 1 / (1 - 0.76) = 4.17. Wet at -14 dB is 0.1995, which gives 0.8313. Inside the
    // loop the tone of 0.95 reaches almost 4, so any limiting at full scale there would lower the
    // measured gain.
    EXPECT_NEAR (loud.gainAt (989.5, 0.95f), 0.8313, 0.005);
}

/** Four octaves around 800 Hz: a tone at 0.4142 of that disappears halfway up and halfway down. */
TEST (Pavonne, SweepsInItsOwnTime)
{
    struct Case
    {
        std::vector<Setting> speed;
        double tempo, cycleSeconds;
    };

    // The sweep doesn't follow the host's tempo: 1 bar is expected to last 2 s and 1/4 to last 0.5
    // s, as at 120 beats per minute, though the host says 60 and 170. A free rate of 0.8 Hz gives
    // 1 / 0.8 = 1.25 s.
    for (const auto& c : { Case { { { "Sync", "On" }, { "Rate (Sync On)", "1 bar" } }, 60.0, 2.0 },
                           Case { { { "Sync", "On" }, { "Rate (Sync On)", "1/4" } }, 170.0, 0.5 },
                           Case { { { "Rate (Sync Off)", "0.8" } }, 120.0, 1.25 } })
    {
        auto settings = c.speed;
        settings.insert (settings.end(), { { "Stages", "4" }, { "Floor", "200" }, { "Ceiling", "3200" }, { "Feedback", "0" }, { "Wet", "0" }, { "Dry", "0" } });
        Pavonne phaser (settings);
        phaser.transport.isPlaying = true;
        phaser.transport.tempo = c.tempo;
        // A song position in mid-bar, which mustn't shift the sweep: the phases below count from
        // the first sample.
        phaser.transport.ppqPosition = 7.3;

        const auto output = phaser.process (stereo (sine (331.5, 0.2f, 96000)), 333)[0];

        for (double cycle = 0.0; cycle + c.cycleSeconds <= 2.0; cycle += c.cycleSeconds)
            for (const auto phase : { 0.25, 0.75 })
            {
                // 290 samples are two periods of 331.5 Hz at 48000, so the level doesn't depend on
                // where in the wave the slice begins. Taking off 145 centres the slice on the
                // phase.
                const auto level = [&] (double offset)
                { return rms (slice (output, (int) ((cycle + (phase + offset) * c.cycleSeconds) * 48000.0) - 145, 290)); };

                EXPECT_LT (level (0.0), 0.02) << c.cycleSeconds << ", " << phase;
                EXPECT_GT (level (-0.05), 0.04);
                EXPECT_GT (level (0.05), 0.04);
            }
    }
}

TEST (Pavonne, FullFeedbackDiesAwayWithoutAnOffset)
{
    for (const auto rate : { 22050.0, 192000.0 })
        for (const char* speed : { "0", "0.24", "20" })
        {
            Pavonne phaser ({ { "Stages", "12" }, { "Feedback", "100" }, { "Rate (Sync Off)", speed }, { "Wet", "0" }, { "Dry", "-50" } });
            phaser.start (rate, 512);
            // At 0 Hz the stages turn no phase, so full feedback would add a constant input to
            // itself without end. After ten seconds the output still has to stay below six times
            // the input.
            phaser.process (stereo (constant (0.1f, 10 * (int) rate)));
            EXPECT_LT (peak (phaser.process (stereo (constant (0.1f, (int) rate)))[0]), 0.6f) << speed << " Hz at " << rate;

            phaser.process (stereo (noise (1.0f, (int) rate)));
            // Shows that the noise did leave the loop ringing; otherwise the check for quiet below
            // would prove nothing.
            EXPECT_GT (peak (phaser.process (stereo (silence (512)))[0]), 0.3f);
            phaser.process (stereo (silence (15 * (int) rate)));
            EXPECT_LT (peak (phaser.process (stereo (silence (512)))[0]), 0.003f) << speed << " Hz at " << rate;
        }
}

TEST (Pavonne, ChangesItsStagesWithoutAClickOrAnOldSound)
{
    // 4800 samples are ten whole periods, so the pieces join without a seam. The tone starts at
    // its crest, where it hardly moves by itself and a sudden change of stages would stand out.
    const Signal tone = sine (100.0, 0.5f, 4800, 48000.0, 1.5708);
    Pavonne phaser ({ { "Stages", "12" }, { "Floor", "300" }, { "Ceiling", "300" }, { "Feedback", "0" }, { "Wet", "0" }, { "Dry", "-50" } });
    auto output = slice (phaser.process (stereo (tone), 64)[0], 2400);

    for (const char* stages : { "4", "9", "12", "5" })
    {
        EXPECT_TRUE (phaser.typeParameter ("Stages", stages));
        const auto changed = phaser.process (stereo (tone), 64)[0];
        output.insert (output.end(), changed.begin(), changed.end());
    }

    EXPECT_LT (largestStep (output), 0.03f);

    // A corner is heard as a tick.
    Signal slopes (output.size() - 1);
    // The differences between neighbouring samples; the largest step among them shows a bend in
    // the wave that is too small to be a jump.
    std::transform (output.begin() + 1, output.end(), output.begin(), slopes.begin(), std::minus<>());
    EXPECT_LT (largestStep (slopes), 0.003f);

    // Going from 5 to 12 stages brings seven back into use. They mustn't let out what they held
    // when they were last heard.
    phaser.process (stereo (silence (48000)));
    phaser.typeParameter ("Stages", "12");
    EXPECT_LT (peak (phaser.process (stereo (silence (4800)))[0]), 1.0e-6f);
}

TEST (Pavonne, SoundsTheSameInAnyBlockSize)
{
    const std::vector<Setting> settings { { "Stages", "7" }, { "Rate (Sync Off)", "5" } };
    const auto input = stereo (noise (0.2f, 24000));
    const auto expected = Pavonne (settings).process (input, 24000);

    // Each size gets a new effect, so that the sweep starts from the same place as in the
    // reference.
    for (int blockSize : { 1, 100, 8192 })
        EXPECT_LT (maxDifference (Pavonne (settings).process (input, blockSize)[1], expected[1]), 1.0e-4f) << blockSize;
}

TEST (Pavonne, ShowsWhatWasTyped)
{
    struct Case
    {
        const char *parameter, *atStart, *typed, *shown;
    };

    Pavonne phaser ({});

    for (const auto& c : { Case { "Stages", "6", "12", "12" },
                           Case { "Floor", "20.0 Hz", "1000", "1000.0 Hz" },
                           Case { "Ceiling", "20000.0 Hz", "943.5", "943.5 Hz" },
                           Case { "Sync", "Off", "On", "On" },
                           Case { "Rate (Sync On)", "1/8t", "Off", "Off" },
                           Case { "Rate (Sync Off)", "0.24 Hz", "0.1", "0.10 Hz" },
                           Case { "Feedback", "50.0 %", "-5", "0.0 %" },
                           Case { "Dry", "-10.00 dB", "0", "+0.00 dB" } })
    {
        EXPECT_EQ (phaser.parameterText (c.parameter), c.atStart) << c.parameter;
        EXPECT_TRUE (phaser.typeParameter (c.parameter, c.typed)) << c.parameter;
        EXPECT_EQ (phaser.parameterText (c.parameter), c.shown) << c.parameter;
    }
}

TEST (Pavonne, TellsTheHostHowLongItRings)
{
    for (const char* feedback : { "0", "90", "97" })
    {
        Pavonne ringing ({ { "Feedback", feedback }, { "Wet", "0" }, { "Floor", "200" }, { "Ceiling", "300" } });
        const auto tail = ringing.tailSamples();
        // Even without feedback the tail has to be more than nothing.
        EXPECT_GT (tail, 0);
        ringing.process (stereo (noise (0.5f, 9600)));
        // The silence runs 4800 samples past the reported tail, and just that last part has to be
        // quiet, below 1.0e-4 or -80 dB.
        EXPECT_LT (peak (slice (ringing.process (stereo (silence (tail + 4800)))[0], tail)), 1.0e-4f) << feedback;
    }
}
