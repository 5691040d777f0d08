/*
 * Checks the Zindle effect sample by sample against worked values for its drive, resolution,
 * clipping and downsampling, and then its behaviour while settings change. crush is the way to a
 * clean measurement: it sets up a new plugin, starts it, hides the opening fade behind silence and
 * returns what follows. Tests that switch something in mid-sound keep one Plugin and play it piece
 * by piece instead, since what it remembers from one piece to the next is what they are about.
 */
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

constexpr int fade = 480; // the effect fades in over 10 ms when it starts

struct Setting
{
    const char* parameter;
    const char* text;
};

void apply (Plugin& plugin, const std::vector<Setting>& settings)
{
    for (const auto& setting : settings)
        plugin.typeParameter (setting.parameter, setting.text);
}

/** What the started effect makes of the samples, after its first fade. */
Signal crush (const std::vector<Setting>& settings, const Signal& input, int blockSize = 64)
{
    Plugin plugin ("Zindle");
    apply (plugin, settings);
    plugin.start();

    // The fade falls on these zeros, which are cut off again at the end. Their number also sets
    // where held samples begin: 480 is a multiple of 4, so with a downsampling of 4 a new group
    // starts right at the first input sample.
    Signal padded (fade, 0.0f);
    padded.insert (padded.end(), input.begin(), input.end());
    const auto output = plugin.process (stereo (padded), blockSize);
    EXPECT_EQ (output[0], output[1]);
    return slice (output[0], fade);
}

} // namespace

TEST (Zindle, FollowsItsFormulas)
{
    // Folding works on the magnitude, between 0 and the clip level, and keeps the sign: with 20 dB
    // of drive 0.13 becomes 1.3 and then 2 - 1.3 = 0.7, and 0.31 becomes 3.1, which folds to 1.1
    // and then 0.9. Wrapping takes off the level as often as it fits: -6.02 dB is 0.5000345, so
    // 1.04 leaves 0.039931.
    struct { const char* name; std::vector<Setting> settings; Signal input, output; } const cases[] = {
        { "8 bits: steps of 1/128, halves away from 0", { { "Drive", "0" } },
          { 0.5f, 0.003f, 0.004f, 0.00390625f, -0.00390625f, -0.0038f }, { 0.5f, 0.0f, 0.0078125f, 0.0078125f, -0.0078125f, 0.0f } },
        { "1 bit: whole numbers", { { "Drive", "0" }, { "Resolution", "1" } }, { 0.49f, 0.5f, -0.5f, -0.49f }, { 0.0f, 1.0f, -1.0f, 0.0f } },
        { "+20 dB of drive, folded", { { "Drive", "20" }, { "Resolution", "24" } },
          { 0.05f, 0.13f, 0.22f, 0.31f, -0.13f }, { 0.5f, 0.7f, 0.2f, 0.9f, -0.7f } },
        { "clipped at -6.02 dB", { { "Drive", "0" }, { "Resolution", "24" }, { "Clip Level", "-6.02" }, { "Clip Mode", "0" } },
          { 0.4f, 0.75f, -0.9f }, { 0.4f, 0.5000345f, -0.5000345f } },
        { "folded at -6.02 dB", { { "Drive", "0" }, { "Resolution", "24" }, { "Clip Level", "-6.02" } },
          { 0.75f, -0.75f, 0.5f }, { 0.250069f, -0.250069f, 0.5f } },
        { "wrapped at -6.02 dB", { { "Drive", "0" }, { "Resolution", "24" }, { "Clip Level", "-6.02" }, { "Clip Mode", "2" } },
          { 0.75f, -0.75f, 1.04f, 0.5f }, { 0.2499655f, -0.2499655f, 0.039931f, 0.5f } },
        { "means of 4 samples, held for 4", { { "Drive", "0" }, { "Resolution", "24" }, { "Downsampling", "4" } },
          { 0.8f, 0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.5f, 0.5f, 0.5f }, { 0.2f, 0.2f, 0.2f, 0.2f, 0.25f, 0.25f, 0.25f, 0.25f, 0.5f } },
        { "dry at -6.02 dB, wet silent", { { "Wet", "-inf" }, { "Dry", "-6.02" } }, { 0.8f, -0.2f }, { 0.4000276f, -0.1000069f } },
    };

    // The mean of the downsampling case looks back, over a sample and the three before it. The
    // first is (0.8 + 0 + 0 + 0) / 4 = 0.2, with zeros from the padding, and the next, four
    // samples on, is (0.1 + 0.2 + 0.3 + 0.4) / 4 = 0.25.
    for (const auto& [name, settings, input, output] : cases)
    {
        const auto result = crush (settings, input);

        for (size_t i = 0; i < output.size(); ++i)
            EXPECT_NEAR (result[i], output[i], 2e-7f) << name << ", sample " << i;
    }
}

