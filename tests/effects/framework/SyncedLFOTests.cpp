/*
 * Renders a tempo-synced LFO block by block against an imagined host and compares its phase and
 * values with figures worked out by hand. A Song turns seconds, tempo and bar start into a host
 * position, and a Player owns one LFO and feeds it parameters, position and a buffer. Most checks
 * use a rising saw, so that the phase can be read straight from the output. An LFO keeps its state
 * from block to block, so the order of the calls within a test matters, and a fresh Player is used
 * where no past is wanted.
 */
#include "effects/framework/SyncedLFO.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>
#include <utility>

using namespace corvane;

namespace
{

// At this rate a block of 480 samples lasts 10 ms, which the tests rely on when they add 0.01 to
// the song's seconds.
constexpr double sampleRate = 48000.0;

// Members are filled by position in the tests, as in Song { seconds, bpm, barStart, numerator,
// denominator }, so their order must stay.
struct Song
{
    double seconds = 0.0, bpm = 120.0, barStart = 0.0;
    int numerator = 4, denominator = 4;
    bool isPlaying = true;

    HostPosition at() const
    {
        juce::AudioPlayHead::PositionInfo position;
        position.setTimeInSeconds (seconds);
        position.setBpm (bpm);
        // The beat follows from the seconds as if the current tempo had held since the start. A
        // new bpm therefore moves the song to another beat: second 7201.5 is beat 14403 at 120
        // bpm, but 10802.25 at 90.
        position.setPpqPosition (seconds * bpm / 60.0);
        // Counted in beats and not derived from the seconds. A test whose cycles begin anew with
        // the bar has to update it before each block.
        position.setPpqPositionOfLastBarStart (barStart);
        position.setTimeSignature (juce::AudioPlayHead::TimeSignature { numerator, denominator });
        position.setIsPlaying (isPlaying);
        return position;
    }
};

/** A rising saw shows the phase itself: value = 2 x phase - 1. */
SyncedLFO::Parameters saw (const char* division)
{
    SyncedLFO::Parameters p;
    p.mode = SyncedLFO::lockedToTempo;
    p.shape = SyncedLFO::sawUp;
    p.division = getTempoDivision (getTextToNoteFunction() (division));
    return p;
}

SyncedLFO::Parameters freeSaw (float rate, int mode = SyncedLFO::lockedToTime)
{
    SyncedLFO::Parameters p;
    p.mode = mode;
    p.shape = SyncedLFO::sawUp;
    p.rate = rate;
    return p;
}

// Keeps one LFO alive over several calls, so glides and bridges begun in one block go on in the
// next.
struct Player
{
    Player() { lfo.prepare (sampleRate); }

    std::vector<float> render (const SyncedLFO::Parameters& p, const HostPosition& position, int numSamples)
    {
        std::vector<float> out ((size_t) numSamples);
        lfo.setParameters (p);
        lfo.renderBlock (position, out.data(), numSamples);
        return out;
    }

    /** Plays on in blocks and returns the phase of the last sample. */
    double play (const SyncedLFO::Parameters& p, Song& song, double seconds, int block = 480)
    {
        float last = 0.0f;

        for (int left = (int) std::round (seconds * sampleRate); left > 0; left -= block)
        {
            last = render (p, song.at(), std::min (left, block)).back();
            song.seconds += std::min (left, block) / sampleRate;
        }

        // Undoes value = 2 x phase - 1, so this only makes sense for a rising saw without an
        // offset.
        return (last + 1.0) / 2.0;
    }

    SyncedLFO lfo;
};

// The shorter way around the cycle, at most 0.5: phases 0.99 and 0.01 are 0.02 apart, not 0.98.
// Saw values can be passed in halved, as value / 2 is phase - 0.5 and the 0.5 cancels out.
double distance (double phaseA, double phaseB) { return std::abs (std::remainder (phaseA - phaseB, 1.0)); }

} // namespace

