/*
 * Drives an arpeggiator in sample time and checks which notes it starts and ends, and when. The
 * fixture is both the clock and the instrument: run asks for the next event, advances to it and
 * lets it play, and the notes come back through noteOn and noteOff, which log them with the
 * current time. play and startTimes turn that log into text or times to compare. Settings are
 * changed in the fixture's copy and reach the arpeggiator with apply. State lasts from one case to
 * the next within a test, so the cases release their keys at the end.
 */
#include "instrument/engine/Arpeggiator.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <random>
#include <sstream>

using namespace fennik;
using Direction = Arpeggiator::Direction;
using Order = Arpeggiator::SortOrder;
using Range = Arpeggiator::NoteRange;

namespace
{

constexpr int sixteenth = 6000; // samples, at 48 kHz and 120 beats per minute

class ArpeggiatorTest : public testing::Test, private AudioObject
{
protected:
    ArpeggiatorTest()
    {
        settings.isActive = true;
        arp.prepare (48000.0);
        arp.setTempo (120.0);
        apply();
    }

    void apply() { arp.setSettings (settings); }
    void press (std::initializer_list<int> keys, int velocity = 100) { for (const int key : keys) EXPECT_TRUE (arp.noteOn (0, key, 0.0f, velocity)); }
    void release (std::initializer_list<int> keys) { for (const int key : keys) EXPECT_TRUE (arp.noteOff (key)); }

    /** Lets so many samples pass. */
    void run (int numSamples, int samplesPerBlock = 512)
    {
        for (const auto end = now + numSamples; now < end;)
        {
            const auto blockEnd = std::min (end, now + samplesPerBlock);

            // An event that falls on the end of a run waits for the next run. Tests rely on this
            // when they look just before and just after a note ends.
            for (double next; (next = arp.getTimeOfNextEvent()) < blockEnd - now;)
            {
                // Whole samples pass here, and the arpeggiator has to keep the fraction. From
                // 5512.5 the clock goes to 5512, and the next event must then be 5513 away to land
                // on 11025.
                arp.advance ((std::size_t) next);
                now += (int) next;
                arp.playNextEvent();
                // Stops a run in which notes follow without time passing. The limit counts the log
                // since it was last cleared, so long tests have to clear it. A failed ASSERT
                // returns from the function, which must therefore be void.
                ASSERT_LT (log.size(), 100000u) << "it doesn't get on in time";
            }

            arp.advance ((std::size_t) (blockEnd - now));
            now = blockEnd;
        }
    }

    /** Lets so many sixteenths pass and answers the notes that started: those that do so together joined by +. */
    std::string play (int numSixteenths)
    {
        log.clear();
        run (numSixteenths * sixteenth);
        std::string notes;

        for (size_t i = 0; i < log.size(); ++i)
            if (log[i].velocity > 0)
                notes += (notes.empty() ? "" : log[i].time == lastStart ? "+" : " ") + std::to_string (log[i].note), lastStart = log[i].time;

        return notes;
    }

    std::vector<int> startTimes() const
    {
        std::vector<int> times;
        for (const auto& event : log)
            if (event.velocity > 0)
                times.push_back (event.time);
        return times;
    }

    struct Event
    {
        int time, note, velocity; ///< 0: the note ends
    };

    std::vector<Event> log;
    std::multimap<int, int> sounding; ///< notes and when they started
    int now = 0, lastStart = -1;
    Arpeggiator::Settings settings;
    // Gets the fixture as its AudioObject, so its notes arrive in noteOn and noteOff below. It
    // stands after log and sounding, which are thus built before it and outlive it.
    Arpeggiator arp { *this };

private:
    void noteOn (std::int64_t, int, int note, int, int, float, float velocity) override
    {
        EXPECT_EQ (sounding.count (note), 0u) << "a note must end before it starts again";
        sounding.emplace (note, now);
        // In the log 0 stands for an end, so the softest note must still round to 1.
        log.push_back ({ now, note, (int) std::lround (velocity * 127.0f) });
    }

    void noteOff (std::int64_t, int, int note, int, float) override
    {
        // Exactly one: 0 would be an end without a start, 2 a note that was started twice.
        EXPECT_EQ (sounding.erase (note), 1u);
        log.push_back ({ now, note, 0 });
    }
};

} // namespace

