/*
 * Drives a macro sequencer block by block, as a hand or a host would, and checks which value a
 * macro has at a given beat. start() builds a new sequencer, play() moves its clock on, lets a
 * callback move macros and collects what the sequencer gives back, and record() wraps such a run
 * in a gesture. at() then jumps to a beat and reads the first macro. The clock and the collected
 * values outlive a call of start(), and updateLanes() is called from play() alone.
 */
#include "instrument/engine/MacroSequencer.h"
#include "instrument/model/ParameterIndices.h"

#include <gtest/gtest.h>

#include <functional>
#include <optional>
#include <tuple>

using namespace fennik;

namespace
{

constexpr int blockSize = 480; // a fiftieth of a beat

class MacroSequencerTest : public testing::Test
{
protected:
    void start (double length, bool isLooping = true, const AutomationLanes& lanes = {})
    {
        sequencer.emplace (lanes);
        sequencer->moveOn (time);
        sequencer->restoreLength (length);
        sequencer->setLooping (isLooping);
        sequencer->setPlaying (true);
        // A beat is 24000 samples, the number that play() counts with too.
        sequencer->setTempo (1.0 / 24000.0);
        sequencer->goTo (0.0);
    }

    /** Plays for so many beats. What the user does is told by the beats since then. */
    void play (double beats, const std::function<void (double)>& act = {})
    {
        // Rounds to whole blocks: play (0.1) is 5 of them, and the 0.02 in at() is one.
        for (int i = 0; i < (int) std::lround (beats * 24000.0 / blockSize); ++i)
        {
            sequencer->moveOn (time);

            if (act)
                act (i * blockSize / 24000.0);

            // A macro that the sequencer leaves alone keeps its last value here.
            for (const auto& [macro, value] : sequencer->play())
                values[macro] = value;

            time += blockSize;

            // Runs in the first block of a call and in every fifth after it, so even a single
            // block updates the lanes once.
            if (i % 5 == 0)
                sequencer->updateLanes();
        }
    }

    void move (std::size_t macro, float value)
    {
        values[macro] = value;
        sequencer->macroMoved (macro, value);
    }

    /** Holds a macro at a value, or moves it. */
    void record (double beats, const std::function<float (double)>& getValue, std::size_t macro = 0)
    {
        sequencer->setRecording (true);
        sequencer->beginGesture (macro);
        play (beats, [&] (double beat) { move (macro, getValue (beat)); });
        sequencer->endGesture (macro);
        // Five more blocks with the gesture over but recording still on, so updateLanes() runs
        // once more before recording ends.
        play (0.1);
        sequencer->setRecording (false);
    }

    /** The first macro at a beat of the sequence. */
    float at (double beat)
    {
        sequencer->goTo (beat);
        // If the sequencer gives nothing for the macro, the value from before comes back.
        play (0.02);
        return values[0];
    }

    std::optional<MacroSequencer> sequencer;
    std::array<float, 2> values {};
    // In samples. It isn't set back between sequencers, so the clock never runs backwards.
    std::int64_t time = 1000000;
};

const auto ramp = [] (double beat) { return (float) (0.25 * beat); };
const auto fixed = [] (float value) { return [value] (double) { return value; }; };

} // namespace

TEST_F (MacroSequencerTest, RepeatsAMovementInTempo)
{
    start (4.0);
    record (3.0, ramp);

    for (const double beat : { 0.0, 0.5, 1.25, 2.9 })
        EXPECT_NEAR (at (beat), ramp (beat), 0.02) << beat;

    sequencer->goTo (0.0);
    sequencer->setTempo (2.0 / 24000.0);
    play (0.5 + 4.0); // twice as many, and so round and round
    // 4.5 beats at the old tempo are 9 at the new one: two rounds of 4 and one beat, where the
    // ramp is at 0.25.
    EXPECT_NEAR (values[0], 0.25, 0.02);

    // A project keeps it.
    start (4.0, true, AutomationLanes (sequencer->getLanes().toString()));
    EXPECT_NEAR (at (2.0), 0.5, 0.02);
}