TEST (TempoDivision, TextsAndValues)
{
    const auto toText = getNoteToTextFunction();
    const auto toValue = getTextToNoteFunction();

    // Values between two entries go to the nearest one, and ties to the even one: 14.5 gives entry
    // 14, 15.5 gives entry 16. Values outside the list and NaN give an empty text.
    for (auto [value, text] : std::initializer_list<std::pair<float, const char*>> {
             { 0.0f, "32 bars" }, { 13.4f, "1 bar" }, { 14.5f, "1/1d" }, { 15.5f, "1/1t" }, { 25.0f, "1/8t" }, { 35.0f, "Off" },
             { -1.0f, "" }, { 36.0f, "" }, { std::nanf (""), "" } })
        EXPECT_EQ (toText (value), text) << value;

    // Reading a text ignores case and the space before the T.
    for (auto [text, value] : std::initializer_list<std::pair<const char*, float>> {
             { "1/8", 24.0f }, { "Off", 35.0f }, { "1/8 T", 25.0f }, { "off", 35.0f }, { "4 Bars", 10.0f } })
        EXPECT_EQ (toValue (text), value) << text;

    for (auto* text : { "", "1/7", "5" })
        EXPECT_TRUE (std::isnan (toValue (text))) << text;

    // An eighth is half a beat, and dotted 0.5 x 1.5 = 0.75. A bar has as many beats as the
    // numerator says, so 7/8 gives 7.
    EXPECT_DOUBLE_EQ (getTempoDivision (23.0f).getBeats (4, 4), 0.75);  // 1/8d
    EXPECT_DOUBLE_EQ (getTempoDivision (13.0f).getBeats (7, 8), 7.0);   // 1 bar
}

TEST (SyncedLFO, StartsAtThePhaseOfTheSong)
{
    // The expected phase is the beat within the cycle divided by the cycle's length. In "3 bars",
    // beat 15 is 3 beats into the second cycle of 12, so 0.25. For "1/2" in 3/4 the count starts
    // at the bar: (3.5 - 3) / 2 = 0.25, where counting from the song's start would give 0.75.
    struct Case { const char* division; double beat, barStart; int numerator, denominator; double phase; };

    for (const auto& c : {
             Case { "1 bar",  2.0,     0.0,     4, 4, 0.5 },
             Case { "1/8",    9.125,   8.0,     4, 4, 0.25 },
             Case { "3 bars", 15.0,    12.0,    4, 4, 0.25 },
             Case { "1/2",    3.5,     3.0,     3, 4, 0.25 },     // two beats don't fill three: begins anew with the bar
             Case { "1/4",    4.0,     3.5,     7, 8, 0.25 },     // notes last twice as long over 8
             Case { "2 bars", 7.0,     7.0,     7, 8, 0.5 },
             Case { "4 bars", 14404.0, 14404.0, 4, 4, 0.25 },     // two hours into the song
             Case { "1/16t",  14404.5, 14404.0, 4, 4, 0.0 },
             Case { "1 bar",  -1.0,    -4.0,    4, 4, 0.75 } })   // count-in
    {
        // At 120 bpm a beat lasts half a second, hence beat / 2.
        Song song { c.beat / 2.0, 120.0, c.barStart, c.numerator, c.denominator };
        const auto first = Player().render (saw (c.division), song.at(), 16)[0];
        EXPECT_LT (distance ((first + 1.0) / 2.0, c.phase), 0.001) << c.division << " at " << c.beat;
    }
}

TEST (SyncedLFO, StaysWithTheSongInAnyBlockSize)
{
    for (int block : { 1, 37, 480, 8192 })
    {
        Player player;
        Song song { 7200.0 };
        EXPECT_LT (distance (player.play (saw ("1 bar"), song, 1.5, block), 0.75), 1.0e-4) << block;   // 14403 beats

        song.bpm = 90.0;    // the song is now at beat 10802.25
        // The change of tempo puts the LFO out of step, and these 8 seconds give it time to
        // return. Afterwards the song is at 7210 s x 1.5 = beat 10815, three beats into a bar,
        // hence 0.75.
        player.play (saw ("1 bar"), song, 8.0, block);
        EXPECT_LT (distance (player.play (saw ("1 bar"), song, 0.5, block), 3.0 / 4.0), 1.0e-4) << block;

        const auto phase = player.play (freeSaw (0.7f), song, 3.0, block);
        // Locked to time, the phase is simply seconds x rate, whatever the tempo.
        EXPECT_LT (distance (phase, song.seconds * 0.7f), 1.0e-4) << block;
    }
}

