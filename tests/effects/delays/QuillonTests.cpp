/*
 * Checks a delay with 20 taps, each with its own time, filter, transposition, pan, spread, flip
 * and level, and one of which can be fed back. Where possible an odd sample rate puts each echo on
 * a whole sample, so that expectHits can compare impulses one by one; other rates use the softer
 * ping of expectEchoes. Further tests measure filters and transposition, look for clicks through
 * the largest step between samples, and follow the memory of a tap that is switched off and on.
 * The last ones cover the reported tail, the stored view and the presets.
 */
#include "Echoes.h"
#include "effects/delays/quillon/TapView.h"

#include <complex>
#include <limits>

using namespace host;

namespace
{

using Typed = Delay::Typed;

/** At this rate a millisecond of delay is 48 samples. */
constexpr double evenRate = 48001.0;

/** Nothing but the taps, at their own level. */
Typed taps (const Typed& more)
{
    // The given settings follow these and so win over them, as the case with a dry signal needs
    // it.
    Typed settings { { "Wet", "0" }, { "Dry", "-inf" } };
    settings.insert (settings.end(), more.begin(), more.end());
    return settings;
}

// An echo of one sample. Side 0 is the left one.
struct Hit
{
    int side, milliseconds;
    float level;
};

/** Plays an impulse on each side and expects exactly these samples and silence between them. */
void expectHits (Delay& delay, float left, float right, const std::vector<Hit>& hits, int milliseconds)
{
    // One sample more than the time, so that a hit at the very end still has a place. A later hit
    // would be written outside the vectors.
    const int length = 48 * milliseconds + 1;
    Channels expected { silence (length), silence (length) };

    // Added, not assigned, so that hits may fall on the same sample.
    for (const auto& hit : hits)
        expected[(size_t) hit.side][(size_t) (48 * hit.milliseconds)] += hit.level;

    const auto output = delay.process ({ impulse (length, 0, left), impulse (length, 0, right) });

    for (size_t side = 0; side < 2; ++side)
        EXPECT_LT (maxDifference (output[side], expected[side]), 5.0e-5f) << "side " << side;
}

} // namespace

TEST (Quillon, PlacesFreeEchoes)
{
    struct Case
    {
        const char* name;
        Typed settings;
        float left, right;
        std::vector<Hit> hits;
    };

    // Pan folds the far side in: -0.4 gives 0.5 + 0.4 x 0.25 = 0.6 on the left and leaves 0.15 on
    // the right. A spread of 0 plays the mean on both sides. A spread of 2 doubles the difference,
    // 0.65 and 0.05, and divides by 1.5 before the sides are flipped. In the case of the two taps,
    // what tap 2 plays at 60 ms enters both again: tap 1 at 85 and tap 2 at 120, flipped back to
    // the left.
    const Case cases[] = {
        { "two taps and the dry signal", { { "T1: Enable", "1" }, { "T1: Delay", "5" }, { "T20: Enable", "1" }, { "T20: Delay", "70" }, { "T20: Level", "-6.0206" }, { "Dry", "-20" } },
          1.0f, 0.5f, { { 0, 0, 0.1f }, { 1, 0, 0.05f }, { 0, 5, 1.0f }, { 1, 5, 0.5f }, { 0, 70, 0.5f }, { 1, 70, 0.25f } } },
        { "pan to the left folds", { { "T1: Enable", "1" }, { "T1: Delay", "30" }, { "T1: Pan", "-0.4" } }, 0.5f, 0.25f, { { 0, 30, 0.6f }, { 1, 30, 0.15f } } },
        { "pan to the right folds", { { "T1: Enable", "1" }, { "T1: Delay", "30" }, { "T1: Pan", "1" } }, 0.5f, 0.25f, { { 1, 30, 0.75f } } },
        { "mono", { { "T1: Enable", "1" }, { "T1: Delay", "30" }, { "T1: Spread", "0" } }, 1.0f, 0.5f, { { 0, 30, 0.75f }, { 1, 30, 0.75f } } },
        { "wide and flipped", { { "T1: Enable", "1" }, { "T1: Delay", "30" }, { "T1: Spread", "2" }, { "T1: Flip", "1" } }, 0.5f, 0.2f, { { 1, 30, 0.433333f }, { 0, 30, 0.033333f } } },
        { "a tap that feeds itself", { { "T3: Enable", "1" }, { "T3: Delay", "40" }, { "Feedback", "On" }, { "FB Tap", "3" }, { "FB Level", "-6.0206" } },
          1.0f, 0.0f, { { 0, 40, 1.0f }, { 0, 80, 0.5f }, { 0, 120, 0.25f }, { 0, 160, 0.125f } } },
        { "a later tap that feeds an earlier one", { { "T1: Enable", "1" }, { "T1: Delay", "25" }, { "T2: Enable", "1" }, { "T2: Delay", "60" }, { "T2: Level", "-6.0206" }, { "T2: Flip", "1" }, { "Feedback", "On" }, { "FB Tap", "2" }, { "FB Level", "0" } },
          1.0f, 0.0f, { { 0, 25, 1.0f }, { 1, 60, 0.5f }, { 1, 85, 0.5f }, { 0, 120, 0.25f }, { 0, 145, 0.25f } } },
        { "a feedback tap that is off", { { "T1: Enable", "1" }, { "T1: Delay", "40" }, { "Feedback", "On" }, { "FB Tap", "2" } }, 1.0f, 0.0f, { { 0, 40, 1.0f } } },
    };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        Delay delay ("Quillon", taps (c.settings), evenRate);
        expectHits (delay, c.left, c.right, c.hits, 170);
    }

    // Here 5 ms aren't a whole number of samples, so single samples can't be compared.
    for (const double rate : { 22050.0, 44100.0, 192000.0 })
    {
        SCOPED_TRACE (rate);
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "100" }, { "T2: Enable", "1" }, { "T2: Delay", "5" }, { "T2: Level", "-12" } }), rate);
        expectEchoes (delay, 1.0f, 0.5f, { { 0, 0.1, 1.0f }, { 1, 0.1, 0.5f }, { 0, 0.005, 0.25119f }, { 1, 0.005, 0.12559f } });
    }
}

