/*
 * Runs whole sounds through an EffectSlot and judges them by measurement, such as level,
 * brightness or the time of an echo. play() cuts a sound into blocks and calls startBlock() and
 * then process() for each, which works in place. The slot passes the sound on unchanged until it
 * has a device for its effect. That comes from prepare() if the effect was chosen before, or else
 * from provideDevice(), so one of the two has to follow choose() before anything is heard.
 */
#include "instrument/engine/EffectSlot.h"
#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/ParameterIndices.h"
#include "tests/instrument/dsp/EffectProbe.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

constexpr float sampleRate = 48000.0f;
constexpr std::size_t blockSize = 64;

class EffectSlotTest : public testing::Test
{
protected:
    /** Turns the slot on with the settings that a user finds when he chooses an effect. */
    void choose (int kind)
    {
        slot.setActive (true);
        slot.setKind (kind);
        int number = 0;

        for (const auto& row : AurikParameterManager::getEffectParameterDescriptors (kind))
            slot.setSetting (number++, row.defaultValue);
    }

    /** Plays a sound that goes on from where the last one stopped. */
    StereoSound play (const StereoSound& in, const std::function<void (std::size_t position)>& beforeBlock = {})
    {
        auto out = in;

        for (std::size_t position = 0; position < in[0].size(); position += blockSize)
        {
            if (beforeBlock)
                beforeBlock (position);

            // True for the first block alone. The flag outlives the call, so a second play() joins
            // onto the tail of the first; a test that wants a fresh start sets isSilent again.
            slot.startBlock (std::exchange (isSilent, false));
            float* channels[] { &out[0][position], &out[1][position] };
            slot.process (channels, std::min (blockSize, in[0].size() - position));
        }

        return out;
    }

    using Settings = std::map<int, float>;

    /** A sound through a slot that begins with these settings. */
    static StereoSound playThrough (int kind, const Settings& settings, const StereoSound& in = noise (24000))
    {
        EffectSlotTest test;
        test.choose (kind);

        for (auto& [setting, value] : settings)
            test.slot.setSetting (setting, value);

        // Comes last, as this makes the device for the chosen effect; before choose() it would
        // have left the sound unchanged.
        test.slot.prepare (sampleRate);
        return test.play (in);
    }

    // Needed for playThrough(), which makes an object of this class itself, while TestBody() is
    // pure virtual in testing::Test.
    void TestBody() override {}

    EffectSlot slot;
    bool isSilent = true;
};

float difference (const StereoSound& a, const StereoSound& b)
{
    float result = 0.0f;

    for (std::size_t i = 0; i < a[0].size(); ++i)
        result = std::max ({ result, std::abs (a[0][i] - b[0][i]), std::abs (a[1][i] - b[1][i]) });

    return result;
}

} // namespace

TEST_F (EffectSlotTest, EveryEffectIsHeardAndFollowsItsSettings)
{
    const std::set<int> inertInReverbs { SoundReverbParameter::type, SoundReverbParameter::stereoWidth, SoundReverbParameter::modSpeed,
                                         SoundReverbParameter::modDepth };
    auto inertInNonlinearReverb = inertInReverbs;
    inertInNonlinearReverb.insert ({ SoundReverbParameter::decay, SoundReverbParameter::diffusion });

    // One row for each EffectKind, in the order of its numbers. A kind without a row would run
    // with its defaults and be expected to react to all its settings.
    const struct
    {
        Settings settings;
        std::set<int> inert;
    } cases[EffectKind::count] {
        { { { SoundOverdriveParameter::drive, 0.3f } }, {} },
        { {}, {} },
        { {}, {} },
        { { { SoundCompressorParameter::threshold, 0.5f }, { SoundCompressorParameter::ratio, 0.5f } },
          { SoundCompressorParameter::gainReduction } },
        { { { SoundFilterParameter::type, 2.0f }, { SoundFilterParameter::cutoff, 0.5f } }, {} },
        { { { SoundDelayParameter::time, 0.3f }, { SoundDelayParameter::modDepth, 0.2f } }, { SoundDelayParameter::clock } },
        { {}, inertInReverbs },
        { {}, inertInReverbs },
        { {}, inertInNonlinearReverb },
    };

    for (int kind = 0; kind < EffectKind::count; ++kind)
    {
        const auto& [settings, inert] = cases[kind];
        const auto usual = playThrough (kind, settings);
        EXPECT_GT (difference (usual, noise (24000)), 0.001f) << kind;

        const auto rows = AurikParameterManager::getEffectParameterDescriptors (kind);

        for (int setting = 0; setting < rows.count; ++setting)
        {
            const auto& row = rows.rows[setting];
            auto changed = settings;
            // Goes to the far side of the default, at least a fifth of the maximum away from it:
            // with a maximum of 1, a default of 0.5 gives 0.8 and one of 0.6 gives 0.3.
            changed[setting] = row.defaultValue > 0.5f * row.maximum ? 0.3f * row.maximum : 0.8f * row.maximum;
            EXPECT_EQ (difference (playThrough (kind, changed), usual) < 1e-6f, inert.count (setting) > 0) << kind << " " << row.longName;
        }
    }
}