/** Also on its way back to the song after a change, and in cycles that begin anew with each bar. */
TEST (SyncedLFO, TakesTheSameWayInAnyBlockSize)
{
    const auto render = [] (int shape, int block)
    {
        Player player;
        Song song;
        std::vector<float> output;

        for (auto p : { freeSaw (0.3f), freeSaw (7.0f), saw ("1/4d"), saw ("1/8"), freeSaw (2.0f) })
            for (int position = 0; position < 98304; position += block)
            {
                p.shape = shape;
                // The bar start is the one at the block's first sample. A bar of 96000 samples can
                // end inside a block of 8192, and the LFO has to find that place by itself to
                // match the run with 16.
                song.barStart = std::floor (song.seconds / 2.0) * 4.0;
                const auto part = player.render (p, song.at(), block);
                output.insert (output.end(), part.begin(), part.end());
                song.seconds += block / sampleRate;
            }

        return output;
    };

    for (const auto shape : { SyncedLFO::sawUp, SyncedLFO::sampleAndHold })
    {
        const auto expected = render (shape, 16), actual = render (shape, 8192);
        double farthest = 0.0;

        for (size_t i = 0; i < expected.size(); ++i)
            farthest = std::max (farthest, distance (expected[i] / 2.0, actual[i] / 2.0));

        EXPECT_LT (farthest, 1.0e-4) << shape;
    }
}

/** Both ways to the song's phase are equally long then, as they often are after a change on a bar line. */
TEST (SyncedLFO, TakesTheSameWayFromHalfACycleAway)
{
    for (const auto numBars : { 1, 3, 5, 7, 9, 11 })
        for (int block : { 60, 240, 480, 1200 })
        {
            Player player;
            Song song { 0.0, 60.0 };
            player.play (saw ("1 bar"), song, 4.0 * numBars, block);
            // After an odd number of bars the LFO is at 0 while the song is at 0.5 of "2 bars". A
            // cycle takes 8 seconds, and the LFO lets the song come round by running at three
            // quarters of its speed: 0.75 x 0.5 / 8 = 0.047. Hurrying ahead instead would fail
            // here.
            EXPECT_LT (distance (player.play (saw ("2 bars"), song, 0.5, block), 0.75 * 0.5 / 8.0), 1.0e-4) << numBars << " " << block;
        }
}

/** Each bar of three quarters begins a half note anew, half a cycle away from the one before. */
TEST (SyncedLFO, TakesTheSameWayFromHalfACycleAwayLateInASong)
{
    for (const auto bpm : { 60.0, 120.0, 128.0, 174.0 })
    {
        Player quick, slow;
        Song song { 1000.0 * 60.0 / bpm, bpm, 0.0, 3 };

        // Each round covers 4096 samples twice, as 64 blocks of 64 and as one block, starting from
        // the same position. Both players keep their state through all rounds, so a single
        // different choice of direction would show in the rounds after it.
        for (int i = 0; i < 400; ++i)
        {
            auto sameSong = song;
            float phase = 0.0f;

            for (int block = 0; block < 64; ++block)
            {
                song.barStart = std::floor (song.seconds * bpm / 180.0) * 3.0;
                // This holds the saw's value, not yet the phase, which is why it is halved in the
                // comparison below.
                phase = quick.render (saw ("1/2"), song.at(), 64).back();
                song.seconds += 64 / sampleRate;
            }

            sameSong.barStart = std::floor (sameSong.seconds * bpm / 180.0) * 3.0;
            ASSERT_LT (distance (slow.render (saw ("1/2"), sameSong.at(), 4096).back() / 2.0, phase / 2.0), 1.0e-3) << bpm << " " << i;
        }
    }
}

