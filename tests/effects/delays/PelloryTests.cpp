/*
 * Checks a delay of two lines, one for each side, that can feed themselves and each other. Most
 * tests add their own settings to a plain set, send in a ping, noise or an impulse, and compare
 * the output with echoes worked out by hand or with another rendering. One drives the glide of the
 * delay time directly, without a plugin. The rest look at the reported tail and at loops that
 * would grow without bounds.
 */
#include "Echoes.h"
#include "effects/delays/common/CosineGlide.h"

namespace
{

// What isn't typed here, such as sources, pans and cross feedback, keeps the plugin's own start
// value, and the cases below count on it.
const Delay::Typed plain { { "Sync", "None" }, { "Wet", "0" }, { "Dry", "-50" }, { "L Feedback", "0" }, { "R Feedback", "0" } };

// Takes a copy, so the plain settings stay as they are. The additions come last and win over an
// earlier value for the same parameter.
Delay::Typed with (Delay::Typed settings, const Delay::Typed& more)
{
    settings.insert (settings.end(), more.begin(), more.end());
    return settings;
}

} // namespace

TEST (Pellory, PlacesFreeEchoes)
{
    struct Case
    {
        const char* name;
        Delay::Typed settings;
        float inputLeft, inputRight;
        std::vector<Echo> echoes;
    };

    // Feedback of -40 turns the sign with each repeat: 0.5, -0.2, 0.08. Cross feedback is named
    // after the line that receives it, and its echo comes after the sum of both times. A pan takes
    // from the far side only: -0.4 leaves 1.0 on the left and 0.6 on the right. In the last case
    // +6 and -12 dB make 0.501, while the dry 0.1 doesn't depend on the input level.
    const Case cases[] = {
        { "own feedback", { { "L Delay", "100" }, { "R Delay", "150" }, { "L Feedback", "50" }, { "R Feedback", "-40" } }, 1.0f, 0.5f,
          { { 0, 0.1, 1.0f }, { 0, 0.2, 0.5f }, { 0, 0.3, 0.25f }, { 0, 0.4, 0.125f },
            { 1, 0.15, 0.5f }, { 1, 0.3, -0.2f }, { 1, 0.45, 0.08f } } },
        { "left echo into the right line", { { "L Delay", "100" }, { "R Delay", "150" }, { "R Cross FB", "50" } }, 1.0f, 0.0f,
          { { 0, 0.1, 1.0f }, { 1, 0.25, 0.5f } } },
        { "right echo into the left line", { { "L Delay", "100" }, { "R Delay", "150" }, { "L Cross FB", "50" } }, 0.0f, 1.0f,
          { { 1, 0.15, 1.0f }, { 0, 0.25, 0.5f } } },
        { "sum and difference", { { "L Delay", "100" }, { "R Delay", "200" }, { "L Source", "L + R" }, { "R Source", "L - R" } }, 0.5f, 0.25f,
          { { 0, 0.1, 0.75f }, { 1, 0.2, 0.25f } } },
        { "crossed and off", { { "L Delay", "100" }, { "L Source", "Right" }, { "R Source", "Off" } }, 1.0f, 0.25f, { { 0, 0.1, 0.25f } } },
        { "pan", { { "L Delay", "100" }, { "R Delay", "200" }, { "L Pan", "0" }, { "R Pan", "-0.4" } }, 1.0f, 1.0f,
          { { 0, 0.1, 1.0f }, { 1, 0.1, 1.0f }, { 0, 0.2, 1.0f }, { 1, 0.2, 0.6f } } },
        { "cuts of the left side", { { "L Delay", "100" }, { "R Delay", "100" }, { "L Low Cut", "20000" } }, 1.0f, 1.0f, { { 1, 0.1, 1.0f } } },
        { "levels", { { "L Delay", "100" }, { "R Source", "Off" }, { "Input", "6" }, { "Wet", "-12" }, { "Dry", "-20" } }, 1.0f, 0.0f,
          { { 0, 0.0, 0.1f }, { 0, 0.1, 0.50119f } } }
    };

    for (const double rate : { 22050.0, 48000.0, 192000.0 })
    {
        for (const auto& c : cases)
        {
            SCOPED_TRACE (std::string (c.name) + " at " + std::to_string (rate));
            // A new plugin for each case, so that no echo of the previous one is left.
            Delay delay ("Pellory", with (plain, c.settings), rate);
            expectEchoes (delay, c.inputLeft, c.inputRight, c.echoes);
        }
    }
}