TEST_F (ArpeggiatorTest, PlaysTheHeldNotesInEveryDirection)
{
    const struct
    {
        Direction direction;
        int octaveRange;
        Order order;
        std::string expected;
    } cases[] {
        { Direction::up, 0, Order::asPlayed, "67 60 64 67 60 64 67 60" },
        { Direction::up, 0, Order::ascending, "60 64 67 60 64 67 60 64" },
        { Direction::up, 0, Order::descending, "67 64 60 67 64 60 67 64" },
        { Direction::up, 1, Order::ascending, "60 64 67 72 76 79 60 64" },
        { Direction::down, 1, Order::ascending, "79 76 72 67 64 60 79 76" },
        { Direction::cascade, 0, Order::ascending, "60 64 60 67 64 67 60 64" },
        { Direction::upAndDown, 0, Order::ascending, "60 64 67 64 60 64 67 64" },
        { Direction::upAndDown, 1, Order::ascending, "60 64 67 72 76 79 76 72" },
        { Direction::upAndDownWithEndsTwice, 0, Order::ascending, "60 64 67 67 64 60 60 64" },
        { Direction::chord, 1, Order::ascending, "60+64+67 72+76+79 60+64+67 72+76+79 60+64+67 72+76+79 60+64+67 72+76+79" },
        { Direction::chordInAllOctaves, 1, Order::ascending, "60+64+67+72+76+79 60+64+67+72+76+79 60+64+67+72+76+79 60+64+67+72+76+79 "
                                                             "60+64+67+72+76+79 60+64+67+72+76+79 60+64+67+72+76+79 60+64+67+72+76+79" },
    };

    for (const auto& c : cases)
    {
        settings.direction = c.direction;
        settings.octaveRange = c.octaveRange;
        settings.sortOrder = c.order;
        apply();
        press ({ 67, 60, 64 });
        EXPECT_EQ (play (8), c.expected) << (int) c.direction << " " << c.octaveRange;
        // With no key left, the next case begins at its first note again.
        release ({ 67, 60, 64 });
    }

    settings.direction = Direction::random;
    settings.octaveRange = 1;
    apply();
    press ({ 67, 60, 64 });
    play (500);
    std::map<int, int> counts;
    for (const auto& event : log)
        counts[event.note] += event.velocity > 0 ? 1 : 0;

    ASSERT_EQ (counts.size(), 6u);
    // 500 steps over six notes give 83 for each on average, with a standard deviation of about
    // 8.3, the root of 500 / 6 * 5 / 6. The tolerance of 40 is almost five of these.
    for (const auto& [note, count] : counts)
        EXPECT_NEAR (count, 83, 40) << note;
}

TEST_F (ArpeggiatorTest, KeepsTimeToTheSampleInAnyBlockSize)
{
    arp.prepare (44100.0);

    for (const int samples : { 1, 64, 441, 100000 })
    {
        press ({ 60 });
        log.clear();
        now = 0;
        run (6000000, samples);

        const auto times = startTimes();
        ASSERT_EQ (times.size(), 1089u); // a step is 5512.5 samples long
        // Positions are cut, not rounded: the steps after the first are at 5512, 11025 and 16537.
        // An error must not add up over the 1089 steps.
        for (size_t i = 0; i < times.size(); ++i)
            ASSERT_EQ (times[i], (int) (5512.5 * (double) i)) << samples;

        release ({ 60 });
    }
}

TEST_F (ArpeggiatorTest, ShapesTimeBySwingLengthAndClock)
{
    const auto timesOf = [this] (double swing, double length, double clock)
    {
        settings.swing = swing;
        settings.length = length;
        settings.clock = clock;
        apply();
        now = 0;
        press ({ 60, 64 });
        play (4);
        std::ostringstream text;
        for (const auto& event : log)
            text << event.time << (event.velocity > 0 ? " " : ". ");
        release ({ 60, 64 });
        return text.str();
    };

    EXPECT_EQ (timesOf (0.0, 0.5, 1.0), "0 3000. 6000 9000. 12000 15000. 18000 21000. ");
    // Swing moves every second step by half of its 6000 samples, from 6000 to 9000 and from 18000
    // to 21000. The last note would end at 24000, which is no longer part of the run.
    EXPECT_EQ (timesOf (0.5, 0.5, 1.0), "0 3000. 9000 12000. 12000 15000. 21000 ");
    EXPECT_EQ (timesOf (0.0, 1.0, 4.0 / 3.0), "0 8000. 8000 16000. 16000 ");
    EXPECT_EQ (timesOf (0.0, 4.0, 1.0), "0 6000 12000. 12000 18000. 18000 ") << "a note that starts again ends first";
}