TEST (Zindle, KeepsItsLevelWhileDownsamplingChanges)
{
    Plugin crusher ("Zindle");
    crusher.typeParameter ("Drive", "0");
    crusher.typeParameter ("Resolution", "24");
    const auto play = [&] { return crusher.process (stereo (constant (0.25f, 960)), 100)[0]; };
    play();

    // Any mean of a constant is that constant, so a dip shows a mean that reached into missing
    // samples. The step from 1 to 40 is the hardest: it suddenly needs 39 earlier samples.
    for (const char* factor : { "2", "1", "40", "3", "2", "1" })
    {
        crusher.typeParameter ("Downsampling", factor);
        EXPECT_LT (maxDifference (play(), constant (0.25f, 960)), 1.0e-6f) << factor;
    }
}

TEST (Zindle, SoundsTheSameInAnyBlockSize)
{
    // 7 divides none of the block sizes below but is longer than a block of 1, so held samples run
    // across the ends of blocks and have to be carried over.
    const std::vector<Setting> settings = { { "Drive", "17.3" }, { "Resolution", "5" }, { "Downsampling", "7" }, { "Clip Level", "-4" }, { "Dry", "-12" } };
    const auto input = noise (1.0f, 20000);
    const auto reference = crush (settings, input, 1);

    for (int blockSize : { 64, 1000, 8192 })
        EXPECT_EQ (crush (settings, input, blockSize), reference) << blockSize;
}

TEST (Zindle, SwitchingCrossfadesOverTenMilliseconds)
{
    for (int blockSize : { 1, 64, 1000 })
    {
        Plugin plugin ("Zindle");
        apply (plugin, { { "Drive", "0" }, { "Resolution", "24" }, { "Clip Level", "-10" }, { "Clip Mode", "0" }, { "Enable", "0" } });
        plugin.start();

        const auto input = stereo (constant (0.8f, 1000));
        // 0.8 clipped at -10 dB, which is 10 ^ (-10 / 20).
        const float processed = 0.3162278f;
        EXPECT_EQ (plugin.process (input, blockSize), input) << "off from the start, " << blockSize;

        plugin.setParameter ("Enable", 1.0f);
        const auto on = plugin.process (input, blockSize)[0];
        plugin.setParameter ("Enable", 0.0f);
        const auto off = plugin.process (input, blockSize)[0];

        for (int i : { 0, 1, 100, 479, 480, 999 })
        {
            // The fade is a straight line: at sample 100 the gain is 100 / 480 = 0.208, so
            // switching on gives 0.208 * 0.316 + 0.792 * 0.8 = 0.699. Each run of 1000 samples
            // outlasts the fade, so the next switch starts from a settled state.
            const auto gain = std::min (1.0f, (float) i / fade);
            EXPECT_NEAR (on[(size_t) i], gain * processed + (1.0f - gain) * 0.8f, 2e-6f) << blockSize << ", sample " << i;
            EXPECT_NEAR (off[(size_t) i], gain * 0.8f + (1.0f - gain) * processed, 2e-6f) << blockSize << ", sample " << i;
        }

        // Once the fade is over the input has to come back exactly, not just nearly.
        EXPECT_EQ (off[500], 0.8f);

        // The host's own bypass is as gentle.
        plugin.setParameter ("Enable", 1.0f);
        plugin.process (input, blockSize);
        plugin.setBypass (true);
        // A fade from 0.316 to 0.8 over 480 samples moves by about 0.001 per sample; a hard switch
        // would jump by 0.48.
        EXPECT_LT (largestStep (plugin.process (input, blockSize)[0]), 0.002f);
    }
}

TEST (Zindle, RecoversFromAnythingThatIsNoNumber)
{
    Plugin plugin ("Zindle");
    apply (plugin, { { "Drive", "50" }, { "Downsampling", "4" }, { "Dry", "0" } });
    plugin.start();

    auto input = noise (0.5f, 2000);
    input[600] = std::nanf ("");
    input[601] = INFINITY;
    // Still a number, but 50 dB of drive, a factor of 316, takes it beyond the range of a float.
    input[602] = -3e38f;
    const auto output = plugin.process (stereo (input), 64)[0];

    EXPECT_TRUE (isFinite (output));
    EXPECT_LE (peak (output), 1.1f);
    // Downsampling remembers earlier samples, and a running sum that once took in a NaN would
    // never lose it. Exact silence shows that nothing of the kind is left.
    EXPECT_EQ (plugin.process (stereo (silence (100)), 64)[0][99], 0.0f);
}

TEST (Zindle, AChangeOfPresetsIsNoLouderThanTheLouderOne)
{
    Plugin plugin ("Zindle");
    const auto play = [&] { return peak (plugin.process (stereo (sine (220.0, 0.01, 4800)))[0]); };

    // A drive of 50 dB with a quiet output, and one of 4 dB with a loud one
    plugin.setProgram ("Circuit Hack Vox");
    play();
    const auto driven = play();

    // Every switch goes from or to "Circuit Hack Vox", so its level, driven, is one of the two
    // that the change is measured against.
    for (const auto* name : { "Chipped Bits", "Circuit Hack Vox", "8-Bit Drums", "Circuit Hack Vox" })
    {
        plugin.setProgram (name);
        // The two run in this order: change takes the first 0.1 s after the switch, steady the 0.1
        // s after that.
        const auto change = play(), steady = play();
        EXPECT_LT (change, 1.05f * std::max (driven, steady)) << name;
    }
}