TEST (Quillon, PlacesEchoesOnTheGrid)
{
    struct Case
    {
        double tempo;
        int beatUnit;
        const char *division, *note, *swing;
        int milliseconds;
    };

    // Divisions 0 to 10 are 1, 2/3, 1/2, 1/3, 1/4, 1/6, 1/8, 1/12, 1/16, 1/24 and 1/32 of a
    // quarter. Swing moves the odd notes within their pair: at 75 % the third of 500 ms falls on
    // 1000 + 0.75 x 1000 = 1750, while the fourth stays at 2000. Times are kept between 5 ms and
    // 10 s, which the cases with 33 % and with 2000 notes reach.
    const Case cases[] = {
        { 120.0, 4, "0", "3", "50", 1500 }, { 120.0, 4, "0", "3", "75", 1750 }, { 120.0, 4, "0", "4", "75", 2000 }, { 120.0, 4, "4", "1", "50", 125 },
        { 125.0, 4, "10", "5", "50", 75 },  { 100.0, 4, "1", "2", "50", 800 },  { 120.0, 8, "4", "1", "50", 250 },  { 60.0, 4, "0", "2000", "50", 10000 },
        { 250.0, 4, "10", "1", "33", 5 },   { 100.0, 4, "2", "1", "50", 300 },  { 100.0, 4, "3", "1", "50", 200 },  { 100.0, 4, "5", "1", "50", 100 },
        { 100.0, 4, "6", "1", "50", 75 },   { 100.0, 4, "7", "1", "50", 50 },   { 100.0, 4, "8", "2", "50", 75 },   { 100.0, 4, "9", "1", "50", 25 }
    };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (std::string (c.division) + " x " + c.note);
        Delay delay ("Quillon", taps ({ { "Sync", "Tempo" }, { "T7: Enable", "1" }, { "Division", c.division }, { "T7: Note Delay", c.note }, { "Swing", c.swing } }), evenRate, c.tempo, c.beatUnit);
        expectHits (delay, 1.0f, 0.0f, { { 0, c.milliseconds, 1.0f } }, c.milliseconds + 20);
    }
}

