/*
 * Checks two envelope types against levels worked out by hand from stage times, curves and loops.
 * Each case builds an envelope from a list of stages, starts a note, pulls output from it and
 * often releases it or changes a parameter halfway. Envelope is mostly called once per step of 16
 * samples, which makes 3000 calls a second at 48 kHz, while SampleEnvelope is mostly rendered into
 * a buffer and looked at by sample index. Setup has an order: the number of stages and the final
 * stage go in before the stages' own values, and a note starts after that.
 */
#include "instrument/dsp/Envelope.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>

using namespace fennik;

namespace
{

// A stage leads from the level of the stage before it to its own level. It lasts the fourth power
// of rate times the time scale, so 1 takes all of it, 0.5 a sixteenth and 0 a single step. A slope
// of 0 is a straight line; in a falling stage a negative slope drops early and a positive one
// late.
struct Stage
{
    float rate, slope, level;
};

// The stage count is raised first because the final stage is limited to the last one that exists:
// with three default stages, a fourth or fifth could not become final. Stages after sustainStage
// form the release.
template <class Type>
std::unique_ptr<Type> make (std::vector<Stage> stages, float sustainStage, float seconds = 1.0f, float sampleRate = 48000.0f)
{
    auto envelope = std::make_unique<Type>();
    envelope->prepare (16, sampleRate);
    envelope->setParameter (Envelope::stageCount, 32.0f);
    envelope->setParameter (Envelope::timeScale, seconds);
    envelope->setParameter (Envelope::sustainStage, sustainStage);
    envelope->setParameter (Envelope::finalStage, (float) stages.size() - 1.0f);

    for (size_t i = 0; i < stages.size(); ++i)
    {
        envelope->setParameter (Envelope::indexOf (i, Envelope::rate), stages[i].rate);
        envelope->setParameter (Envelope::indexOf (i, Envelope::slope), stages[i].slope);
        envelope->setParameter (Envelope::indexOf (i, Envelope::level), stages[i].level);
    }

    return envelope;
}

void start (AudioObject& envelope) { envelope.noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f); }
void stop (AudioObject& envelope) { envelope.noteOff (0, 0, 60, -1, 0.5f); }

/** Runs in steps of 16 samples. */
std::vector<float> run (SampleEnvelope& envelope, size_t numSamples)
{
    std::vector<float> out (numSamples);

    // The last step is cut short if numSamples is not a multiple of 16, so nothing is written past
    // the end of the buffer.
    for (size_t i = 0; i < numSamples; i += 16)
        envelope.processChannel (nullptr, &out[i], std::min ((size_t) 16, numSamples - i));

    return out;
}

// 0.5 to the power of 0.25 is 0.8409, and its fourth power is 0.5 again.
const float half = std::pow (0.5f, 0.25f); ///< the rate of half the time scale

} // namespace

// An attack of half a second, a decay of a second to 0.5 and a release of half a second
TEST (Envelope, KeepsItsTimesAndCurvesAtAnyRate)
{
    for (float sampleRate : { 44100.0f, 192000.0f })
        for (float seconds : { 0.01f, 1.0f, 60.0f })
        {
            auto envelope = make<SampleEnvelope> ({ { half, 0.0f, 1.0f }, { 1.0f, -0.7f, 0.5f }, { half, 0.7f, 0.0f } }, 1.0f, seconds, sampleRate);
            start (*envelope);
            // Attack and decay end after 1.5 times the time scale, so 1.6 reaches into the
            // sustain.
            const auto held = run (*envelope, (size_t) (1.6f * seconds * sampleRate));
            stop (*envelope);
            const auto released = run (*envelope, (size_t) (0.6f * seconds * sampleRate));
            const auto at = [&] (const std::vector<float>& samples, float time) { return samples[(size_t) (time * seconds * sampleRate)]; };

            // Two samples of timing error, as a share of the time scale, plus some rounding. The
            // checks allow four times that because a curve may move by more than its share of the
            // time.
            const float tolerance = 2.0f / (seconds * sampleRate) + 1e-4f;
            EXPECT_NEAR (at (held, 0.25f), 0.5f, 4.0f * tolerance);
            EXPECT_NEAR (at (held, 0.499f), 0.998f, 4.0f * tolerance);
            // This is the middle of the decay. A straight line would be at 0.75, but the slope of
            // -0.7 has covered most of the way by then.
            EXPECT_NEAR (at (held, 1.0f), 0.5409f, 4.0f * tolerance) << sampleRate << ' ' << seconds;
            EXPECT_GT (at (held, 1.49f), 0.5f);
            EXPECT_EQ (at (held, 1.51f), 0.5f);

            // The release joins a curve from 1, which passes 0.5 after 0.8583 of its length.
            const float length = 0.5f * (1.0f - 0.8583f);
            // From 0.5 the release has 0.1417 of its half second left, or 0.0709 of the time
            // scale. It must still sound 2% before that and be exactly 0 2% after it.
            EXPECT_GT (at (released, 0.98f * length), 0.0f) << sampleRate << ' ' << seconds;
            EXPECT_EQ (at (released, 1.02f * length), 0.0f) << sampleRate << ' ' << seconds;
        }
}