TEST_F (ArpeggiatorTest, StaysInTimeWhenTempoOrClockChange)
{
    using Times = std::vector<int>;
    const auto play = [this] (int numSamples) { log.clear(); run (numSamples); return startTimes(); };

    press ({ 60 });
    // Three and a half steps: the next is due at 24000. At half the tempo the missing 3000 samples
    // become 6000, so it comes at 27000.
    run (21000);
    arp.setTempo (60.0);
    EXPECT_EQ (play (30000), (Times { 27000, 39000 })) << "half a step is left, and takes twice as long";

    // One and a half quarter notes have passed.
    arp.setTempo (120.0);
    // Steps now come every half quarter note, counted from the first key and not from this change.
    // 1.5 is on that grid, so one starts at once, at 51000.
    settings.clock = 2.0;
    apply();
    EXPECT_EQ (play (30000), (Times { 51000, 63000, 75000 }));

    settings.clock = 0.5;
    apply();
    EXPECT_EQ (play (12000), (Times { 81000, 84000, 87000, 90000 })) << "steps that are past don't follow all at once";

    settings.clock = 4.0;
    apply();
    // 3.25 quarter notes have passed at 93000, and the missing 0.75 * 24000 = 18000 samples lead
    // to 111000.
    EXPECT_EQ (play (30000), (Times { 111000 })) << "four quarter notes after the first key";
}

TEST_F (ArpeggiatorTest, GoesOnAsLongAsSomethingHoldsTheNotes)
{
    const auto setLatch = [this] (bool isOn) { settings.isLatched = isOn; apply(); };
    const auto setFreeze = [this] (bool isOn) { settings.isFrozen = isOn; apply(); };

    press ({ 60, 64, 67 });
    EXPECT_EQ (play (3), "60 64 67");
    release ({ 64 });
    EXPECT_EQ (play (3), "60 67 60");

    setLatch (true);
    release ({ 60 });
    EXPECT_EQ (play (3), "67 60 67") << "latched";
    press ({ 62 });
    EXPECT_EQ (play (3), "62 60 67") << "joins, as a key is still down";
    release ({ 62 });
    setLatch (false);
    EXPECT_EQ (play (2), "67 67") << "what no key holds is gone";
    release ({ 67 });
    EXPECT_EQ (play (2), "");

    setLatch (true);
    press ({ 60, 64 });
    release ({ 60, 64 });
    // The new keys come 100 samples after a step. The two runs add up to two steps, so that play
    // begins on one.
    run (sixteenth + 100);
    press ({ 70, 72 });
    release ({ 70, 72 });
    run (sixteenth - 100);
    EXPECT_EQ (play (3), "70 72 70") << "a new chord goes on in the old rhythm";
    setLatch (false);
    EXPECT_EQ (play (3), "");
    EXPECT_TRUE (sounding.empty());

    arp.setSustain (true);
    press ({ 60, 64 });
    release ({ 60, 64 });
    EXPECT_EQ (play (3), "60 64 60");
    run (100);
    arp.setSustain (false);
    EXPECT_EQ (sounding.size(), 1u) << "the last note has its full length";
    EXPECT_EQ (play (3), "");
    EXPECT_TRUE (sounding.empty());

    press ({ 60, 64 });
    setFreeze (true);
    release ({ 60 });
    press ({ 62, 65 });
    // The frozen chord 60 64 moves with the latest key still down: 65 lifts it by 5 and, once that
    // is released, 62 by 2. When 62 goes, too, the chord stays where it is.
    EXPECT_EQ (play (2), "65 69");
    release ({ 65 });
    EXPECT_EQ (play (2), "62 66");
    release ({ 62 });
    EXPECT_EQ (play (2), "62 66");
    setFreeze (false);
    EXPECT_EQ (play (2), "64 64");
    release ({ 64 });
    EXPECT_TRUE (sounding.empty());

    // The chord may come after the switch, and later keys transpose it.
    setFreeze (true);
    press ({ 60 });
    run (100);
    press ({ 64 });
    run (sixteenth - 100);
    EXPECT_EQ (play (3), "64 60 64");
    release ({ 60, 64 });
    press ({ 62 });
    EXPECT_EQ (play (2), "62 66");
    // This drops the frozen chord along with the keys, so 67 starts a new one instead of
    // transposing the old.
    arp.releaseKeys (-1);
    press ({ 67 });
    EXPECT_EQ (play (2), "67 67") << "a new chord sounds as it is played";
    setFreeze (false);
}

