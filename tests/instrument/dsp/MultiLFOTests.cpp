/*
 * Tests an oscillator with several stages by calling it once per control step and comparing the
 * output, or the calls between zero crossings, with values worked out from rate, tempo and song
 * position. Its phase runs from -1 to 1 over a cycle, and a start phase of 1 puts a note at the
 * beginning of one. A start phase of 0 lets the phase run free. Most cases prepare the ranges
 * first, then set a stage, and start a note last because that is when the phase is set. The synced
 * cases also keep a transport that the oscillator reads through a pointer while the test moves it
 * on.
 */
#include "instrument/dsp/MultiLFO.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

using namespace fennik;
using LFO = MultiLFO;

namespace
{

// A retrigger of 1 makes the note legato, which matters for a free phase.
void start (LFO& lfo, int retrigger = 0) { lfo.noteOn (0, 0, 36, retrigger, 0, 0.0f, 1.0f); }

/** Eight stages with the ranges that voices use, in steps of 16 samples. */
void prepare (LFO& lfo, float sampleRate = 48000.0f)
{
    // One call stands for 16 samples, so 48 kHz gives 3000 calls a second.
    lfo.prepare (16, sampleRate);
    lfo.setParameter (LFO::lowestRate, 0.002f);
    lfo.setParameter (LFO::highestRate, 500.0f);
    lfo.setParameter (LFO::timeScale, 10.0f);
    lfo.setParameter (LFO::stageCount, 8.0f);
    lfo.setParameter (LFO::highestStage, 7.0f);
}

/** Calls until the output rises through 0 for the last time, and how often it has. */
std::pair<int, int> countRises (LFO& lfo, int numCalls)
{
    float previous = lfo.processSample (0.0f);
    int numRises = 0, last = 0;

    for (int i = 1; i < numCalls; ++i)
    {
        const float now = lfo.processSample (0.0f);

        // An output that begins at exactly 0 is no rise, since the value before must be negative.
        // If there is none at all, both results are 0.
        if (previous < 0.0f && now >= 0.0f)
        {
            ++numRises;
            last = i;
        }

        previous = now;
    }

    return { last, numRises };
}

} // namespace

