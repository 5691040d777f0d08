/*
 * Checks a three-band effect from the host's side: signals go in through a Plugin, and what comes
 * out of its six outputs is measured. Outputs run in pairs, so band b has output 2 * (b - 1) for
 * its left side and the next one for its right. Settings go in either as typed text or as values
 * from 0 to 1. Each test makes a Plugin of its own, so no settings pass from one test to another.
 */
#include "tests/host/Plugin.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

// Compares the second half of the output with the same half of the input, so that the filter's
// settling in the first 9600 samples doesn't count. std::abs drops the phase and leaves the gain.
double gainAt (Plugin& plugin, int output, double frequency)
{
    const auto input = sine (frequency, 0.5f, 19200);
    const auto result = plugin.process (stereo (input))[(size_t) output];
    return toDb (std::abs (response (slice (input, 9600), slice (result, 9600), frequency)));
}

} // namespace

TEST (Varnet, ShowsTheHostThreePairsOfOutputs)
{
    Plugin plugin ("Varnet");

    for (int i = 0; i < 6; ++i)
    {
        vst2::VstPinProperties pin {};
        ASSERT_TRUE (plugin.outputPin (i, pin));
        EXPECT_EQ (std::string (pin.label), "Band " + std::to_string (i / 2 + 1) + (i % 2 == 0 ? " L" : " R"));
        EXPECT_EQ (pin.arrangementType, vst2::kSpeakerArrStereo);
    }
}

TEST (Varnet, BandsFollowTheirFormulas)
{
    struct { int band; const char *frequency, *q; int order; const char* gain; double tone, gainDb; } const cases[] = {
        { 1, "200", "1", 3, "0", 100.0, -26.138 },  { 1, "200", "1", 3, "0", 200.0, 0.0 },
        { 2, "1000", "1", 3, "0", 500.0, -26.110 }, { 2, "1000", "1", 4, "-6", 1500.0, -12.754 },
        { 3, "5000", "1", 3, "0", 9000.0, -21.764 }, { 2, "1000", "1", 2, "0", 500.0, -13.260 },
        { 2, "1000", "0.25", 6, "3", 200.0, -10.058 }, { 2, "1000", "0.25", 5, "0", 5000.0, -13.776 },
        { 2, "1000", "1", 10, "12", 1500.0, -2.468 },
    };

    for (const auto& c : cases)
    {
        Plugin plugin ("Varnet");
        const auto name = "Band " + std::to_string (c.band) + " ";
        plugin.typeParameter (name + "Frequency", c.frequency);
        plugin.typeParameter (name + "Q", c.q);
        // Orders from 2 to 10 spread evenly over 0 to 1: order 3 is 0.125, order 10 is 1.
        plugin.setParameter (name + "Slope", (float) (c.order - 2) / 8.0f);
        plugin.typeParameter (name + "Gain", c.gain);
        plugin.typeParameter ("Output Gain", "-5");

        // Output Gain lowers every case by 5 dB: band 2 at 500 Hz with order 3 is expected at
        // -26.11 - 5 = -31.11 dB, on outputs 2 and 3.
        for (int side = 0; side < 2; ++side)
            EXPECT_NEAR (gainAt (plugin, 2 * (c.band - 1) + side, c.tone), c.gainDb - 5.0, 0.02) << name << c.frequency << " Hz, order " << c.order << " at " << c.tone;
    }
}