TEST (Quillon, SoundsTheSameInAnyBlockSize)
{
    const auto render = [] (const std::vector<int>& blocks)
    {
        // Tap 1 is shorter than the largest blocks and feeds back, so its echoes must return
        // within a block.
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "7" }, { "T1: Filter Enable", "1" }, { "T1: High Cut", "3000" },
                                        { "T2: Enable", "1" }, { "T2: Delay", "61" }, { "T2: Transpose", "1" }, { "T2: Semitones", "5" }, { "T2: Pan", "0.5" },
                                        { "Feedback", "On" }, { "FB Tap", "1" }, { "Dry", "-6" } }));
        auto output = delay.process ({ noise (0.25f, 9600), noise (0.25f, 9600, 2) }, blocks);

        // Moves a tap, swaps the one that feeds back, and transposes a tap anew just as it is
        // switched off. 9600 samples are whole rounds of all block lists, so each change falls on
        // the same sample.
        delay.type ({ { "T1: Delay", "23" }, { "T1: Pan", "-0.4" }, { "T2: Enable", "0" }, { "T3: Enable", "1" }, { "T3: Delay", "50" }, { "FB Tap", "3" }, { "T2: Semitones", "-7" } });

        for (int part = 0; part < 3; ++part)
        {
            const auto later = delay.process ({ noise (0.25f, 9600, 3), noise (0.25f, 9600, 4) }, blocks);

            for (size_t side = 0; side < 2; ++side)
                output[side].insert (output[side].end(), later[side].begin(), later[side].end());

            // Tap 2 comes back for the second part and is off again for the third.
            delay.type ({ { "T2: Enable", part == 0 ? "1" : "0" } });
        }

        return output;
    };

    const auto expected = render ({ 4800 });

    for (const auto& blocks : std::vector<std::vector<int>> { { 64 }, { 1, 31, 608 } })
    {
        const auto output = render (blocks);

        for (size_t side = 0; side < 2; ++side)
            EXPECT_LT (maxDifference (output[side], expected[side]), 1.0e-4f) << blocks[0];
    }
}

TEST (Quillon, EveryParameterOfEveryTapIsHeard)
{
    struct Change { const char *parameter, *from, *to; };

    const Change changes[] = {
        { "Delay", "8", "9" },         { "Low Cut", "20", "900" },    { "High Cut", "20000", "900" }, { "Resonance", "1", "5" },
        { "Filter Enable", "1", "0" }, { "Semitones", "3", "4" },     { "Transpose", "1", "0" },      { "Flip", "0", "1" },
        { "Pan", "0.1", "0.3" },       { "Spread", "1", "1.3" },      { "Level", "0", "-1" },         { "Enable", "1", "0" },
    };

    Delay delay ("Quillon", taps ({}));
    // The sides differ, as Flip, Pan and Spread would change little or nothing with equal ones.
    const Channels input { noise (0.25f, 4800), noise (0.1f, 4800, 2) };

    const auto render = [&]
    {
        // Starting again before each rendering leaves the changed parameter as the only difference
        // between two of them.
        delay.start();
        return delay.process (input);
    };

    for (int tap = 1; tap <= 20; ++tap)
    {
        const auto set = [&] (const char* parameter, const char* text)
        { delay.typeParameter ("T" + std::to_string (tap) + ": " + parameter, text); };

        for (const auto& change : changes)
            set (change.parameter, change.from);

        // This replaces the 20 from the list, and the restoring below has to know of it. At 20 Hz
        // the filter would take little from the noise.
        set ("Low Cut", "100"); // so that the filter is heard too
        const auto before = render();

        for (const auto& change : changes)
        {
            set (change.parameter, change.to);
            const auto after = render();
            EXPECT_GT (maxDifference (before[0], after[0]) + maxDifference (before[1], after[1]), 0.005f) << "tap " << tap << ": " << change.parameter;
            // Back to the common start, so that the next change is heard alone.
            set (change.parameter, std::string (change.parameter) == "Low Cut" ? "100" : change.from);
        }

        // Silences this tap before the next one is tested, which could otherwise be masked by it.
        set ("Enable", "0");
    }
}