TEST (MultiLFO, DrawsItsShapes)
{
    const struct
    {
        LFO::Shape shape;
        float symmetry;
        // The sine has 0.75 after an eighth, not 0.707, because its half cycles are parabolas: 4x
        // (1 - x) is 0.75 at x = 0.25.
        std::vector<float> levels; ///< at the start of each eighth of a cycle
    } cases[] {
        { LFO::Shape::triangle, 0.5f, { 0.0f, 0.5f, 1.0f, 0.5f, 0.0f, -0.5f, -1.0f, -0.5f } },
        { LFO::Shape::triangle, 0.0f, { 1.0f, 0.75f, 0.5f, 0.25f, 0.0f, -0.25f, -0.5f, -0.75f } },
        { LFO::Shape::triangle, 1.0f, { 0.0f, 0.25f, 0.5f, 0.75f, -1.0f, -0.75f, -0.5f, -0.25f } },
        { LFO::Shape::sine, 0.5f, { 0.0f, 0.75f, 1.0f, 0.75f, 0.0f, -0.75f, -1.0f, -0.75f } },
        { LFO::Shape::pulse, 0.25f, { 1.0f, 1.0f, -1.0f, -1.0f, -1.0f, -1.0f, -1.0f, -1.0f } },
        { LFO::Shape::positivePulse, 0.5f, { 1.0f, 1.0f, 1.0f, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f } },
        { LFO::Shape::sawDown, 0.5f, { 1.0f, 0.75f, 0.5f, 0.25f, 0.0f, -0.25f, -0.5f, -0.75f } },
        { LFO::Shape::sawDown, 0.25f, { 1.0f, 0.5f, 0.0f, -0.5f, -1.0f, -1.0f, -1.0f, -1.0f } },
        { LFO::Shape::sawUp, 0.5f, { -1.0f, -0.75f, -0.5f, -0.25f, 0.0f, 0.25f, 0.5f, 0.75f } },
        { LFO::Shape::sawUp, 0.25f, { -1.0f, -1.0f, -1.0f, -1.0f, -1.0f, -0.5f, 0.0f, 0.5f } },
        { LFO::Shape::fourStepsUp, 0.5f, { -1.0f, -1.0f, -1 / 3.0f, -1 / 3.0f, 1 / 3.0f, 1 / 3.0f, 1.0f, 1.0f } },
        { LFO::Shape::fourStepsDown, 0.5f, { 1.0f, 1.0f, 1 / 3.0f, 1 / 3.0f, -1 / 3.0f, -1 / 3.0f, -1.0f, -1.0f } },
        { LFO::Shape::eightStepsUp, 0.5f, { -1.0f, -5 / 7.0f, -3 / 7.0f, -1 / 7.0f, 1 / 7.0f, 3 / 7.0f, 5 / 7.0f, 1.0f } },
        { LFO::Shape::eightStepsDown, 0.5f, { 1.0f, 5 / 7.0f, 3 / 7.0f, 1 / 7.0f, -1 / 7.0f, -3 / 7.0f, -5 / 7.0f, -1.0f } },
    };

    for (auto& c : cases)
    {
        // Like a display: 800 columns are a cycle, and one call a column.
        LFO lfo;
        // With steps of one sample at a rate of 800, a cycle of 1 Hz takes 800 calls.
        lfo.prepare (1, 800.0f);
        lfo.setParameter (LFO::indexOf (0, LFO::shape), (float) c.shape);
        lfo.setParameter (LFO::indexOf (0, LFO::rateHz), 1.0f);
        lfo.setParameter (LFO::indexOf (0, LFO::startPhase), 1.0f);
        lfo.setParameter (LFO::indexOf (0, LFO::symmetry), c.symmetry);
        start (lfo);
        EXPECT_EQ (lfo.getParameter (LFO::phase), -1.0f);

        for (int column = 0; column < 800; ++column)
        {
            const float level = lfo.processSample (0.0f);
            EXPECT_LE (std::abs (level), 1.0f);

            // Steps change where an eighth begins, give or take a column.
            if (column % 100 == 2)
            {
                EXPECT_NEAR (level, c.levels[(size_t) column / 100], 0.035f) << (int) c.shape << ' ' << c.symmetry << ", column " << column;
            }
        }
    }
}

TEST (MultiLFO, KeepsItsRateAtAnySampleRate)
{
    for (float sampleRate : { 44100.0f, 192000.0f })
        for (float rate : { 0.02f, 1.0f, 100.0f })
        {
            LFO lfo;
            prepare (lfo, sampleRate);
            lfo.setParameter (LFO::indexOf (0, LFO::startPhase), 0.75f);
            // Goes through the normalised rate and back, so this also checks that the two
            // conversions agree over the range.
            lfo.setParameter (LFO::indexOf (0, LFO::rateNormalised), lfo.convertTo0to1 (LFO::indexOf (0, LFO::rateNormalised), rate));
            start (lfo);

            // A triangle that starts at its lowest, a quarter before it rises through 0
            const float callsPerCycle = sampleRate / 16.0f / rate;
            const auto [last, numRises] = countRises (lfo, (int) (20.0f * callsPerCycle));
            EXPECT_EQ (numRises, 20);
            // The first rise comes after a quarter of a cycle and the twentieth after 19.25. At
            // 44.1 kHz and 1 Hz a cycle is 2756.25 calls, which puts the last at about 53058. The
            // share of 1e-5 allows for rounding that builds up over long runs.
            EXPECT_NEAR ((float) last, 19.25f * callsPerCycle, 2.0f + 1e-5f * (float) last) << sampleRate << ' ' << rate;
        }
}