TEST_F (EffectSlotTest, EchoesLoseLowsAndHighsByTheControlsOfThatName)
{
    // Of the tail: treble makes the most of the steps from sample to sample.
    const auto getBrightness = [] (int kind, Settings settings, int control, float value)
    {
        settings[control] = value;
        auto in = noise (48000);

        for (auto& side : in)
            std::fill (side.begin() + 4800, side.end(), 0.0f);

        const auto out = playThrough (kind, settings, in)[0];
        double steps = 0.0, power = 0.0;

        for (std::size_t i = 12000; i < out.size(); ++i)
        {
            steps += std::pow (out[i] - out[i - 1], 2.0);
            power += std::pow (out[i], 2.0);
        }

        // Dividing by the power leaves the loudness out of it. A constant signal gives 0, one that
        // flips its sign at each sample gives 4.
        return steps / power;
    };

    const Settings echoes { { SoundDelayParameter::mix, 1.0f }, { SoundDelayParameter::time, 0.1f }, { SoundDelayParameter::feedback, 0.9f } },
                   reverb { { SoundReverbParameter::mix, 1.0f } };

    const struct
    {
        int kind;
        Settings settings;
        int lowCut; ///< The high cut follows, and then both dampings.
    } cases[] {
        { EffectKind::delay, echoes, SoundDelayParameter::lowCut },
        { EffectKind::naturalReverb, reverb, SoundReverbParameter::lowCut },
        { EffectKind::plateReverb, reverb, SoundReverbParameter::lowCut },
        { EffectKind::nonlinearReverb, reverb, SoundReverbParameter::lowCut },
    };

    for (const auto& [kind, settings, lowCut] : cases)
        for (int low : { lowCut, lowCut + 2 })
        {
            // A low control and the high one that follows it in the list. Raising the low one must
            // brighten the tail by more than 2 %; bringing the high one down from 1 to 0.7 must
            // darken it by as much.
            EXPECT_GT (getBrightness (kind, settings, low, 0.7f), 1.02 * getBrightness (kind, settings, low, 0.0f)) << kind << " " << low;
            EXPECT_LT (getBrightness (kind, settings, low + 1, 0.7f), 0.98 * getBrightness (kind, settings, low + 1, 1.0f)) << kind << " " << low + 1;
        }
}

TEST_F (EffectSlotTest, FiltersAreAsSteepAsTheirNamesSay)
{
    for (const auto& [type, decibels] : { std::pair { 0, 6.0 }, { 2, 12.0 }, { 6, 24.0 }, { 1, -6.0 }, { 4, -12.0 }, { 8, -24.0 } })
    {
        const auto isHighPass = decibels < 0.0;
        const Settings settings { { SoundFilterParameter::type, (float) type }, { SoundFilterParameter::cutoff, isHighPass ? 0.85f : 0.2f } };
        const auto levelAt = [&] (double hertz) { return peak (playThrough (EffectKind::filter, settings, sine (hertz / sampleRate, 24000)), 12000); };
        const auto lower = isHighPass ? 500.0 : 1000.0; // far from the cutoffs of 5.9 kHz and 57 Hz
        // The two tones are an octave apart and far into the range that the filter cuts, so their
        // ratio is its slope. For type 2 the level falls to a quarter, and 20 log10 (4) is about
        // 12.
        EXPECT_NEAR (20.0 * std::log10 (levelAt (lower) / levelAt (2.0 * lower)), decibels, 0.5) << type;
    }
}