TEST (Quillon, CutsBothEndsOfTheSpectrum)
{
    // Gains of the two analogue prototypes, their frequencies warped as the bilinear transform does
    const auto expectedGain = [] (double hz, double lowCutHz, double highCutHz, double resonance, double rate)
    {
        const auto warped = [&] (double f) { return std::tan (3.14159265358979 * f / rate); };
        const std::complex<double> s (0.0, 1.0);
        // At its own cut a filter's gain is the resonance. With both cuts at 1000 Hz and a
        // resonance of 8 that makes 64 there, or 36 dB.
        const auto low = s * warped (hz) / warped (lowCutHz), high = s * warped (hz) / warped (highCutHz);
        return std::abs (low * low / (low * low + low / resonance + 1.0) / (high * high + high / resonance + 1.0));
    };

    struct Case { double rate; const char *lowCut, *highCut, *resonance; };

    for (const auto& c : { Case { 48000.0, "200", "5000", "1" }, Case { 48000.0, "1000", "1000", "8" }, Case { 192000.0, "20", "300", "0.5" }, Case { 32000.0, "50", "20000", "0.707" } })
    {
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "10" }, { "T1: Filter Enable", "1" }, { "T1: Low Cut", c.lowCut }, { "T1: High Cut", c.highCut }, { "T1: Resonance", c.resonance } }), c.rate);
        // One second, so that whole frequencies in Hz fit into it without a rest.
        const auto length = (int) c.rate;
        const auto output = delay.process (stereo (impulse (length)));

        for (const double hz : { 40.0, 250.0, 1000.0, 4000.0 })
        {
            // partial measures the amplitude of a lasting tone, which is 2 / length of the sum.
            // Multiplying by length / 2 gives back the response to a single impulse.
            const auto gain = std::abs (partial (output[0], hz, c.rate)) * length / 2.0;
            // At a rate of 32000 a cut of 20 kHz would lie above half the rate, where the tangent
            // turns negative. The limit makes it 15680.
            const auto expected = expectedGain (hz, std::stod (c.lowCut), std::min (std::stod (c.highCut), 0.49 * c.rate), std::stod (c.resonance), c.rate);
            EXPECT_NEAR (toDb (gain), toDb (expected), 0.1) << hz << " Hz through " << c.lowCut << " to " << c.highCut;
        }
    }
}

TEST (Quillon, Transposes)
{
    for (const auto& [semitones, hz] : std::vector<std::pair<const char*, double>> { { "12", 880.0 }, { "-12", 220.0 }, { "7", 659.2551 }, { "0", 440.0 } })
    {
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "10" }, { "T1: Transpose", "1" }, { "T1: Semitones", semitones } }));
        // The first second fills the delay and the grains and isn't judged.
        delay.process (stereo (sine (440.0, 0.5f, 48000)));
        const auto output = delay.process (stereo (sine (440.0, 0.5f, 48000)))[0];

        // The grains' changes spread a little of the tone over its neighbourhood.
        double power = 0.0;
        // Over one second only whole frequencies are independent of each other, so their powers
        // may be added. That is why 659.2551 is rounded.
        for (double offset = -120.0; offset <= 120.0; offset += 1.0)
            power += std::norm (partial (output, std::round (hz) + offset)) / 2.0;

        EXPECT_GT (power, 0.9 * rms (output) * rms (output)) << semitones;
        // The tone went in with 0.354, so the grains may not cancel each other by much.
        EXPECT_GT (rms (output), 0.25) << semitones;
    }

    // Back without a transposition, wherever the grains were, one of them rests after 20 ms.
    Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "10" }, { "T1: Transpose", "1" }, { "T1: Semitones", "4" } }), evenRate);

    for (int i = 0; i < 5; ++i)
    {
        delay.type ({ { "T1: Semitones", "4" } });
        // Each round stops the grains at another place, as the time grows by 331 samples.
        delay.process (stereo (silence (4800 + 331 * i)));
        delay.type ({ { "T1: Semitones", "0" } });
        delay.process (stereo (silence (4800)));
        // 10 ms of delay and the 20 ms at which the remaining grain rests make 30.
        expectHits (delay, 1.0f, 0.5f, { { 0, 30, 1.0f }, { 1, 30, 0.5f } }, 100);
    }
}

TEST (Quillon, ChangesWithoutClicks)
{
    const Typed changes[] = {
        { { "T1: Delay", "333.3" } }, { { "T1: Pan", "-1" } }, { { "T1: Spread", "0" } }, { { "T1: Flip", "1" } }, { { "T1: Level", "-100" } }, { { "T1: Enable", "0" } },
        { { "T2: Enable", "1" } }, { { "T1: Filter Enable", "1" }, { "T1: High Cut", "150" } }, { { "T1: Transpose", "1" } }, { { "Feedback", "Off" } }, { { "FB Tap", "2" } }, { { "FB Level", "-48" } },
    };

    // Two different tones, so that flipping or panning really changes what a side plays. Both have
    // whole cycles in 48000 samples and can be continued from their start.
    const auto left = sine (100.0, 0.2f, 48000), right = sine (150.0, 0.2f, 48000);

    for (const auto& change : changes)
    {
        // Tap 2 has its time but is off: one change switches it on, another makes the feedback
        // come from it while it is silent.
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "100" }, { "T2: Delay", "130" }, { "Feedback", "On" }, { "FB Level", "-12" } }));
        delay.process ({ left, right });
        delay.type (change);

        // Half a second of ramps and crossfades of 10 ms, which add at most 0.4 / 480 to the tones' own steps
        for (const auto& signal : delay.process ({ slice (left, 0, 24000), slice (right, 0, 24000) }, 64))
            EXPECT_LT (largestStep (signal), 0.012f) << change[0].first;
    }
}

