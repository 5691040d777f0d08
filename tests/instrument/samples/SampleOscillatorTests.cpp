#include "instrument/samples/SampleOscillator.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

constexpr double twoPi = 6.283185307179586;

Ostrake::Reference<Sample> makeSample (int length, const std::function<float (int)>& frame)
{
    auto data = std::make_shared<SampleData> (1, length);

    for (int i = 0; i < length; ++i)
        data->getWritePointer (0)[i] = frame (i);

    Ostrake::Reference<Sample> sample (new Sample ("", std::move (data)));
    sample->sampleRate = 48000.0f;
    sample->rootNote = 60.0f;
    return sample;
}

/** Plays a note in steps of 16, as voices do. */
class Player
{
public:
    explicit Player (const Sample& sample, float note = 60.0f)
    {
        oscillator.prepare (16, 48000.0f);
        oscillator.setFrequencyScale (440.0f);
        oscillator.setParameter (SampleOscillator::note, note);
        oscillator.setSample (&sample, 0);
        oscillator.noteOn (0, 0, (int) note, -1, -1, 0.0f, 1.0f);
    }

    std::vector<float> play (int numSteps, const std::vector<float>& modulation = {})
    {
        std::vector<float> out ((size_t) numSteps * 16);

        for (int i = 0; i < numSteps; ++i)
            oscillator.processChannel16 (modulation.empty() ? nullptr : modulation.data() + 16 * i, out.data() + 16 * i);

        return out;
    }

    SampleOscillator oscillator;
};

struct Tone
{
    double level, rest; ///< the rest is the greatest difference from a pure tone
};

/** In a second of 48 kHz, once it has played for a tenth of one. */
Tone findTone (const std::vector<float>& out, double cyclesPerSample)
{
    const auto first = out.begin() + 4800;
    const auto phase = [&] (int i) { return twoPi * cyclesPerSample * (4800 + i); };
    double sines = 0.0, cosines = 0.0, rest = 0.0;

    for (int i = 0; i < 48000; ++i)
    {
        sines += first[i] * std::sin (phase (i)) / 24000.0;
        cosines += first[i] * std::cos (phase (i)) / 24000.0;
    }

    for (int i = 0; i < 48000; ++i)
        rest = std::max (rest, std::abs (first[i] - sines * std::sin (phase (i)) - cosines * std::cos (phase (i))));

    return { std::hypot (sines, cosines), rest };
}

/** What a sine of the recording becomes at a speed. Its frequencies are in cycles per frame. */
Tone playSine (double frequency, float speed)
{
    const auto sample = makeSample (120000, [&] (int i) { return (float) std::sin (twoPi * frequency * i); });
    Player player (*sample);
    player.oscillator.setParameter (SampleOscillator::frameIncrement, speed);
    return findTone (player.play (3300), frequency * speed);
}

} // namespace

TEST (SampleOscillator, ItsOwnPitchPlaysTheRecordingAsItIs)
{
    const auto sample = makeSample (100, [] (int i) { return i % 2 == 0 ? 0.5f : -0.25f; });
    Player player (*sample);
    const auto out = player.play (8);

    for (int i = 0; i < 100; ++i)
        ASSERT_EQ (out[(size_t) i], i % 2 == 0 ? 0.5f : -0.25f) << i;

    EXPECT_EQ (out[100], 0.0f);
    EXPECT_TRUE (player.oscillator.isFinished());
}

TEST (SampleOscillator, ASingleCycleInALoopIsAPureTone)
{
    // An odd length and one shorter than the interpolation's reach, at several pitches, over many rounds
    for (const int period : { 101, 6 })
    {
        for (const float note : { 40.0f, 59.5f, 60.0f, 67.0f, 72.0f })
        {
            const auto sample = makeSample (period, [&] (int i) { return (float) std::sin (twoPi * i / period); });
            sample->loops = { { true, 0, 0.0, (double) period } };
            Player player (*sample, note);
            const auto out = player.play (3300);
            const auto speed = std::pow (2.0, (note - 60.0) / 12.0);

            // The kernels soften what is high in the recording; the tone stays pure: only its level may differ.
            const auto [level, rest] = findTone (out, speed / period);
            const auto limit = period == 101 ? 0.003 : 0.1; // straight lines between the six frames of a cycle
            EXPECT_LT (rest, limit) << period << " frames, note " << note;
            EXPECT_GT (level, period == 101 ? 0.998 : 0.9) << period << " frames, note " << note;
            EXPECT_FALSE (player.oscillator.isFinished());
        }
    }
}