TEST_F (ArpeggiatorTest, LeavesNoNoteBehind)
{
    settings.length = 4.0;
    settings.isLatched = true;

    const struct
    {
        const char* what;
        std::function<void()> end;
        bool endsAtOnce;
    } cases[] {
        { "switched off", [this] { settings.isActive = false; apply(); }, true },
        { "stopped", [this] { arp.stop(); }, true },
        { "all notes off", [this] { arp.releaseKeys (-1); }, false },
        { "latch off", [this] { settings.isLatched = false; apply(); }, false },
    };

    for (const auto& c : cases)
    {
        settings.isActive = settings.isLatched = true;
        apply();
        press ({ 60, 64, 67 });
        release ({ 60 });
        // Steps at 0, 6000, 12000 and 18000 have started 60, 64, 67 and 60 again. A length of 4
        // lets each last 24000 samples unless it is started again, so three notes sound.
        run (20000);
        EXPECT_EQ (sounding.size(), 3u);
        c.end();
        EXPECT_EQ (sounding.empty(), c.endsAtOnce) << c.what;

        // Called directly, as release expects the answer true, which need not come once the
        // arpeggiator has let go of the keys.
        arp.noteOff (64);
        arp.noteOff (67);
        log.clear();
        run (50000);
        EXPECT_TRUE (sounding.empty()) << c.what;
        EXPECT_TRUE (startTimes().empty()) << c.what;
    }

    settings.isActive = false;
    apply();
    EXPECT_FALSE (arp.noteOn (0, 60, 0.0f, 100));
    settings.isActive = true;
    apply();
    EXPECT_FALSE (arp.noteOff (60)) << "somebody else plays this key";
}

TEST_F (ArpeggiatorTest, LetsKeysJoinTheFirstChordOnly)
{
    settings.direction = Direction::chord;
    settings.length = 0.5;
    apply();
    press ({ 60 });
    run (500);
    press ({ 64 });
    run (500);
    EXPECT_EQ (startTimes(), (std::vector<int> { 0, 500 }));
    run (2000);
    EXPECT_EQ (sounding.size(), 2u);
    run (1);
    EXPECT_TRUE (sounding.empty()) << "both end together";
    run (2999);
    EXPECT_EQ (play (1), "60+64");
    run (500);
    // The third chord is already sounding, so 67 waits for the fourth.
    press ({ 67 });
    run (sixteenth - 500);
    EXPECT_EQ (play (1), "60+64+67");
}

TEST_F (ArpeggiatorTest, FitsNotesIntoTheirRange)
{
    // Folding by octaves takes 70 to 58, and folding by the 12 notes of the range takes 40 to 52.
    // A range whose highest note lies below its lowest leaves 62 alone. An octave above 118 would
    // be 130, beyond MIDI's 127, so 118 is played again.
    const struct
    {
        Range range;
        int lowest, highest, key, octaveRange;
        std::string expected;
    } cases[] {
        { Range::fix, 48, 59, 70, 0, "48" },
        { Range::clip, 48, 59, 40, 0, "48" },
        { Range::clip, 48, 59, 70, 0, "59" },
        { Range::foldOctave, 48, 59, 70, 0, "58" },
        { Range::foldRange, 48, 59, 62, 0, "50" },
        { Range::foldRange, 48, 59, 40, 0, "52" },
        { Range::foldRange, 60, 59, 62, 0, "62" },
        { Range::off, 0, 0, 118, 1, "118 118" },
    };

    for (const auto& c : cases)
    {
        settings.noteRange = c.range;
        settings.lowestNote = c.lowest;
        settings.highestNote = c.highest;
        settings.octaveRange = c.octaveRange;
        apply();
        press ({ c.key });
        EXPECT_EQ (play (1 + c.octaveRange), c.expected) << (int) c.range << " " << c.key;
        release ({ c.key });
    }
}