TEST (Quillon, MovesAResonantFilterWithoutClicks)
{
    struct Case { const char *parameter, *from, *to; };

    for (const auto& c : { Case { "T1: Resonance", "8", "0.7" }, Case { "T1: High Cut", "20000", "20" }, Case { "T1: Low Cut", "20", "20000" } })
    {
        // The parameter under test comes last, so that for the low cut its own start value
        // replaces the 100.
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "100" }, { "T1: Filter Enable", "1" }, { "T1: Low Cut", "100" }, { c.parameter, c.from } }));
        const auto tone = stereo (sine (100.0, 0.1f, 48000));
        const auto before = delay.process (tone)[0];
        delay.type ({ { c.parameter, c.to } });

        // Compared with the second half only, when the filter has settled. The resonance of 8
        // lifts the tone at its cut to eight times its level, and letting go of that may not add a
        // jump.
        EXPECT_LT (largestStep (delay.process (tone, 64)[0]), 1.6f * largestStep (slice (before, 24000))) << c.parameter;
    }
}

TEST (Quillon, ATapComesBackWithoutAClick)
{
    // Meanwhile the delay memory stands still, so that the tone in it has a gap.
    for (const auto* transpose : { "0", "1" })
    {
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "100" }, { "T1: Transpose", transpose } }));
        const auto tone = sine (100.0, 0.2f, 48000);

        delay.process (stereo (tone));
        delay.type ({ { "T1: Enable", "0" } });
        // 3210 samples are 6.69 cycles, so the tone before the gap and the one after it don't fit
        // together in the memory.
        delay.process (stereo (slice (tone, 0, 3210)));
        delay.type ({ { "T1: Enable", "1" } });

        // The tone's own largest step is 2 pi x 100 / 48000 x 0.2 = 0.0026, which leaves little
        // room for a jump at the gap.
        EXPECT_LT (largestStep (delay.process (stereo (slice (tone, 3210)))[0]), 0.0035f) << transpose;
    }
}

TEST (Quillon, FadesFromAnOldDelayToTheNewOne)
{
    Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "20" } }), evenRate);
    delay.process (stereo (constant (0.5f, 24000)));

    // The old place still reads 0.5, the new one already 0.25.
    delay.process (stereo (constant (0.25f, 48 * 15)));
    // The old place is 20 ms back and the change to 0.25 only 15 ms, so it goes on reading 0.5 for
    // another 240 samples.
    delay.type ({ { "T1: Delay", "5" } });
    const auto output = delay.process (stereo (constant (0.25f, 960)))[0];

    // The fade lasts 480 samples. After a quarter of it a quarter of the step of 0.25 is done, and
    // after half of it 0.375 is left.
    EXPECT_NEAR (output[119], 0.4375f, 1.0e-4f);
    EXPECT_NEAR (output[239], 0.375f, 1.0e-4f);
    EXPECT_NEAR (output[480], 0.25f, 1.0e-6f);
}

TEST (Quillon, ATapGoesOnWhereItStopped)
{
    // Tap 2 stays on without being heard, so that only tap 1 stands still. Its level of -100 has
    // to be true silence, as the peak below must be exactly zero.
    Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "200" }, { "T2: Enable", "1" }, { "T2: Delay", "50" }, { "T2: Level", "-100" } }), evenRate);
    delay.process (stereo (impulse (48 * 150, 48 * 100)));
    delay.type ({ { "T1: Enable", "0" } });

    EXPECT_EQ (peak (delay.process (stereo (silence (48 * 2000)))[0]), 0.0f);

    // The first impulse was heard for 50 ms when the tap stopped, 10 ms later at the latest.
    delay.type ({ { "T1: Enable", "1" } });
    // The first impulse had 150 of its 200 ms to go, less the 10 ms of fading: 140. The new one
    // takes the full 200.
    expectHits (delay, 0.5f, 0.5f, { { 0, 140, 1.0f }, { 1, 140, 1.0f }, { 0, 200, 0.5f }, { 1, 200, 0.5f } }, 250);
}

