/*
 * Runs a hall, a plate and a nonlinear reverb through the same checks by way of their common base
 * class. A factory pointer picks the reverb, prepared() sets it up fully wet, and energy() sums
 * what comes out over a stretch of time. One test holds exact peaks and energies against a table.
 * The others compare a reverb with itself: later, at another sample rate, with a pre-delay, or
 * with the pan at one side. State stays in the reverb between runs, and the test of long tails
 * depends on that.
 */
#include "EffectProbe.h"
#include "instrument/dsp/NonlinearReverb.h"
#include "instrument/dsp/TankLargeHall.h"
#include "instrument/dsp/TankPlate.h"

#include <gtest/gtest.h>

#include <memory>

using namespace fennik;

namespace
{

// One expected peak: where it lies in the output and how high it is, with its sign.
struct Place
{
    size_t sample;
    float level;
};

// Gives the reverbs one function type, so that tables and lists can hold plain pointers to their
// factories.
template <class Reverb>
std::unique_ptr<ReverbBase> make() { return std::make_unique<Reverb>(); }

using Make = std::unique_ptr<ReverbBase> (*)();

/** Every control but the mix and the pre-delay, in the order of their indices. */
std::unique_ptr<ReverbBase> prepared (Make makeReverb, float sampleRate, const std::vector<float>& controls)
{
    auto reverb = makeReverb();
    // Prepared before any control is set, since the rate has to be known by then.
    reverb->prepare (64, sampleRate);
    reverb->setParameter (ReverbBase::mix, 1.0f);

    // Counts up from the index of the size, so the lists in the tests depend on the order of the
    // parameters: a new one in between would shift the meaning of what follows. A short list
    // leaves the remaining controls at their defaults.
    for (size_t i = 0; i < controls.size(); ++i)
        reverb->setParameter (ReverbBase::size + i, controls[i]);

    return reverb;
}

double energy (const StereoSound& sound, size_t begin, size_t end)
{
    // Adds in double precision, so that a long quiet tail isn't lost beside a loud start. The end
    // itself isn't included.
    double sum = 0.0;

    for (auto& channel : sound)
        for (size_t i = begin; i < end; ++i)
            sum += channel[i] * channel[i];

    return sum;
}

} // namespace

TEST (Reverbs, EachAnswersInItsOwnWay)
{
    // Calculated apart with double precision: the highest peaks of both channels, and the energy of each quarter, when an
    // impulse comes from the left and another one, upside down, from the right 100 samples later.
    const struct
    {
        const char* name;
        Make make;
        float sampleRate;
        std::vector<float> controls;
        size_t length;
        Place left[3], right[3];
        double energies[4];
    } cases[] {
        { "hall", make<TankLargeHall>, 44100, { 1, 2, 0.5f, 1, 0 }, 60000,
          { { 3116, -0.3623f }, { 4817, 0.3121f }, { 11307, 0.7209f } }, { { 623, 0.3905f }, { 1019, 0.4473f }, { 1637, 1.0251f } },
          { 3.67525, 0.33960, 0.11530, 0.00948 } },
        { "small hall", make<TankLargeHall>, 48000, { 0.1f, 1, 1, 0.5f, 0.5f, 0.2f, 0.002f, 0.1f, 0.001f }, 60000,
          { { 630, -0.2637f }, { 740, -0.3980f }, { 2263, 0.2796f } }, { { 211, 0.2643f }, { 339, 0.3983f }, { 2476, -0.2951f } },
          { 2.66294, 0.01208, 0.00017, 0.0 } },
        { "plate", make<TankPlate>, 44100, { 1, 2, 1, 1, 0 }, 60000,
          { { 6126, 0.0898f }, { 6899, 0.0808f }, { 7184, 0.1041f } }, { { 1008, 0.1324f }, { 1108, -0.1324f }, { 2170, -0.1291f } },
          { 1.90723, 0.10234, 0.01199, 0.00112 } },
        { "small plate", make<TankPlate>, 48000, { 0.1f, 1, 0.6f, 0.5f, 0.5f, 0.2f, 0.002f, 0.1f, 0.001f }, 60000,
          { { 1001, 0.1381f }, { 1101, -0.1169f }, { 1277, 0.1124f } }, { { 650, 0.1121f }, { 1483, 0.1163f }, { 1706, 0.1242f } },
          { 2.14501, 0.01398, 0.00019, 0.0 } },
        { "swelling room", make<NonlinearReverb>, 44100, { 1, 0.75f, 1, 1 }, 24000,
          { { 0, 0.1059f }, { 100, -0.1059f }, { 241, -0.0941f } }, { { 917, 0.0739f }, { 1017, -0.0739f }, { 19819, 0.0678f } },
          { 0.32422, 0.77306, 2.86387, 2.54029 } },
        { "small gated room", make<NonlinearReverb>, 48000, { 0, 0.2f, 1, 1, 0.2f, 0.002f, 0.1f, 0.001f }, 24000,
          { { 16, 0.2373f }, { 116, -0.2400f }, { 117, -0.1916f } }, { { 195, 0.2225f }, { 196, 0.1767f }, { 295, -0.2201f } },
          { 1.29084, 0.0, 0.0, 0.0 } },
    };

    for (auto& c : cases)
    {
        const auto reverb = prepared (c.make, c.sampleRate, c.controls);
        auto in = silence (c.length);
        in[0][0] = 1.0f;
        in[1][100] = -1.0f;
        auto out = run (*reverb, in);

        // In the middle, three quarters are wet.
        for (size_t channel = 0; channel < 2; ++channel)
            for (size_t i = 0; i < c.length; ++i)
                out[channel][i] = (out[channel][i] - 0.25f * in[channel][i]) / 0.75f;

        for (auto& [sample, level] : c.left)
            EXPECT_NEAR (out[0][sample], level, 1e-3f) << c.name << " left " << sample;

        for (auto& [sample, level] : c.right)
            EXPECT_NEAR (out[1][sample], level, 1e-3f) << c.name << " right " << sample;

        // The tolerance is 2 % of the energy, plus a little that lets a quarter listed as 0 hold a
        // tiny rest.
        for (size_t quarter = 0; quarter < 4; ++quarter)
            EXPECT_NEAR (energy (out, quarter * c.length / 4, (quarter + 1) * c.length / 4), c.energies[quarter], 2e-2 * c.energies[quarter] + 1e-5)
                << c.name << " " << quarter;
    }
}