TEST (MultiLFO, FollowsTheTempoAndTheSong)
{
    EngineTimeInfo transport;
    transport.tempo = 90.0;
    transport.flags = EngineTimeInfo::playing;

    const auto makeSynced = [&] (LFO& lfo, LFO::Shape shape)
    {
        prepare (lfo);
        lfo.setTransportSource (&transport);
        lfo.setParameter (LFO::tempoSync, 1.0f);
        // 24 clocks are a quarter note.
        lfo.setParameter (LFO::indexOf (0, LFO::clockLength), 24.0f);
        lfo.setParameter (LFO::indexOf (0, LFO::startPhase), 1.0f);
        lfo.setParameter (LFO::indexOf (0, LFO::shape), (float) shape);
        start (lfo);
    };

    // A quarter note lasts 2/3 s, or 2000 calls.
    LFO free;
    makeSynced (free, LFO::Shape::triangle);
    // A cycle starts at 0, so the first rise comes at its end. The tenth is due at call 20000, and
    // 100 more calls make sure that it is seen.
    EXPECT_NEAR (countRises (free, 20100).first, 20000, 3);

    // In blocks of 480 samples, the song goes on for ten cycles and jumps back by a half.
    LFO locked;
    transport.ppqPosition = 0.25;
    makeSynced (locked, LFO::Shape::sawUp);
    locked.setParameter (LFO::songLock, 1.0f);

    for (int block = 0; block < 700; ++block)
    {
        if (block == 650)
            transport.ppqPosition -= 0.5;

        // The upward saw should be twice the position within the quarter note, minus 1. The
        // remainder by 2 makes values on both sides of its jump count as close. One call moves the
        // saw by 2 / 2000 = 0.001, so the tolerance is one and a half calls.
        EXPECT_NEAR (std::remainder (locked.processSample (0.0f) - 2.0 * transport.ppqPosition + 1.0, 2.0), 0.0, 0.0015) << block;

        // The other 29 calls of the block run without a new position, so the oscillator has to
        // advance by itself until the next one.
        for (int i = 1; i < 30; ++i)
            locked.processSample (0.0f);

        // 480 samples are 10 ms, or 0.015 quarter notes. 700 blocks make 10.5 cycles, less the
        // jump back.
        transport.ppqPosition += 0.01 * 90.0 / 60.0;
    }
}

// However the blocks lie to the steps, a cycle brings one new value.
TEST (MultiLFO, DrawsOneRandomValueInACycleOfTheSong)
{
    EngineTimeInfo transport;
    transport.flags = EngineTimeInfo::playing;
    LFO lfo;
    prepare (lfo);
    lfo.setTransportSource (&transport);
    lfo.setParameter (LFO::tempoSync, 1.0f);
    lfo.setParameter (LFO::songLock, 1.0f);
    // 6 clocks are a quarter of a quarter note. The song moves by two quarter notes a second, so a
    // cycle takes 6000 samples.
    lfo.setParameter (LFO::indexOf (0, LFO::clockLength), 6.0f);
    lfo.setParameter (LFO::indexOf (0, LFO::startPhase), 1.0f);
    lfo.setParameter (LFO::indexOf (0, LFO::shape), (float) LFO::Shape::sampleAndHold);
    start (lfo);

    constexpr int blockSize = 250; // of which 24 make a cycle
    std::set<float> values;
    int numSamples = 0;

    for (int block = 0; block < 24 * 100; ++block)
    {
        transport.ppqPosition = block * blockSize * 2.0 / 48000.0;

        // The count carries over from block to block. 250 is not a multiple of 16, so a block gets
        // 15 or 16 calls and the steps drift against its borders. A value drawn twice near the end
        // of a cycle, by the phase and by the song, would make the set too large.
        for (; numSamples < (block + 1) * blockSize; numSamples += 16)
            values.insert (lfo.processSample (0.0f));
    }

    EXPECT_NEAR ((double) values.size(), 100.0, 1.0);
}