TEST (Envelope, AdvancesOnceInAStepOf16)
{
    // Linear, in 10, 20 and 10 steps
    auto envelope = make<Envelope> ({ { half, 0.0f, 1.0f }, { 1.0f, 0.0f, 0.5f }, { half, 0.0f, 0.0f } }, 1.0f, 19.99f / 3000.0f);
    start (*envelope);

    // Each expected level is the one after five more calls, so the list follows the envelope in
    // strides of five steps.
    const auto expectLevels = [&] (std::initializer_list<float> levels)
    {
        for (float level : levels)
        {
            float now = 0.0f;

            for (int i = 0; i < 5; ++i)
                now = envelope->processSample (0.0f);

            EXPECT_NEAR (now, level, 1e-3f);
        }
    };

    // The attack adds 0.1 a step and reaches 1 after ten. The decay then takes off 0.025 a step,
    // or 0.125 a stride, until it holds at 0.5.
    expectLevels ({ 0.5f, 1.0f, 0.875f, 0.75f, 0.625f, 0.5f, 0.5f, 0.5f });
    stop (*envelope);
    // A full release takes ten steps from 1, so from 0.5 five are left and the first stride
    // already ends at 0.
    expectLevels ({ 0.0f, 0.0f });

    // As a signal, with straight lines between the steps
    start (*envelope);
    float out[32];
    envelope->processChannel (nullptr, out, 32);
    // The first step climbs from 0 to 0.1 and sample 7 is the eighth of its 16, hence 0.05. Sample
    // 31 ends the second step at 0.2.
    EXPECT_NEAR (out[7], 0.05f, 1e-3f);
    EXPECT_NEAR (out[31], 0.2f, 1e-3f);
}

TEST (Envelope, LoopsWhileHeldAndInTheRelease)
{
    // All stages take a single step.
    const std::vector<Stage> stages { { 0.0f, 0.0f, 1.0f }, { 0.0f, 0.0f, 0.8f }, { 0.0f, 0.0f, 0.6f }, { 0.0f, 0.0f, 0.4f }, { 0.0f, 0.0f, 0.0f } };
    const auto play = [] (AudioObject& envelope, size_t numSteps)
    {
        std::vector<float> levels (numSteps);
        // Rounding to three decimals lets the levels be compared exactly with the literals below.
        std::generate (levels.begin(), levels.end(), [&] { return std::round (envelope.processSample (0.0f) * 1000.0f) / 1000.0f; });
        return levels;
    };

    auto envelope = make<Envelope> (stages, 2.0f);
    // The loop covers stages 1 and 2. Where stage 2 would end at 0.6, the envelope is back at the
    // 1.0 that precedes stage 1, so 0.6 does not appear in the output.
    envelope->setParameter (Envelope::sustainLoop, 1.0f);
    envelope->setParameter (Envelope::sustainLoopStart, 1.0f);
    envelope->setParameter (Envelope::releaseLoop, 1.0f);
    envelope->setParameter (Envelope::releaseLoopStart, 4.0f);
    start (*envelope);

    // Each time around, the loop begins with the level before its first stage.
    EXPECT_EQ (play (*envelope, 6), std::vector<float> ({ 1.0f, 0.8f, 1.0f, 0.8f, 1.0f, 0.8f }));
    stop (*envelope);
    // Stage 3 leads to 0.4 and stage 4 loops alone. Its end is replaced by the level before it,
    // which is 0.4 again, so the final 0 is not heard.
    EXPECT_EQ (play (*envelope, 4), std::vector<float> ({ 0.4f, 0.4f, 0.4f, 0.4f }));

    auto forSamples = make<SampleEnvelope> (stages, 2.0f);
    forSamples->setParameter (Envelope::releaseLoop, 1.0f);
    start (*forSamples);
    EXPECT_EQ (play (*forSamples, 4), std::vector<float> ({ 1.0f, 0.8f, 0.6f, 0.6f }));
    stop (*forSamples);
    // The release loop is switched on here as well, but a SampleEnvelope passes through its
    // release once and stays at 0.
    EXPECT_EQ (play (*forSamples, 4), std::vector<float> ({ 0.4f, 0.0f, 0.0f, 0.0f }));
}