TEST (SyncedLFO, JumpsOnlyWithTheTransport)
{
    Player player;
    const auto p = saw ("4 bars");      // eight seconds
    Song song;
    player.play (p, song, 1.0);

    song.seconds += 0.00005;            // a host's rounding
    EXPECT_LT (distance (player.play (p, song, 0.01), 1.01 / 8.0), 1.0e-4);

    song.seconds = 5.0;                 // a loop, bridged in 10 ms
    const auto bridge = player.render (p, song.at(), 480);
    EXPECT_NEAR (bridge.front(), 2.0 * 1.01 / 8.0 - 1.0, 0.005);
    // Halfway through the bridge the output is the mean of the old and the new value. With values
    // of 2 x phase - 1, the mean of phases 1.01 / 8 and 5.005 / 8 gives (1.01 + 5.005) / 8 - 1.
    EXPECT_NEAR (bridge[239], (1.01 + 5.005) / 8.0 - 1.0, 0.005);
    EXPECT_LT (distance ((bridge.back() + 1.0) / 2.0, 5.01 / 8.0), 1.0e-4);
    song.seconds += 0.01;

    song.isPlaying = false;             // goes on by itself
    // The position stays at 5.01 s while 101 blocks, or 1.01 s, pass. The LFO must therefore count
    // on from its own phase and not follow the standing song.
    for (int i = 0; i < 100; ++i)
        player.render (p, song.at(), 480);
    EXPECT_LT (distance ((player.render (p, song.at(), 480).back() + 1.0) / 2.0, (5.01 + 1.01) / 8.0), 1.0e-4);

    song.isPlaying = true;              // starts where it was stopped
    EXPECT_LT (distance (player.play (p, song, 0.01), 5.02 / 8.0), 1.0e-4);
}

TEST (SyncedLFO, CatchesUpWithoutAJumpAfterAChangeOfDivision)
{
    Player player;
    Song song;
    player.play (saw ("1 bar"), song, 1.0);         // phase 0.5; in "2 bars" the song is at 0.25

    auto before = 0.5;
    for (int i = 0; i < 200; ++i)
    {
        const auto now = player.play (saw ("2 bars"), song, 0.01);
        // In "2 bars" the phase moves by 0.01 / 4 = 0.0025 per step. A quarter more speed makes
        // that 0.0031, so 0.0035 leaves room for catching up but not for a jump.
        EXPECT_LT (distance (now, before), 0.0035);
        before = now;
    }

    player.play (saw ("2 bars"), song, 2.1);        // a quarter of a cycle at a quarter of the speed takes one cycle
    const auto after = player.play (saw ("2 bars"), song, 0.01);
    EXPECT_LT (distance (after, song.seconds / 4.0), 1.0e-4);
}

TEST (SyncedLFO, KeepsItsOwnTimeWithoutAHost)
{
    Player player;

    for (int i = 0; i < 10; ++i)
        player.render (saw ("1 bar"), {}, 4800);

    // Without a position a bar lasts two seconds, as in 4/4 at 120 bpm. The ten blocks before this
    // make one second, so the phase is 0.5 and the saw crosses zero.
    EXPECT_NEAR (player.render (saw ("1 bar"), {}, 1)[0], 0.0f, 1.0e-4f);       // one second of two
}