/** What a hand does in the first rounds, and where the macro is from then on: nobody has moved it in between. */
TEST_F (MacroSequencerTest, RestsBetweenItsMovements)
{
    using Points = std::vector<std::pair<double, float>>;
    Points rampFrom1To2;

    // A point every 0.02 beats, thus one for each block, from 0.1 at beat 1 to 0.7 at beat 2.
    for (int i = 0; i <= 50; ++i)
        rampFrom1To2.push_back ({ 1.0 + 0.02 * i, 0.1f + 0.012f * (float) i });

    const struct
    {
        const char* what;
        // Moves count on from the start of recording, so 5.0 is beat 1 of the second round. The
        // expected beats are those of the sequence.
        Points moves, expected;
    } cases[] {
        { "a click", { { 2.0, 0.8f } }, { { 0.0, 0.1f }, { 1.95, 0.1f }, { 2.02, 0.8f }, { 3.95, 0.8f } } },
        { "three in a round", { { 1.0, 0.3f }, { 2.0, 0.8f }, { 3.0, 0.5f } },
          { { 0.95, 0.1f }, { 1.02, 0.3f }, { 1.95, 0.3f }, { 2.02, 0.8f }, { 2.95, 0.8f }, { 3.95, 0.5f } } },
        { "in two rounds", { { 3.0, 0.8f }, { 5.0, 0.3f } }, { { 0.95, 0.1f }, { 1.02, 0.3f }, { 2.95, 0.3f }, { 3.02, 0.8f }, { 3.95, 0.8f } } },
        { "the first moment", { { 0.0, 0.8f } }, { { 0.0, 0.8f }, { 2.0, 0.8f }, { 3.95, 0.8f } } },
        { "the last moment", { { 3.98, 0.8f } }, { { 0.0, 0.1f }, { 2.0, 0.1f }, { 3.9, 0.1f }, { 3.94, 0.8f } } },
        { "a movement again, and a click before it", { { 2.0, 0.8f }, { 2.1, 0.78f }, { 6.0, 0.5f }, { 6.1, 0.48f }, { 9.0, 0.3f } },
          { { 0.95, 0.1f }, { 1.1, 0.3f }, { 1.95, 0.3f }, { 2.02, 0.5f } } },
        { "held up to the end", { { 3.5, 0.8f }, { 4.02, 0.1f } }, { { 0.0, 0.1f }, { 3.45, 0.1f }, { 3.52, 0.8f }, { 3.9, 0.8f } } },
        { "a movement", rampFrom1To2, { { 0.0, 0.1f }, { 0.95, 0.1f }, { 1.5, 0.4f }, { 2.1, 0.7f }, { 3.95, 0.7f } } },
    };

    for (auto& c : cases)
    {
        start (4.0);
        move (0, 0.1f);
        sequencer->setRecording (true);
        auto next = c.moves.begin();
        auto isHeld = false;

        play (12.0, [&] (double beat)
        {
            // At most one move per block. The margin keeps a move from slipping into the next
            // block when the beat comes out a trifle too low.
            if (next == c.moves.end() || beat < next->first - 0.001)
                return;

            if (! isHeld)
                sequencer->beginGesture (0);

            move (0, next->second);
            // The gesture goes on if the next move follows within 0.6 beats: from 2.0 to 2.1 it is
            // held, from 3.0 to 5.0 it ends and a new one begins. From 3.5 to 4.02 it is held
            // across the end of the loop.
            isHeld = ++next != c.moves.end() && next->first < beat + 0.6;

            if (! isHeld)
                sequencer->endGesture (0);
        });
        sequencer->setRecording (false);
        play (0.1);

        for (auto [beat, value] : c.expected)
            EXPECT_NEAR (at (beat), value, 0.04f) << c.what << ", beat " << beat;
    }
}

TEST_F (MacroSequencerTest, RecordsAtTheStartOfARoundWhatAHostMovesThere)
{
    // Hundreds of blocks later, the sum of their lengths isn't exactly that of the round.
    for (const double length : { 4.0, 6.0, 7.0 })
    {
        start (length);
        move (0, 0.1f);
        sequencer->setRecording (true);
        play (length);
        // play() counts its beats from 0 again, so the move falls into the first block of the
        // second round. It comes without a gesture.
        play (1.5, [&] (double beat)
        {
            if (beat == 0.0)
                move (0, 0.8f);
        });
        sequencer->setRecording (false);
        play (0.1);
        EXPECT_NEAR (at (2.0), 0.8f, 0.01f) << length << " beats";
    }
}

TEST_F (MacroSequencerTest, OverdubsAcrossTheEndOfTheLoop)
{
    start (4.0);
    record (3.9, fixed (0.2f));
    // One beat from here covers 3.5 to 4 and then 0 to 0.5, so 3.3 keeps the older 0.2.
    sequencer->goTo (3.5);
    record (1.0, fixed (0.9f));

    const std::pair<double, float> expected[] { { 0.0, 0.9f }, { 0.4, 0.9f }, { 3.3, 0.2f }, { 3.6, 0.9f }, { 3.95, 0.9f } };
    for (auto [beat, value] : expected)
        EXPECT_NEAR (at (beat), value, 0.01f) << beat;

    // Where he only holds it, it rests, however long that takes.
    record (9.0, fixed (0.5f));
    for (const double beat : { 0.0, 1.1, 2.2, 3.3 })
        EXPECT_NEAR (at (beat), 0.5f, 0.01f) << beat;
}