// Held at 0.25, and a second from there to silence, again and again. Only the first time it joins a release from 1.
TEST (Envelope, LoopsFromTheFirstReleaseStageInItsOwnTime)
{
    auto envelope = make<Envelope> ({ { 0.0f, 0.0f, 1.0f }, { 0.0f, 0.0f, 0.25f }, { 1.0f, 0.0f, 0.0f } }, 1.0f);
    envelope->setParameter (Envelope::releaseLoop, 1.0f);
    start (*envelope);
    // Both stages before the release take one step each, so ten steps are enough to be holding at
    // 0.25.
    envelope->skip (10);
    stop (*envelope);

    int steps = 0;
    // The first pass has a quarter of its second left and ends at 0.25 s. Later passes fall from
    // 0.25 for a whole second: at 0.75 s one is halfway, at 0.125, and at 1.24 s it is almost
    // over. The next begins at 1.25 s, and the one after that at 2.25 s, so at 2.3 s it has lost a
    // twentieth.
    const std::pair<float, float> levels[] { { 0.125f, 0.125f }, { 0.75f, 0.125f }, { 1.24f, 0.0025f }, { 1.75f, 0.125f }, { 2.3f, 0.2375f } };

    for (auto [seconds, level] : levels)
    {
        for (; steps < (int) (seconds * 3000.0f); ++steps)
            envelope->processSample (0.0f);

        EXPECT_NEAR (envelope->getParameter (Envelope::output), level, 0.001f) << "after " << seconds << " s";
    }
}

TEST (Envelope, SkipsToWhereItWouldHaveRunTo)
{
    const std::vector<Stage> curves { { 0.3f, -0.5f, 1.0f }, { 0.5f, 0.0f, 0.3f }, { 0.4f, 0.7f, 0.8f }, { 0.2f, -0.7f, 0.0f } },
        slow { { 1.0f, 0.4f, 1.0f }, { 0.9f, 0.0f, 0.3f }, { 1.0f, -0.4f, 0.8f }, { 0.2f, 0.0f, 0.0f } };

    for (auto* stages : { &curves, &slow })
        for (float sampleRate : { 44100.0f, 48000.0f, 96000.0f })
            for (float isLooped : { 0.0f, 1.0f })
                for (int numSteps : { 0, 1, 500, 9000, 123456, 900000 })
                {
                    std::unique_ptr<Envelope> envelopes[2];

                    for (auto& envelope : envelopes)
                    {
                        envelope = make<Envelope> (*stages, 2.0f, 60.0f, sampleRate);
                        envelope->setParameter (Envelope::sustainLoop, isLooped);
                        start (*envelope);
                    }

                    for (int i = 0; i < numSteps; ++i)
                        envelopes[0]->processSample (0.0f);

                    envelopes[1]->skip ((std::size_t) numSteps);

                    for (auto parameter : { Envelope::activeStage, Envelope::output })
                        EXPECT_NEAR (envelopes[1]->getParameter (parameter), envelopes[0]->getParameter (parameter), 1e-4f)
                            << sampleRate << ' ' << isLooped << ' ' << numSteps;
                }

    // A loop of 40 steps, for as many rounds as nobody could wait for
    auto looped = make<Envelope> ({ { 0.0f, 0.0f, 1.0f }, { 1.0f, 0.0f, 0.5f }, { 1.0f, 0.0f, 1.0f }, { 0.0f, 0.0f, 0.0f } }, 2.0f, 19.99f / 3000.0f);
    looped->setParameter (Envelope::sustainLoop, 1.0f);
    start (*looped);
    // One step for the first stage, whole rounds that must cancel out, then ten steps down from 1.
    // The call below is the eleventh, and 1 - 11 * 0.025 is 0.725. Stepping through the rounds one
    // by one would never finish.
    looped->skip (1 + 40 * 1'000'000'000'000 + 10);
    EXPECT_NEAR (looped->processSample (0.0f), 0.725f, 0.001f);
}