TEST (SyncedLFO, Shapes)
{
    // By their numbers, which songs store
    struct Case { int shape; float atEighth, atHalf, atSevenEighths; };

    for (const auto& c : {
             Case { 0, 0.70710678f, 0.0f,  -0.70710678f },    // sine
             Case { 1, -0.5f,       1.0f,  -0.5f },           // triangle
             Case { 2, -0.75f,      0.0f,  0.75f },           // saw up
             Case { 3, 0.75f,       0.0f,  -0.75f },          // saw down
             Case { 4, 1.0f,        -1.0f, -1.0f },           // pulse
             Case { 6, 0.0f,        0.0f,  0.0f } })
    {
        auto p = freeSaw (1.0f);
        p.shape = c.shape;
        p.pulseWidth = 0.25f;
        const auto cycle = Player().render (p, {}, 48000);
        // A sample shows the phase after its own step: index 5999 is at 6000 / 48000 = 0.125. The
        // saw climbs by about 0.00004 per sample, so the tolerance reveals even an index that is
        // off by one.
        EXPECT_NEAR (cycle[5999], c.atEighth, 1.0e-5f) << c.shape;
        EXPECT_NEAR (cycle[23999], c.atHalf, 1.0e-5f) << c.shape;
        EXPECT_NEAR (cycle[41999], c.atSevenEighths, 1.0e-5f) << c.shape;
    }
}

TEST (SyncedLFO, SampleAndHoldDrawsOncePerCycle)
{
    auto p = freeSaw (100.0f);
    p.shape = SyncedLFO::sampleAndHold;

    Player player, again;
    auto values = player.render (p, {}, 4800);
    // Two new players draw the same values, so the randomness can be repeated.
    EXPECT_EQ (values, again.render (p, {}, 4800));

    p.phaseOffset = -0.9f;              // glides back by almost a cycle while half a cycle passes
    const auto gliding = player.render (p, {}, 4800);
    values.insert (values.end(), gliding.begin(), gliding.end());

    const std::set<float> distinct (values.begin(), values.end());
    // Twenty cycles of 480 samples pass in the two renders. The glide may cost or add one value,
    // but crossing a cycle's border backwards must not draw a series of new ones.
    EXPECT_GE (distinct.size(), 19u);
    EXPECT_LE (distinct.size(), 21u);
}

TEST (SyncedLFO, RandomValuesBelongToTheSong)
{
    auto p = saw ("1/16"); // 8 cycles a second
    p.shape = SyncedLFO::sampleAndHold;

    // The right side hears other values while its phase is elsewhere, and then the left side's again
    Player left, right;
    Song song;
    std::set<float> values;

    for (int block = 0; block < 1000; ++block)
    {
        auto shifted = p;
        // The comparison pauses from the shift until block 561, which leaves 28 blocks after the
        // offset's return for the glide back.
        shifted.phaseOffset = block >= 100 && block < 533 ? 0.5f : 0.0f;

        const auto expected = left.render (p, song.at(), 480), output = right.render (shifted, song.at(), 480);
        song.seconds += 0.01;
        values.insert (expected.back());

        if (block < 100 || block > 560)
        {
            EXPECT_EQ (output, expected) << block;
        }
    }

    // Ten seconds hold 80 cycles of 12.5 blocks each, so taking one sample per block misses none
    // of them.
    EXPECT_EQ (values.size(), 81u); // the last sample begins a new cycle

    // Whoever starts in the middle hears what was heard there
    song.seconds = 5.03;
    Player later;
    // 5.03 s is 40.24 cycles into the song, and the block ends at 40.32, well inside one cycle.
    // The value must come from the song's position, as this player has no past.
    const auto again = later.render (p, song.at(), 480);
    EXPECT_EQ (values.count (again.back()), 1u);
}