TEST (Pellory, PlacesEchoesOnTheGrid)
{
    struct Case
    {
        double tempo;
        int beatUnit;
        const char *note, *offset;
        double seconds;
    };

    // The offset is a share of the note that is added: a quarter of 0.5 s and 50 % make 0.75 s. In
    // the last case 6 s and 100 % would make 12 s, and the limit of 5 s holds.
    for (const auto& c : { Case { 120.0, 4, "Half", "0%", 1.0 }, Case { 120.0, 4, "Quarter", "50%", 0.75 }, Case { 90.0, 4, "Eight", "0%", 1.0 / 3.0 },
                           Case { 120.0, 4, "Sixteenth", "-50%", 0.0625 }, Case { 120.0, 8, "Sixteenth", "0%", 0.25 }, Case { 20.0, 4, "Half", "100%", 5.0 } })
    {
        SCOPED_TRACE (std::string (c.note) + " " + c.offset);
        // With the right line off, the left echo must be the only one.
        Delay delay ("Pellory", with (plain, { { "Sync", "Tempo" }, { "L Note Delay", c.note }, { "L Note Offset", c.offset }, { "R Source", "Off" } }),
                     48000.0, c.tempo, c.beatUnit);
        expectEchoes (delay, 1.0f, 1.0f, { { 0, c.seconds, 1.0f } }, c.seconds + 0.05);
    }
}

TEST (Pellory, SoundsTheSameInAnyBlockSize)
{
    const auto render = [] (const std::vector<int>& blocks)
    {
        // 0.4 ms are about 19 samples, so with longer blocks the feedback has to return within the
        // block that it came from.
        Delay delay ("Pellory", with (plain, { { "L Delay", "0.4" }, { "R Delay", "130" }, { "L Feedback", "60" }, { "L Cross FB", "30" }, { "R Cross FB", "-50" } }));
        auto output = delay.process (host::stereo (host::noise (0.25f, 19200)), blocks);

        // Changed after 19200 samples, a block boundary in each of the renderings, so that they
        // all begin their glides at the same sample.
        delay.type ({ { "L Delay", "90" }, { "R Delay", "20" }, { "L Source", "L - R" }, { "R Pan", "0" }, { "L High Cut", "2000" }, { "R Feedback", "40" } });
        const auto later = delay.process ({ host::noise (0.25f, 19200, 2), host::noise (0.25f, 19200, 3) }, blocks);

        for (size_t side = 0; side < 2; ++side)
            output[side].insert (output[side].end(), later[side].begin(), later[side].end());

        return output;
    };

    const auto expected = render ({ 4800 });

    for (const auto& blocks : std::vector<std::vector<int>> { { 64 }, { 1, 31, 608 } })
    {
        const auto output = render (blocks);

        for (size_t side = 0; side < 2; ++side)
            EXPECT_LT (host::maxDifference (output[side], expected[side]), 1.0e-5f) << blocks[0];
    }
}