TEST (MultiLFO, WaitsAndFades)
{
    LFO lfo;
    prepare (lfo, 44100.0f);
    lfo.setParameter (LFO::indexOf (0, LFO::shape), (float) LFO::Shape::positivePulse);
    lfo.setParameter (LFO::indexOf (0, LFO::startPhase), 1.0f);
    // A positive pulse that is up for the whole cycle is a constant 1, so the output shows the
    // delay and the fade alone.
    lfo.setParameter (LFO::indexOf (0, LFO::symmetry), 1.0f);
    const auto skip = [&] (int numCalls)
    {
        float last = -1.0f;

        while (--numCalls >= 0)
            last = lfo.processSample (0.0f);

        return last;
    };

    // The delay is 10 s times 0.5 to the fourth power, 0.625 s. At 2756.25 calls a second that is
    // 1722.66 calls, so 1722 are silent and the next is heard.
    lfo.setParameterFrom0to1 (LFO::delay, 0.5f);
    start (lfo);
    EXPECT_EQ (skip (1722), 0.0f);
    EXPECT_EQ (skip (1), 1.0f);

    lfo.setParameter (LFO::delay, 0.0f);
    lfo.setParameter (LFO::fade, 1.0f);
    start (lfo);
    // A fade of 1 lasts the whole 10 s or 27562.5 calls, and 13782 is the middle. The next 14000
    // go past its end.
    EXPECT_NEAR (skip (13782), 0.5f, 1e-3f);
    EXPECT_EQ (skip (14000), 1.0f);

    lfo.setParameter (LFO::fade, -1.0f);
    lfo.setParameterFrom0to1 (LFO::delay, 0.5f);
    start (lfo);
    EXPECT_EQ (skip (1723), 1.0f) << "it is heard until the fade begins";
    // A fade of -1 goes the other way and drops from 1 to 0 in a single call.
    EXPECT_EQ (skip (1), 0.0f);
}

TEST (MultiLFO, SelectsItsStages)
{
    LFO lfo;
    prepare (lfo);

    for (size_t stage = 0; stage < 3; ++stage)
    {
        lfo.setParameter (LFO::indexOf (stage, LFO::startPhase), stage == 2 ? 0.0f : stage == 1 ? 0.5f : 0.25f);
        // A rate of 0 holds the phase still, so a change of the output comes from selecting a
        // stage.
        lfo.setParameter (LFO::indexOf (stage, LFO::rateHz), 0.0f);
        lfo.setParameter (LFO::indexOf (stage, LFO::depth), 1.0f - 0.25f * (float) stage);
    }

    start (lfo);
    EXPECT_EQ (lfo.processSample (0.0f), 1.0f);

    lfo.setParameter (LFO::selectedStage, 1.0f);
    // The phase was -0.5, the peak of the triangle, and moves by the difference of the start
    // phases, 0.5 - 0.25, to -0.25. The triangle has 0.5 there, and the depth of 0.75 makes it
    // 0.375.
    EXPECT_EQ (lfo.processSample (0.0f), 0.375f) << "the phase moves with the start phases";

    lfo.setParameter (LFO::selectedStage, 2.0f);
    // Stage 2 has a start phase of 0, so the phase stays at -0.25 and its depth of 0.5 gives 0.25.
    EXPECT_EQ (lfo.processSample (0.0f), 0.25f) << "a free stage takes it as it is";

    lfo.setParameter (LFO::selectedStage, 8.0f);
    lfo.setParameter (LFO::indexOf (8, LFO::depth), 0.1f);
    EXPECT_EQ (lfo.processSample (0.0f), 0.25f) << "there is no such stage";

    // A free phase runs on in a legato note, and is anywhere in others.
    start (lfo, 1);
    EXPECT_EQ (lfo.getParameter (LFO::phase), -0.25f);
    start (lfo);
    EXPECT_NE (lfo.getParameter (LFO::phase), -0.25f);

    lfo.setParameter (LFO::selectedStage, 1.0f);
    start (lfo);
    // The start phase of 0.5 is the middle of the cycle, where the triangle crosses 0. The free
    // phase from before no longer matters.
    EXPECT_EQ (lfo.processSample (0.0f), 0.0f) << "a note begins in the stage that is selected by then";
}