TEST (Envelope, TakesItsTimeForAStageThatStaysAtItsLevel)
{
    auto envelope = make<SampleEnvelope> ({ { 0.0f, 0.0f, 0.5f }, { 1.0f, -0.7f, 0.5f }, { 1.0f, 0.0f, 1.0f }, { 0.0f, 0.0f, 0.0f } }, 2.0f, 0.1f);
    start (*envelope);
    const auto out = run (*envelope, 9600);
    // Stage 1 goes from 0.5 to 0.5 and still takes its 4800 samples. Were it passed over for
    // having nowhere to go, stage 2 would be nearly done here. Sample 7200 is the middle of stage
    // 2.
    EXPECT_NEAR (out[4700], 0.5f, 0.006f);
    EXPECT_NEAR (out[7200], 0.75f, 0.006f);
}

TEST (Envelope, DoesNotJumpWhenItIsChangedOrReleasedEarly)
{
    const std::vector<Stage> stages { { 1.0f, 0.5f, 1.0f }, { 1.0f, 0.7f, 0.3f }, { 1.0f, 0.7f, 0.8f }, { 1.0f, -0.7f, 0.0f } };

    const std::function<void (SampleEnvelope&)> changes[] {
        [] (SampleEnvelope& e) { stop (e); },
        [] (SampleEnvelope& e) { e.setParameter (Envelope::indexOf (0, Envelope::level), 0.01f); },
        [] (SampleEnvelope& e) { e.setParameter (Envelope::indexOf (1, Envelope::level), 0.9f); },
        [] (SampleEnvelope& e)
        {
            e.setParameter (Envelope::indexOf (0, Envelope::level), 0.4f);
            e.setParameter (Envelope::indexOf (1, Envelope::level), 0.2f);
        },
        [] (SampleEnvelope& e) { e.fastRelease(); },
    };

    // Stages last 4800 samples, so the changes fall into the attack twice, the decay twice and the
    // sustain once.
    for (size_t time : { 960, 4000, 6000, 9000, 20000 })
        for (auto& change : changes)
        {
            auto envelope = make<SampleEnvelope> (stages, 1.0f, 0.1f);
            start (*envelope);
            auto out = run (*envelope, time);
            change (*envelope);
            const auto later = run (*envelope, 20000);
            out.insert (out.end(), later.begin(), later.end());

            float largestStep = 0.0f;

            for (size_t i = 1; i < out.size(); ++i)
                largestStep = std::max (largestStep, std::abs (out[i] - out[i - 1]));

            // The steepest move allowed is the fast release, from 1 to 0 in 480 samples or 0.0021
            // a sample. Since both runs are joined in one buffer, the step across the change
            // counts too.
            EXPECT_LT (largestStep, 0.0025f) << "after " << time << " samples, change " << &change - changes;
            EXPECT_LE (*std::max_element (out.begin(), out.end()), 1.0f);
        }
}