TEST_F (ArpeggiatorTest, PlaysPatternsAndChangesThemOnTheWay)
{
    using Kind = ArpPattern::Step::Kind;
    // Positions count in quarter notes of 24000 samples, so 0.5 starts at 12000. The single steps
    // take the keys in turn, 60 + 0 and 62 + 7 = 69, and the chord lifts both by 12.
    const ArpPattern melody { { { Kind::normal, 0.5, 0.25, 0, 100 }, { Kind::normal, 1.0, 0.25, 7, 0 }, { Kind::chord, 1.5, 0.25, 12, -100 } }, 2.0 };
    const ArpPattern pair { { { Kind::normal, 0.0, 0.25, -12, 0 }, { Kind::normal, 0.25, 0.25, -24, 0 } }, 1.0 };
    const ArpPattern chord { { { Kind::normal, 0.0, 0.25, 0, 0 }, { Kind::normal, 0.0, 0.25, 4, 0 }, { Kind::normal, 0.0, 0.25, 7, 0 } }, 1.0 };

    arp.setPattern (melody);
    press ({ 60, 62 });
    EXPECT_EQ (play (16), "60 69 72+74 60 69 72+74");
    EXPECT_EQ (startTimes(), (std::vector<int> { 12000, 24000, 36000, 36000, 60000, 72000, 84000, 84000 }));
    // 100 + 100 is held at 127 and 100 - 100 at 1.
    EXPECT_EQ (log[0].velocity, 127);
    EXPECT_EQ (log[4].velocity, 1);

    // The third step is due, which the next pattern doesn't have.
    play (5);
    arp.setPattern (pair);
    EXPECT_EQ (play (5), "48 38");

    // A cut through a chord must leave time between its rounds.
    settings.numSteps = 2;
    apply();
    release ({ 62 });
    arp.setPattern (chord);
    play (4);
    // Two of the three steps at position 0 are left. Eight sixteenths are two quarter notes and
    // give two rounds, so a round keeps its length of 1.
    EXPECT_EQ (play (8), "60+64 60+64");
}

TEST_F (ArpeggiatorTest, GetsOnInTimeAndEndsWhateverIsChangedOnTheWay)
{
    // The default seed gives the same course each time, so a failing session can be repeated.
    std::mt19937 random;
    const auto dice = [&random] (int number) { return (int) (random() % (unsigned) number); };
    // The changes below pick one of 16 steps, so the default pattern must have at least that many.
    ArpPattern pattern = ArpPattern::makeDefault();

    const std::vector<std::function<void()>> changes {
        [&] { arp.noteOn (0, 30 + dice (30), 0.0f, 100); },
        [&] { arp.noteOn (1, 30 + dice (30), 0.0f, 100); },
        [&] { for (int key = 30; key < 60; key += 1 + dice (3)) arp.noteOff (key); },
        [&] { settings.direction = (Direction) dice (8); },
        [&] { settings.octaveRange = dice (4); settings.maxNotes = dice (17); },
        [&] { settings.randomPosition = settings.randomLength = 0.5 * dice (3); },
        [&] { settings.clock = 0.5 * (1 + dice (8)); },
        [&] { settings.numSteps = dice (17); },
        [&] { settings.isFrozen = dice (2) == 0; },
        [&] { settings.isLatched = dice (2) == 0; },
        [&] { settings.isActive = dice (4) > 0; },
        [&] { arp.setSustain (dice (2) == 0); },
        [&] { arp.setTempo (30.0 + dice (300)); },
        [&] { pattern.steps[(size_t) dice (16)].kind = (ArpPattern::Step::Kind) (1 + dice (3)); arp.setPattern (pattern); },
    };

    for (int session = 0; session < 500 && ! HasFailure(); ++session)
    {
        for (int i = 0; i < 100; ++i)
        {
            changes[(size_t) dice ((int) changes.size())]();
            apply();
            run (dice (9000));
        }

        for (int key = 0; key < 128; ++key)
            arp.noteOff (key);

        // Ends what could hold notes without a key. Tempo, clock, pattern and the other settings
        // carry over into the next session.
        settings.isFrozen = settings.isLatched = false;
        apply();
        arp.setSustain (false);
        // At the slowest, tempo 30 and clock 4, a step takes 2 seconds, so a minute leaves plenty
        // of time for the last notes to end.
        run (60 * 48000);
        EXPECT_TRUE (sounding.empty()) << session;
        log.clear();
    }
}