TEST (Varnet, TheSlopeReadsAsItSounds)
{
    Plugin plugin ("Varnet");
    const int shown[] = { 12, 24, 24, 36, 36, 48, 48, 60, 60 }; // for orders from 2 to 10

    for (int i = 0; i < 9; ++i)
    {
        plugin.setParameter ("Band 1 Slope", (float) i / 8.0f);
        EXPECT_EQ (plugin.parameterText ("Band 1 Slope"), std::to_string (shown[i]) + " dB/Oct");
        // The value keeps its odd order though the text rounds up: 1/8 and 2/8 both read 24 dB/Oct
        // but stay two values.
        EXPECT_EQ (plugin.parameter ("Band 1 Slope"), (float) i / 8.0f);
    }

    const std::pair<const char*, const char*> typed[] = { { "24", "24 dB/Oct" }, { "48dB/Octave", "48 dB/Oct" }, { "1", "12 dB/Oct" }, { "100", "60 dB/Oct" } };

    for (const auto& [text, expected] : typed)
    {
        plugin.typeParameter ("Band 1 Slope", text);
        EXPECT_EQ (plugin.parameterText ("Band 1 Slope"), expected) << text;
    }
}

TEST (Varnet, BandsThatAreNotOnPassTheInputAndSwitchWithoutAClick)
{
    Plugin plugin ("Varnet");
    const auto tone = sine (100.0, 0.5f, 4800);
    plugin.typeParameter ("Band 1 State", "2");
    plugin.typeParameter ("Band 2 State", "0");
    // This first run takes up the change of states; the next one must equal the input exactly.
    plugin.process (stereo (tone));

    const auto output = plugin.process (stereo (tone));
    EXPECT_EQ (output[0], tone);
    EXPECT_EQ (output[3], tone);
    EXPECT_LT (peak (output[4]), 1e-4f);

    for (const auto* state : { "1", "2" })
    {
        plugin.typeParameter ("Band 2 State", state);
        // At 48 kHz the tone's own largest step is about 2 * pi * 100 * 0.5 / 48000 = 0.0065, so
        // the switch may add very little to it.
        EXPECT_LT (largestStep (plugin.process (stereo (tone), 100)[2]), 0.0075f) << state;
    }

    // Switched off, the effect passes its input on the first pair and keeps the others silent.
    plugin.setParameter ("Enable", 0.0f);
    plugin.process (stereo (tone));
    const auto bypassed = plugin.process (stereo (tone));
    EXPECT_EQ (bypassed[1], tone);
    EXPECT_EQ (peak (bypassed[2]), 0.0f);
}

TEST (Varnet, TheWidestAndHighestBandsStaySound)
{
    for (double rate : { 44100.0, 96000.0 })
    {
        Plugin plugin ("Varnet");
        plugin.start (rate);

        for (int i = 0; i < 1000; ++i)
        {
            // 37 and 59 share no factor with 100, so both settings visit all 100 values, 0 and 1
            // included, in large jumps from block to block. The slope moves on every 20 blocks.
            plugin.setParameter ("Band 1 Frequency", (float) (i * 37 % 100) / 99.0f);
            plugin.setParameter ("Band 1 Q", (float) (i * 59 % 100) / 99.0f);
            plugin.setParameter ("Band 1 Slope", (float) (i / 20 % 9) / 8.0f);
            ASSERT_LT (peak (plugin.process (stereo (noise (0.1f, 100)), 100)[0]), 0.5f) << "block " << i << " at " << rate;
        }
    }
}

TEST (Varnet, LeavesAloneWhatAHostGivesToSeveralOutputs)
{
    Plugin plugin ("Varnet");
    plugin.start (48000.0, 256);

    // On a stereo track nobody hears the upper bands. Their common place may still have the size of earlier blocks.
    auto input = noise (0.5f, 1024);
    std::vector<float> left (1024), right (1024), place (1024, 7.0f);
    float* inputs[] { input.data(), input.data() };
    // The four upper outputs share one buffer, and each call brings 1024 samples although start()
    // was given 256.
    float* outputs[] { left.data(), right.data(), place.data(), place.data(), place.data(), place.data() };

    for (int i = 0; i < 20; ++i)
        plugin.processBlock (inputs, outputs, 1024);

    EXPECT_GT (peak (left), 0.01f);
    EXPECT_GT (peak (right), 0.01f);
    EXPECT_EQ (place, std::vector<float> (1024, 7.0f));
}