TEST (Envelope, JoinsNotesThatAreHeld)
{
    const std::vector<Stage> stages { { 1.0f, 0.0f, 1.0f }, { 1.0f, 0.0f, 0.5f }, { 1.0f, 0.0f, 0.0f } };

    auto inAChord = make<SampleEnvelope> (stages, 1.0f);
    start (*inAChord);
    // By itself, gotoStage leads straight to the level that the stage ends with.
    inAChord->gotoStage (1);
    EXPECT_EQ (run (*inAChord, 16).back(), 0.5f);

    auto mono = make<SampleEnvelope> (stages, 1.0f);
    start (*mono);
    mono->gotoStage (1);
    // Setting the output after gotoStage puts the envelope on the stage's line at 0.75. It keeps
    // the pace of 0.5 a second and loses 0.005 in 480 samples; a fresh second from 0.75 to 0.5
    // would lose just half of that.
    mono->setParameter (Envelope::output, 0.75f);
    EXPECT_NEAR (run (*mono, 480).back(), 0.745f, 1e-4f);
}

TEST (Envelope, EndsWithin10MsWhenItHasTo)
{
    // Even where a loop of the sustain would catch it
    auto forSamples = make<SampleEnvelope> ({ { 0.0f, 0.0f, 1.0f }, { 1.0f, 0.0f, 0.9f }, { 1.0f, 0.0f, 0.0f } }, 1.0f);
    forSamples->setParameter (Envelope::sustainLoop, 1.0f);
    start (*forSamples);
    run (*forSamples, 16);
    EXPECT_GT (forSamples->getLevelForStage(), 0.99f);
    forSamples->fastRelease();
    const auto out = run (*forSamples, 960);
    // The fall is a straight line of 480 samples at 48 kHz, so it is halfway at 240.
    EXPECT_NEAR (out[240], 0.5f, 0.01f);
    EXPECT_EQ (out[481], 0.0f);
    EXPECT_EQ (forSamples->getLevelForStage(), 0.0f);

    start (*forSamples);
    // A new note ends the fast release, and a stage with rate 0 has its level from the first
    // sample.
    EXPECT_EQ (run (*forSamples, 16)[0], 1.0f);
}

TEST (Envelope, AnswersForItsStages)
{
    Envelope envelope;
    EXPECT_EQ (envelope.getParameter (Envelope::stageCount), 3.0f);
    // Before the first note the active stage is one past the last index, which is 2.
    EXPECT_EQ (envelope.getParameter (Envelope::activeStage), 3.0f);

    // The value is stored but hidden while stage 2 is the final one. It shows again below, once
    // stage 4 is final.
    envelope.setParameter (Envelope::indexOf (2, Envelope::level), 0.7f);
    EXPECT_EQ (envelope.getParameter (Envelope::indexOf (2, Envelope::level)), 1.0e-5f) << "the last stage leads to silence";

    envelope.setParameter (Envelope::stageCount, 5.0f);
    envelope.setParameter (Envelope::finalStage, 99.0f);
    EXPECT_EQ (envelope.getParameter (Envelope::finalStage), 4.0f);
    EXPECT_EQ (envelope.getParameter (Envelope::indexOf (2, Envelope::level)), 0.7f);

    const struct
    {
        // With five stages, 0.5 gives 2.5, and 1 stops at the last index, 4, instead of 5. The
        // stage count has no such conversion and gives 0, slopes are limited to -1, and levels
        // have a floor just above 0.
        size_t index;
        float normalised, value;
    } cases[] { { Envelope::sustainStage, 0.5f, 2.5f }, { Envelope::sustainStage, 1.0f, 4.0f }, { Envelope::stageCount, 0.5f, 0.0f },
                { Envelope::indexOf (1, Envelope::rate), 0.3f, 0.3f }, { Envelope::indexOf (1, Envelope::slope), -3.0f, -1.0f },
                { Envelope::indexOf (1, Envelope::level), 0.0f, 1.0e-5f } };

    for (auto& c : cases)
        EXPECT_FLOAT_EQ (envelope.convertFrom0to1 (c.index, c.normalised), c.value) << c.index;

    EXPECT_EQ (envelope.convertTo0to1 (Envelope::sustainStage, 2.0f), 0.5f);

    start (envelope);
    // No step has run yet, so the envelope answers with 2, higher than its stages' levels, and
    // cannot be taken for one that has faded out.
    EXPECT_EQ (envelope.getLevelForStage(), 2.0f) << "a voice is not over while it begins";
}