/** A single sample of another value would be a click. */
TEST (SyncedLFO, RandomValuesDoNotFlashAtBarLines)
{
    struct Case { const char* division; int numerator; double bpm; };

    for (const auto& c : { Case { "1/8t", 4, 97.3 }, Case { "1/2t", 4, 120.0 }, Case { "1/4t", 3, 120.0 }, Case { "1/1", 5, 120.0 } })
    {
        auto p = saw (c.division);
        p.shape = SyncedLFO::sampleAndHold;

        Player player;
        Song song { 0.0, c.bpm, 0.0, c.numerator };
        float held = 0.0f;
        // Starts at the limit so that the first change, from the initial 0 to the first value,
        // passes.
        int length = 4800;

        for (int block = 0; block < 2000; ++block)
        {
            // The seconds are a sum of rounded steps, so close to a bar line the floor can still
            // give the bar before.
            song.barStart = std::floor (song.seconds * c.bpm / 60.0 / c.numerator) * c.numerator;

            for (auto value : player.render (p, song.at(), 480))
            {
                if (std::exchange (held, value) != value)
                {
                    // Checks how long the previous value was held and restarts the count in one
                    // go. The limit of 4800 samples is 0.1 s.
                    ASSERT_GE (std::exchange (length, 0), 4800) << c.division << " " << block;
                }

                ++length;
            }

            song.seconds += 0.01;
        }
    }
}

TEST (SyncedLFO, SilenceAndStandstill)
{
    auto standing = freeSaw (0.05f);
    standing.phaseOffset = 0.75f;

    // "Off" and a rate of 0 give silence, not the saw's value at phase 0, which would be -1. A
    // rate of 0.05 instead stands at its offset: 2 x 0.75 - 1 = 0.5. The comparison is exact, so
    // even a slow drift would fail.
    for (const auto& [p, value] : { std::pair { saw ("Off"), 0.0f }, std::pair { freeSaw (0.0f), 0.0f }, std::pair { standing, 0.5f } })
        for (auto sample : Player().render (p, {}, 100))
            EXPECT_EQ (sample, value);
}

TEST (SyncedLFO, ChangesWithoutClicks)
{
    auto p = saw ("16 bars");           // stands still, nearly
    p.shape = SyncedLFO::sine;

    auto shifted = p;
    shifted.phaseOffset = 0.25f;
    auto reshaped = shifted;
    reshaped.shape = SyncedLFO::pulse;
    auto raised = shifted;
    raised.offset = 1.0f;
    auto slow = freeSaw (0.1f, SyncedLFO::freeRunning);
    slow.shape = SyncedLFO::sine;
    auto off = slow;
    off.rate = 0.0f;

    auto silent = saw ("Off");
    silent.shape = SyncedLFO::sine;

    Player player;
    player.render (p, {}, 480);
    auto last = player.render (p, {}, 480).back();

    // Each setting gets 4800 samples to settle before the next one. The last sample is carried
    // over, so the steps between blocks and between settings are checked too.
    for (const auto& next : { shifted, reshaped, shifted, raised, shifted, slow, off, slow, silent })
        for (int block = 0; block < 10; ++block)
            for (auto sample : player.render (next, {}, 480))
            {
                // With this limit a move from 0 to 1 needs at least 223 samples.
                ASSERT_NEAR (sample, last, 0.0045f);
                last = sample;
            }

    EXPECT_EQ (last, 0.0f);
}

TEST (SyncedLFO, RecoversFromNonsenseOfTheHost)
{
    const auto nan = std::nan (""), infinity = std::numeric_limits<double>::infinity();
    Player player;

    // NaN, infinite and huge values, a negative tempo and a time signature of 0/0 all go to the
    // same player, so whatever one of them leaves behind would reach the next round.
    for (const auto& nonsense : { Song { nan, 120.0 }, Song { infinity, infinity }, Song { 1.0, nan }, Song { 1.0, -1.0e9 },
                                  Song { 1.0, 1.0e9 }, Song { 1.0, 120.0, nan, 3, 4 }, Song { 1.0, 120.0, 0.0, 0, 0 } })
    {
        for (auto sample : player.render (saw ("1/2"), nonsense.at(), 64))
            ASSERT_LE (std::abs (sample), 1.0f);

        Song song { 0.25 };
        // "1/2" lasts one second at 120 bpm, so the phase equals the seconds: 0.25 + 0.01. One
        // block of 10 ms has to be enough to get back.
        EXPECT_LT (distance (player.play (saw ("1/2"), song, 0.01), 0.26), 1.0e-4);
    }
}