TEST (Reverbs, TheLongestTailsStayInBounds)
{
    for (auto makeReverb : { make<TankLargeHall>, make<TankPlate> })
    {
        for (float size : { 0.0f, 0.1f, 1.0f })
        {
            const auto reverb = prepared (makeReverb, 48000, { size, 120, 1, 1, 0 });
            // These four runs are one continuous sound: a second of noise, a second measured,
            // eight seconds skipped, a second measured. Changing their order or number changes the
            // nine seconds on which the limits below rest.
            run (*reverb, noise (48000));
            const double early = energy (run (*reverb, silence (48000)), 0, 48000);
            run (*reverb, silence (8 * 48000));
            const double late = energy (run (*reverb, silence (48000)), 0, 48000);

            // Nine seconds of two minutes for 60 dB.
            EXPECT_LT (late, 0.5 * early) << size;
            EXPECT_GT (late, 0.01 * early) << size;
        }
    }
}

TEST (Reverbs, ARoomIsTheSameAtAnyRate)
{
    for (auto makeReverb : { make<TankLargeHall>, make<TankPlate>, make<NonlinearReverb> })
    {
        // The energy of each tenth of a second after a click
        const auto measure = [makeReverb] (size_t tenth)
        {
            // Ten tenths make the sample rate: 4800 stands for 48000 Hz and 19200 for 192000 Hz.
            // The stretches then last equally long at both rates.
            const auto reverb = prepared (makeReverb, (float) (10 * tenth), { 1 });
            const auto out = run (*reverb, impulse (5 * tenth));
            std::vector<double> energies;

            for (size_t i = 0; i < 5; ++i)
                energies.push_back (energy (out, std::max<size_t> (i * tenth, 1), (i + 1) * tenth));

            return energies;
        };

        const auto expected = measure (4800), energies = measure (19200);

        for (size_t i = 0; i < 5; ++i)
            EXPECT_NEAR (energies[i], expected[i], 0.1 * expected[i] + 0.01) << i;
    }
}

TEST (Reverbs, ThePreDelayMovesTheReverb)
{
    for (auto makeReverb : { make<TankLargeHall>, make<TankPlate>, make<NonlinearReverb> })
    {
        const auto plain = prepared (makeReverb, 48000, {}), later = prepared (makeReverb, 48000, {});
        later->setParameter (ReverbBase::preDelay, 1.0f);
        // One second is 48000 samples, so the later run is that much longer and its last 20000
        // samples match the whole of the plain one.
        const auto expected = run (*plain, impulse (20000)), out = run (*later, impulse (68000));

        // Exactly 0 between the dry click and the end of the pre-delay: no reverb may leak out
        // early.
        EXPECT_EQ (energy (out, 1, 48000), 0.0);
        EXPECT_NEAR (energy (out, 48001, 68000) / energy (expected, 1, 20000), 1.0, 0.15); // the modulation has moved on
    }
}

TEST (Reverbs, ThePanMovesTheReverbAndLeavesTheRest)
{
    const auto reverb = prepared (make<TankPlate>, 48000, {});
    reverb->setParameter (TankPlate::pan, 0.0f);
    const auto in = noise (20000);
    const auto out = run (*reverb, in);

    // At 0 the reverb goes to the left alone. The right channel must pass unchanged to the last
    // bit, while the left has lost its dry part, so its first sample is 0 until the first
    // reflection arrives.
    EXPECT_EQ (out[1], in[1]);
    EXPECT_EQ (out[0][0], 0.0f);
    EXPECT_NE (out[0][10000], 0.0f);
}