TEST (Quillon, ATapThatHasNothingToRepeatYetStaysSilentWhenItIsSwitched)
{
    Delay delay ("Quillon", taps ({ { "T1: Delay", "1000" } }), evenRate);
    delay.type ({ { "T1: Enable", "1" } });
    EXPECT_EQ (peak (delay.process (stereo (constant (0.5f, 48 * 300)))[0]), 0.0f);

    // Back on before it has faded out, it goes on as if nothing had been.
    delay.type ({ { "T1: Enable", "0" } });
    // 4 ms are less than the fade of 10, so the tap never comes to a stop.
    EXPECT_EQ (peak (delay.process (stereo (constant (0.5f, 48 * 4)))[0]), 0.0f);
    delay.type ({ { "T1: Enable", "1" } });
    // 300 + 4 + 600 ms are still less than the delay of 1000.
    EXPECT_EQ (peak (delay.process (stereo (constant (0.5f, 48 * 600)))[0]), 0.0f);
    // After 1104 ms the tap repeats what came 104 ms after the start. Had its memory begun anew
    // with the switching, only 800 ms would have passed and this would be zero.
    EXPECT_NEAR (delay.process (stereo (silence (48 * 200)))[0].back(), 0.5f, 1.0e-6f);
}

TEST (Quillon, StartsAfreshAtAnotherRate)
{
    Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "10" }, { "T1: Transpose", "1" } }), 192000.0);
    delay.process (stereo (noise (0.5f, 24000)));
    // Starting again has to drop the noise and the grains of the other rate. The transposition by
    // nothing adds its 20 ms to the 10 of the delay.
    delay.start (evenRate, 512);
    expectHits (delay, 1.0f, 0.5f, { { 0, 30, 1.0f }, { 1, 30, 0.5f } }, 100);
}

TEST (Quillon, BoundsALoopThatAmplifies)
{
    // +6 dB from the tap, +6 dB from the feedback and the peak of the filter all raise the loop
    // above one.
    Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "10" }, { "T1: Level", "6" }, { "T1: Filter Enable", "1" }, { "T1: Resonance", "40" }, { "Feedback", "On" }, { "FB Level", "6" } }));
    EXPECT_TRUE (isFinite (delay.process (stereo (noise (0.5f, 96000)))[0]));
    EXPECT_EQ (delay.tailSamples(), std::numeric_limits<int>::max());

    // The filter goes off as well, since a resonance of 40 would ring on by itself.
    delay.type ({ { "Feedback", "Off" }, { "T1: Filter Enable", "0" } });
    delay.process (stereo (silence (4800)));
    EXPECT_LT (peak (delay.process (stereo (silence (4800)))[0]), 1.0e-4f);
}

TEST (Quillon, ReportsHowLongItsEchoesLast)
{
    // Hosts may stop an effect that says at the start that nothing will ring on.
    EXPECT_GT (Plugin ("Quillon").tailSamples(), 0);

    for (const auto* feedback : { "Off", "On" })
    {
        Delay delay ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "50" }, { "T2: Enable", "1" }, { "T2: Delay", "120" }, { "Feedback", feedback } }));
        const auto tail = delay.tailSamples();
        const auto output = delay.process (stereo (impulse (tail + 4800)))[0];

        // The last echo may fall on the sample at the tail's end, so the silence is expected one
        // later.
        EXPECT_LT (peak (slice (output, tail + 1)), 5.0e-5f) << feedback;
        // Something must still be heard in the second half, so the report is at most about twice
        // too long.
        EXPECT_GT (peak (slice (output, tail / 2)), 5.0e-5f) << feedback;
    }

    Delay ringing ("Quillon", taps ({ { "T1: Enable", "1" }, { "T1: Delay", "50" }, { "T1: Filter Enable", "1" }, { "T1: Low Cut", "200" }, { "T1: Resonance", "30" } }));
    // At the filter's own frequency a resonance of 30 lifts 0.03 to about 0.9.
    ringing.process (stereo (sine (200.0, 0.03f, 48000)));
    const auto output = ringing.process (stereo (silence (ringing.tailSamples() + 4800)))[0];
    // Makes sure that the filter did ring, without which the next line would prove nothing.
    EXPECT_GT (peak (slice (output, 0, 4800)), 0.5f);
    EXPECT_LT (peak (slice (output, ringing.tailSamples())), 1.0e-4f);
}

