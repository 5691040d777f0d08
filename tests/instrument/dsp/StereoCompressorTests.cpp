/*
 * Feeds steady levels to a stereo compressor and compares its output, its gain read-out and its
 * display curve with gains worked out by hand. A second test steps the input up and down and reads
 * the envelope after given times, at two sample rates. Parameters are set after prepare in the
 * first test and before it in the second.
 */
#include "EffectProbe.h"
#include "instrument/dsp/StereoCompressor.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

constexpr float minus12dB = 0.25118866f;

} // namespace

TEST (StereoCompressor, LowersLevelsByItsCurve)
{
    // The knee counts to both sides of the threshold: 6 lets the curve bend from -18 to -6 dB, so
    // 0.125 (-18.06 dB) just misses it and passes unchanged.
    const struct { float ratio, knee, level, gain; } cases[] {
        { 4, 6, 1.0f, 0.35481f },         // (1 / T) ^ -0.75
        { 4, 6, minus12dB, 0.87846f },    // 6 dB into a knee of 12 dB: 6^2 / 24 * -0.75 dB
        { 4, 6, 0.125f, 1.0f },
        { 4, 0, 0.25f, 1.0f },
        { 4, 0, 0.50119f, 0.59566f },     // 6 dB over: -4.5 dB
        { 100, 12, 1.0f, 0.25468f },      // 12 dB over: -11.88 dB
        { 1, 30, 1.0f, 1.0f },
    };

    for (auto& c : cases)
    {
        StereoCompressor compressor;
        compressor.prepare (64, 48000.0f);
        compressor.setParameter (StereoCompressor::threshold, minus12dB);
        compressor.setParameter (StereoCompressor::ratio, c.ratio);
        compressor.setParameter (StereoCompressor::softKnee, c.knee);

        // The louder channel counts for both.
        auto in = stereo (std::vector<float> (9600, c.level));
        std::fill (in[1].begin(), in[1].end(), 0.5f * c.level);
        const auto out = run (compressor, in);

        EXPECT_NEAR (out[0].back() / c.level, c.gain, 1e-4f) << c.ratio << " " << c.level;
        EXPECT_NEAR (out[1].back() / c.level, 0.5f * c.gain, 1e-4f) << c.ratio << " " << c.level;
        EXPECT_NEAR (compressor.getParameter (StereoCompressor::gain), c.gain, 1e-4f);

        // The display's curve says the same.
        const float position = 1.0f + std::log10 (c.level) / 3.0f;
        // Positions from 0 to 1 span 60 dB up to full level. For level 1 and gain 0.35481 the
        // curve gives 1 - 0.45 / 3 = 0.85.
        EXPECT_NEAR (compressor.getTransferValue (position), position + std::log10 (c.gain) / 3.0f, 1e-4f) << c.ratio << " " << c.level;
    }
}

TEST (StereoCompressor, KeepsItsTimesAtAnyRate)
{
    for (float sampleRate : { 44100.0f, 96000.0f })
    {
        StereoCompressor compressor;
        compressor.setParameter (StereoCompressor::attack, 50.0f);
        compressor.setParameter (StereoCompressor::release, 200.0f);
        compressor.prepare (64, sampleRate);

        const auto levelAfter = [&] (float input, float milliseconds)
        {
            // Goes on from the envelope that the last call left, so the order of the three checks
            // matters: up, settled, down.
            run (compressor, stereo (std::vector<float> ((size_t) (0.001f * milliseconds * sampleRate), input)), 16);
            return compressor.getParameter (StereoCompressor::envelope);
        };

        // One time constant and the detector's own 1 to 2 ms.
        EXPECT_NEAR (levelAfter (1.0f, 51.0f), 0.632f, 0.01f) << sampleRate;
        EXPECT_NEAR (levelAfter (1.0f, 1000.0f), 1.0f, 1e-3f) << sampleRate;
        EXPECT_NEAR (levelAfter (0.0f, 203.0f), 0.368f, 0.01f) << sampleRate;
    }
}