TEST (Pellory, GlidesToANewTimeWithinAFifthOfASecond)
{
    Delay delay ("Pellory", with (plain, { { "L Delay", "300" }, { "R Source", "Off" } }));
    const auto tone = host::sine (200.0, 0.5f, 48000);
    delay.process (host::stereo (tone));
    delay.type ({ { "L Delay", "200" } });
    // A shorter delay reads the memory faster than it is written, so the tone rises while the time
    // glides.
    const auto gliding = delay.process (host::stereo (tone))[0];

    // Half a cosine moves 100 ms by 0.785 s/s at most, and the tone's pitch with it.
    EXPECT_LT (host::largestStep (gliding), 1.8f * host::largestStep (tone));

    delay.type ({ { "L Delay", "100" } });
    // The silence lets the glide end and the tone leave the line. After it the ping must come back
    // at exactly the new time.
    delay.process (host::stereo (delay.makeSilence (0.2)));
    delay.process (host::stereo (delay.makeSilence (0.2)));
    expectEchoes (delay, 1.0f, 1.0f, { { 0, 0.1, 1.0f } });
}

TEST (Pellory, FollowsATimeThatKeepsMoving)
{
    for (const int block : { 16, 1000 })
    {
        corvane::CosineGlide glide;
        glide.prepare (48000.0);
        std::vector<double> values ((size_t) block);

        // A slow turn of the knob, or a tempo that rises: 100 a second
        for (int done = 0; done < 48000; done += block)
        {
            // The target moves before a glide of a fifth of a second can end. Glides that set out
            // from rest each time would hardly get anywhere in 16 samples.
            glide.setTarget (done / 480.0);
            glide.fill (values.data(), block);
        }

        // The target is close to 100 by now. The glide may trail it by about 16, or 0.16 s,
        // whatever the block size.
        EXPECT_NEAR (values.back(), 84.0, 2.0) << block;
    }
}

TEST (Pellory, BoundsALoopThatAmplifies)
{
    // Each line receives 99 % from itself and 99 % from the other, so the loop nearly doubles with
    // each round.
    Delay delay ("Pellory", with (plain, { { "L Delay", "10" }, { "R Delay", "10" }, { "L Feedback", "99" }, { "R Feedback", "99" }, { "L Cross FB", "99" }, { "R Cross FB", "99" } }));
    const auto loud = delay.process (host::stereo (host::noise (0.5f, 96000)));
    EXPECT_TRUE (host::isFinite (loud[0]));
    EXPECT_EQ (delay.tailSamples(), std::numeric_limits<int>::max());

    // Without feedback the loop has to empty. A value that wasn't finite could have stayed in it
    // for good.
    delay.type ({ { "L Feedback", "0" }, { "R Feedback", "0" }, { "L Cross FB", "0" }, { "R Cross FB", "0" } });
    delay.process (host::stereo (delay.makeSilence (0.5)));
    EXPECT_LT (host::peak (delay.process (host::stereo (delay.makeSilence (0.1)))[0]), 1.0e-4f);
}

TEST (Pellory, ReportsHowLongItsEchoesLast)
{
    // The longer line feeds itself and also the shorter one, which has no feedback. With 0 % the
    // last echo still comes after both times, 70 ms. With -90 it is the size that counts, not the
    // sign.
    for (const auto& [longTime, shortTime, feedback, crossFeedback, percent] : {
             std::tuple ("L Delay", "R Delay", "L Feedback", "R Cross FB", "0"),
             { "L Delay", "R Delay", "L Feedback", "R Cross FB", "50" },
             { "R Delay", "L Delay", "R Feedback", "L Cross FB", "-90" } })
    {
        Delay delay ("Pellory", with (plain, { { longTime, "50" }, { shortTime, "20" }, { feedback, percent }, { crossFeedback, "80" } }));
        const auto output = delay.process (host::stereo (host::impulse (delay.tailSamples() + 4800)));

        for (const auto& signal : output)
        {
            // The tail has to be long enough, with 5.0e-4 (-66 dB) as silence, but not more than
            // three times too long: something louder must still come after its first third.
            EXPECT_LT (host::peak (host::slice (signal, delay.tailSamples())), 5.0e-4f) << feedback << " " << percent;
            EXPECT_GT (host::peak (host::slice (signal, delay.tailSamples() / 3)), 5.0e-4f) << feedback << " " << percent;
        }
    }
}

TEST (Pellory, PresetsSound)
{
    expectSoundPresets ("Pellory");
}