TEST (Quillon, EndlessRepeatsInTimeKeepTheirHighs)
{
    // At this tempo, a sixteenth ends between two samples.
    Delay delay ("Quillon", taps ({ { "Sync", "Tempo" }, { "Division", "4" }, { "T1: Enable", "1" }, { "Feedback", "On" }, { "FB Level", "0" } }), 48000.0, 123.0);
    // A sixteenth is 60 / 123 / 4 s, about 5853.5 samples, so ten seconds hold some 82 rounds.
    // Even a slight smoothing between samples would add up over them and lower the peak.
    delay.process (stereo (impulse (480000, 0, 0.5f)));
    EXPECT_NEAR (peak (delay.process (stereo (silence (12000)))[0]), 0.5f, 1.0e-4f);
}

TEST (Quillon, ShowsAViewWhateverAProgramHolds)
{
    // What a stored program holds, and the view that has to come of it.
    struct Case { juce::var left, right, mode, selectedTap; corvane::TapView expected; };

    const auto nan = std::nan ("");
    // The view lies within 0 to 10 and is at least 0.25 wide, so 5 to 1 becomes 5 to 5.25. Modes
    // end at 4 and taps at 19. What isn't a number gets the defaults, 0 to 2, whereas text counts
    // as 0 and then gets the least width.
    const Case cases[] = {
        { 1.5, 4.0, 3, 19, { 1.5, 4.0, 3, 19 } },
        { nan, nan, nan, nan, { 0.0, 2.0, 0, 0 } },
        { 5.0, 1.0, -1, 20, { 5.0, 5.25, 0, 19 } },
        { 1.0e30, -1.0e30, 1.0e30, -1.0e30, { 9.75, 10.0, 4, 0 } },
        { "left", "right", "mode", "tap", { 0.0, 0.25, 0, 0 } },
    };

    for (const auto& c : cases)
    {
        juce::ValueTree program ("PROGRAM", { { "viewLeft", c.left }, { "viewRight", c.right }, { "viewMode", c.mode }, { "selectedTap", c.selectedTap } });
        // Loading corrects the values and storing writes them over the old ones in the same tree,
        // where they are read back.
        corvane::TapView::load (program).store (program);

        EXPECT_EQ ((double) program["viewLeft"], c.expected.left);
        EXPECT_EQ ((double) program["viewRight"], c.expected.right);
        EXPECT_EQ ((int) program["viewMode"], c.expected.mode);
        EXPECT_EQ ((int) program["selectedTap"], c.expected.selectedTap);
    }
}

TEST (Quillon, PresetsSound)
{
    Plugin plugin ("Quillon");
    // Ends the test if there are fewer, as the loop would then pass with less to play.
    ASSERT_GE (plugin.numPrograms(), 42);

    // Program 0 is left out.
    for (int program = 1; program < plugin.numPrograms(); ++program)
    {
        plugin.setProgram (program);
        plugin.start();
        plugin.process (stereo (noise (0.25f, 24000)));

        // Ten seconds without input, so only echoes are measured: they must be heard and stay
        // below full scale.
        for (const auto& signal : plugin.process (stereo (silence (10 * 48000))))
        {
            EXPECT_TRUE (isFinite (signal)) << plugin.programName();
            EXPECT_GT (peak (signal), 0.03f) << plugin.programName();
            EXPECT_LT (peak (signal), 0.9f) << plugin.programName();
        }
    }
}

TEST (Quillon, EndlessRepeatsPileUpBelowFullScale)
{
    Plugin plugin ("Quillon");
    auto loop = silence (24000);
    // The loop lasts half a second with one ping at its start, so it can be repeated without a
    // jump.
    addPing (loop, 0.0, 0.7f, 48000.0);

    for (int program = 1; program < plugin.numPrograms(); ++program)
    {
        // The name decides which programs are meant to repeat without end.
        if (plugin.programName (program).find ("Infinite") == std::string::npos)
            continue;

        plugin.setProgram (program);
        plugin.start();

        // The plugin isn't started again between the beats, so each ping lands on the repeats of
        // the earlier ones.
        for (int beat = 0; beat < 64; ++beat)
            EXPECT_LT (peak (plugin.process (stereo (loop))[0]), 1.0f) << plugin.programName() << " after " << beat << " beats";
    }
}