TEST_F (MacroSequencerTest, LeavesOutWhatTheSongJumpsOver)
{
    start (8.0);
    record (7.9, fixed (0.2f));
    sequencer->goTo (6.0);

    sequencer->setRecording (true);
    sequencer->beginGesture (0);
    play (1.0, [this] (double) { move (0, 0.9f); });
    // The gesture stays open during the jump. Beats 0.5 and 5.5 lie outside both stretches and
    // have to keep 0.2.
    sequencer->goTo (1.0);
    play (1.0, [this] (double) { move (0, 0.7f); });
    sequencer->endGesture (0);
    play (0.1);

    const std::pair<double, float> expected[] { { 0.5, 0.2f }, { 1.5, 0.7f }, { 5.5, 0.2f }, { 6.5, 0.9f } };
    for (auto [beat, value] : expected)
        EXPECT_NEAR (at (beat), value, 0.01f) << beat;
}

TEST_F (MacroSequencerTest, TakesItsLengthFromATakeWithoutALoop)
{
    start (4.0, false);
    sequencer->goTo (3.7);
    record (2.3, ramp);
    EXPECT_NEAR (sequencer->getLength(), 2.3, 0.03);
    // The take starts at beat 0 of the sequence, though the song stood at 3.7 when it began.
    EXPECT_NEAR (at (2.0), 0.5, 0.02);

    // at() stopped near 2.02, so one more beat passes the end at 2.3. After that nothing may
    // overwrite the 0.1.
    play (1.0);
    move (0, 0.1f);
    play (2.0);
    EXPECT_EQ (values[0], 0.1f) << "it plays once";

    record (0.4, ramp);
    // A take of 0.4 beats gets a length of 1.0 without being stretched to it: beat 0.3 still has
    // 0.25 * 0.3 = 0.075.
    EXPECT_EQ (sequencer->getLength(), 1.0);
    EXPECT_NEAR (at (0.3), 0.075, 0.02);
}

TEST_F (MacroSequencerTest, StretchesWhatWasRecordedToANewLength)
{
    start (2.3);
    record (2.0, ramp);
    sequencer->changeLength (2.3);
    EXPECT_NEAR (at (1.0), 0.25, 0.02) << "nothing has changed";

    sequencer->changeLength (5.4);
    play (0.2);
    EXPECT_EQ (sequencer->getLength(), 5.0);
    // The asked 5.4 became 5 beats, so what was at beat 1 of 2.3 is now at about 2.17.
    EXPECT_NEAR (at (1.0 * 5.0 / 2.3), 0.25, 0.02);

    sequencer->setRecording (true);
    sequencer->changeLength (3.0);
    EXPECT_EQ (sequencer->getLength(), 5.0);
}

TEST_F (MacroSequencerTest, StillRestsWhenItWasStretched)
{
    start (1.0);
    move (0, 0.1f);
    sequencer->goTo (0.5);
    record (0.1, fixed (0.8f));

    // Stretched 32 times, the click from beat 0.5 comes at 16. The one recorded at 4 then lasts
    // until 16, and before it the 0.1 remains.
    sequencer->changeLength (32.0);
    sequencer->goTo (4.0);
    record (0.1, fixed (0.5f));

    const std::pair<double, float> expected[] { { 3.0, 0.1f }, { 5.0, 0.5f }, { 15.0, 0.5f }, { 17.0, 0.8f } };
    for (auto [beat, value] : expected)
        EXPECT_NEAR (at (beat), value, 0.01f) << beat;

    // What was held is no rest, neither in a loop that became short nor where the last point lies behind the end.
    for (auto [length, newLength, endOfHold] : { std::tuple { 8.0, 1.0, 7.9375 }, { 2.3, 2.3, 2.3125 } })
    {
        AutomationLanes lanes;
        // Two equal points are a held value, not a rest. 7.9375 of 8 beats shrinks to 0.992 of 1,
        // and 2.3125 lies behind 2.3. In both cases the 0.9 recorded near the start may not spread
        // over the hold.
        lanes.getLane (SoundParameter::macro (0)) = { { 0.0, 0.2f }, { endOfHold, 0.2f } };
        start (length, true, lanes);
        sequencer->changeLength (newLength);
        play (0.2);
        record (0.1, fixed (0.9f));
        EXPECT_NEAR (at (0.8 * newLength), 0.2f, 0.01f) << "from " << length << " to " << newLength;
    }
}

TEST_F (MacroSequencerTest, HearsControllersToo)
{
    start (4.0);
    sequencer->setRecording (true);
    play (2.2, [this] (double beat) { if (beat < 1.0) move (0, ramp (beat)); });
    EXPECT_NEAR (at (0.5), 0.125, 0.02);

    play (0.1, [this] (double) { move (1, 0.3f); });
    sequencer->setRecording (false);
    play (0.2);
    sequencer->clear();
    play (0.2);
    EXPECT_EQ (sequencer->getLanes().find (SoundParameter::macro (0)), nullptr);
    EXPECT_EQ (sequencer->getLanes().find (SoundParameter::macro (1)), nullptr);

    // Once cleared, a whole round must leave both macros where they are.
    const auto left = values;
    play (4.0);
    EXPECT_EQ (values, left);
}