TEST_F (EffectSlotTest, ChangesWhileItSoundsWithoutAClick)
{
    choose (EffectKind::naturalReverb);
    slot.prepare (sampleRate);
    int numChanges = 0;

    // These run in order, and the settings of the delay and the filter need that effect chosen
    // just before. Two entries change the kind twice at once, so the first choice is dropped
    // before provideDevice() is called for it; the last one even ends where it began.
    const std::vector<std::function<void()>> changes {
        [this] { slot.setActive (false); },
        [this] { slot.setActive (true); },
        [this] { choose (EffectKind::delay); },
        [this] { slot.setSetting (SoundDelayParameter::time, 0.2f); },
        [this] { slot.setSetting (SoundDelayParameter::clockActive, 1.0f); },
        [this] { slot.setTempo (1.0f / 24.0f); },
        [this] { choose (EffectKind::plateReverb); choose (EffectKind::filter); },
        [this] { slot.setSetting (SoundFilterParameter::resonance, 0.55f); slot.setSetting (SoundFilterParameter::type, 10.0f); },
        [this] { choose (EffectKind::chorus); },
        [this] { slot.setKind (EffectKind::phaser); slot.setKind (EffectKind::chorus); },
    };

    const auto out = play (sine (0.004, 24000 * changes.size()), [&] (std::size_t position)
    {
        // Blocks start at multiples of 64, and 12032 is 188 of them, so each stretch of 24000 gets
        // one change near its middle; 12000 would never be met.
        if (position % 24000 == 12032)
            changes[(std::size_t) numChanges++]();

        // Block starts meet this every 4800 samples, so a change at 12032 waits until 14400 for
        // its device.
        if (position % 2400 == 0)
            slot.provideDevice();
    });

    EXPECT_EQ (numChanges, (int) changes.size());
    EXPECT_LT (sharpestBend (out), 0.01f) << "the tone itself bends by 0.0003";
}

TEST_F (EffectSlotTest, PassesTheSoundOnWhileItsDeviceIsMade)
{
    slot.prepare (sampleRate);
    EXPECT_EQ (difference (play (noise (1000)), noise (1000)), 0.0f) << "it is off";

    choose (EffectKind::naturalReverb);
    EXPECT_EQ (difference (play (noise (1000)), noise (1000)), 0.0f) << "nobody has made a device yet";

    slot.provideDevice();
    EXPECT_GT (difference (play (noise (1000)), noise (1000)), 0.1f);

    slot.prepare (44100.0f);
    isSilent = true;
    EXPECT_GT (difference (play (noise (1000)), noise (1000)), 0.1f);
}

TEST_F (EffectSlotTest, DelaysByTheTempo)
{
    const auto findEcho = [this]
    {
        const auto out = play (impulse (60000));
        // Skips the impulse itself. The 60000 samples last 1.25 s, enough for the longest echo
        // here, 30 / 33 or 0.91 s.
        return (float) (std::max_element (out[0].begin() + 100, out[0].end()) - out[0].begin()) / sampleRate;
    };

    choose (EffectKind::delay);
    slot.setSetting (SoundDelayParameter::clockActive, 1.0f);
    slot.setSetting (SoundDelayParameter::clock, 14.5f / 24.0f);
    slot.prepare (sampleRate);

    const auto setTempo = [this] (float beatsPerMinute)
    {
        // In seconds for each of 24 clocks to the quarter: at 120 that is 0.0208 s, and the 12
        // clocks of an eighth make 0.25 s, the 30 / tempo expected below.
        slot.setTempo (60.0f / 24.0f / beatsPerMinute);
        play (silence (5 * (std::size_t) sampleRate)); // The time glides.
    };

    for (const float tempo : { 120.0f, 100.0f, 33.0f })
    {
        setTempo (tempo);
        EXPECT_NEAR (findEcho(), 30.0f / tempo, 0.001f) << "an eighth at " << tempo;
    }

    // An eighth would last 1.5 s here, and half of that is 0.75 s.
    setTempo (20.0f);
    EXPECT_NEAR (findEcho(), 0.75f, 0.001f) << "an octave shorter than what is too long";
}

TEST_F (EffectSlotTest, RestsWhenItsTailHasDiedAway)
{
    for (const int kind : { EffectKind::distortion, EffectKind::filter, EffectKind::delay, EffectKind::plateReverb })
    {
        choose (kind);
        slot.provideDevice();
        isSilent = true;
        play (noise (4800));
        EXPECT_TRUE (slot.isRinging()) << kind;

        play (silence (60 * (std::size_t) sampleRate));
        EXPECT_FALSE (slot.isRinging()) << kind;
    }

    // The plate reverb of the last round is still in the slot. Above it had 60 s to fade; here a
    // tenth of a second must do.
    play (noise (4800));
    slot.setActive (false);
    play (silence (4800));
    EXPECT_FALSE (slot.isRinging()) << "turned off, it takes its tail with it";
}