TEST (SampleOscillator, TrebleStaysAboveItsOwnPitch)
{
    for (const double heard : { 10.0 / 48.0, 15.0 / 48.0 })
    {
        // Two cents up, tuned to 442 Hz, the next key, a fifth, an octave
        for (const float speed : { 1.0012f, 1.0045f, 1.0595f, 1.4983f, 1.9999f })
        {
            const auto tone = playSine (heard / speed, speed);
            EXPECT_NEAR (20.0 * std::log10 (tone.level), 0.0, 1.0) << 48.0 * heard << " kHz at speed " << speed;
            EXPECT_LT (tone.rest, 0.03) << 48.0 * heard << " kHz at speed " << speed;
        }

        // A glide doesn't tell where another kernel takes over.
        EXPECT_NEAR (playSine (heard / 2.0, 1.9999f).level, playSine (heard / 2.0, 2.0001f).level, 0.003) << 48.0 * heard << " kHz";
    }
}

TEST (SampleOscillator, WhatWouldFoldBackIntoHearingIsDamped)
{
    // Each would be heard at 16 kHz or below.
    const struct { double frequency; float speed; } cases[] { { 0.49, 1.37f }, { 0.45, 1.5f }, { 0.4, 1.7f }, { 0.45, 1.9f } };

    for (const auto& c : cases)
        EXPECT_LT (playSine (c.frequency, c.speed).level, 0.02) << c.frequency << " cycles a frame at speed " << c.speed;

    // A modulated speed has the kernel of the speed that comes of it.
    const auto sample = makeSample (4000, [] (int i) { return (float) std::sin (twoPi * 0.45 * i); });
    Player modulated (*sample), steady (*sample);
    modulated.oscillator.setParameter (SampleOscillator::frameIncrement, 1.0625f);
    modulated.oscillator.setParameter (SampleOscillator::modulationDepth, 1.0f);
    steady.oscillator.setParameter (SampleOscillator::frameIncrement, 1.8125f);
    EXPECT_EQ (modulated.play (100, std::vector<float> (1600, 0.75f / 64.0f)), steady.play (100));
}

TEST (SampleOscillator, LoopsAreRepeatedAsOftenAsTheySayAndThenLeft)
{
    const auto sample = makeSample (40, [] (int i) { return (float) i; });
    sample->loops = { { true, 2, 10.0, 20.0 }, { true, 1, 25.0, 30.0 } };
    Player player (*sample);
    const auto out = player.play (5);

    std::vector<int> expected;

    for (auto [from, to] : { std::pair { 0, 20 }, { 10, 20 }, { 10, 30 }, { 25, 40 } })
        for (int i = from; i < to; ++i)
            expected.push_back (i);

    for (size_t i = 0; i < expected.size(); ++i)
        ASSERT_EQ (out[i], (float) expected[i]) << i;

    EXPECT_TRUE (player.oscillator.isFinished());

    Player other (*sample);
    other.play (2);
    other.oscillator.noteOn (0, 0, 60, -1, -1, 0.0f, 1.0f);
    EXPECT_EQ (other.play (5), out) << "the next note begins at the start, and not in the loop";
}

TEST (SampleOscillator, StartAndEndAreSharesOfTheLength)
{
    const auto sample = makeSample (1000, [] (int i) { return (float) i; });
    Player player (*sample);
    player.oscillator.setParameter (SampleOscillator::start, 0.5f);
    player.oscillator.setParameter (SampleOscillator::end, 0.51f);
    const auto out = player.play (1);
    EXPECT_EQ (out[0], 500.0f);
    EXPECT_EQ (out[9], 509.0f);
    EXPECT_EQ (out[10], 0.0f);

    player.oscillator.setParameter (SampleOscillator::start, 1.0f);
    player.oscillator.setParameter (SampleOscillator::end, 7.0f);
    player.oscillator.noteOn (0, 0, 60, -1, -1, 0.0f, 1.0f);
    EXPECT_EQ (player.play (1)[0], 999.0f);

    // A sample may be a part of its recording, at another level.
    sample->start = 100;
    sample->end = 110;
    sample->gain = 0.5f;
    Player part (*sample);
    const auto slice = part.play (1);
    EXPECT_EQ (slice[0], 50.0f);
    EXPECT_EQ (slice[9], 54.5f);
    EXPECT_EQ (slice[10], 0.0f);
}

TEST (SampleOscillator, AModulatedPositionMayLeaveTheSampleAndComeBack)
{
    const auto sample = makeSample (100, [] (int i) { return (float) (i + 1); });
    Player player (*sample);
    player.oscillator.setParameter (SampleOscillator::modulationDepth, 1.0f);

    std::vector<float> modulation (32, 0.0f);
    modulation[0] = 2.0f;   // 128 frames on
    modulation[16] = -2.0f; // and back
    const auto out = player.play (2, modulation);
    EXPECT_EQ (out[0], 1.0f);
    EXPECT_EQ (out[1], 0.0f);
    EXPECT_EQ (out[20], 21.0f);
    EXPECT_FALSE (player.oscillator.isFinished());
}
