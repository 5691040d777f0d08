/*
 * Feeds known sines into a BufferGenerator and checks the spectra that a listener gets back.
 * push() only hands samples over; the spectra reach the listener in update(), so a test has to
 * call it before it looks at the display. Sines are given in bins, which lets a test predict where
 * a peak lies and how high it is. The fixture keeps one display registered from its constructor to
 * its destructor.
 */
#include "effects/framework/BufferGenerator.h"

#include <gtest/gtest.h>

using namespace corvane;

namespace
{

// 2048 is 2 to the power of 11, the order given to the generator, and half as many bins come out.
constexpr int frameSize = 2048, numBins = 1024;

struct Display : BufferGenerator::Listener
{
    void sampleRateChanged (double rate) override
    {
        announcedRates.push_back (rate);
    }

    void spectrumReady (const float* magnitudes, int count, double rate) override
    {
        EXPECT_EQ (count, numBins);
        sampleRate = rate;
        // Copied, so that the spectra of several calls can be compared afterwards.
        spectra.emplace_back (magnitudes, magnitudes + count);
    }

    std::vector<double> announcedRates;
    double sampleRate = 0.0;
    std::vector<std::vector<float>> spectra;
};

// The frequency counts periods per frame: bin 100 has exactly 100 periods in 2048 samples and so
// falls on the centre of its bin.
std::vector<float> sine (double bin, int length, float level = 1.0f)
{
    std::vector<float> samples;

    for (int i = 0; i < length; ++i)
        samples.push_back (level * (float) std::sin (2.0 * M_PI * bin * i / frameSize));

    return samples;
}

struct BufferGeneratorTest : testing::Test
{
    BufferGeneratorTest()                { generator.addListener (&display); }
    // This runs before the members are destroyed. The display goes before the generator, which
    // mustn't be left with a listener that is gone.
    ~BufferGeneratorTest() override      { generator.removeListener (&display); }

    juce::ScopedJuceInitialiser_GUI messageThread;
    BufferGenerator generator { 11 };
    Display display;
};

} // namespace

TEST_F (BufferGeneratorTest, ShowsASineAtItsFrequencyAndLevel)
{
    // Halfway between two bins, the window costs 1.42 dB: a factor of 0.849
    for (auto [bin, expected] : { std::pair (100.0, 0.5f), std::pair (100.5, 0.4244f) })
    {
        const auto samples = sine (bin, frameSize, 0.5f);
        generator.push (samples.data(), frameSize);
        generator.update();

        ASSERT_FALSE (display.spectra.empty());
        const auto& spectrum = display.spectra.back();
        EXPECT_NEAR (spectrum[100], expected, 0.001f) << bin;
        EXPECT_LT (spectrum[110], 0.0005f) << bin;
        EXPECT_LT (spectrum[90], 0.0005f) << bin;
    }
}

TEST_F (BufferGeneratorTest, MakesTheSameSpectraOfAnyBlocks)
{
    const auto samples = sine (64.0, 4 * frameSize);

    for (int block : { 1, 512, 1000, 8192 })
    {
        display.spectra.clear();

        for (int start = 0; start < (int) samples.size(); start += block)
        {
            // With blocks of 1000 the last one has only 8192 - 8 * 1000 = 192 samples. A block of
            // 8192 must give all four spectra in one update.
            generator.push (samples.data() + start, std::min (block, (int) samples.size() - start));
            generator.update();
        }

        ASSERT_EQ (display.spectra.size(), 4u) << block;

        for (auto& spectrum : display.spectra)
            EXPECT_NEAR (spectrum[64], 1.0f, 0.001f) << block;
    }
}

TEST_F (BufferGeneratorTest, MakesMoreSpectraOfTheSameSamplesWhenTheyOverlap)
{
    BufferGenerator overlapping { 11, 4 };
    overlapping.addListener (&display);

    const auto samples = sine (64.0, 2 * frameSize);
    overlapping.push (samples.data(), 2 * frameSize);
    overlapping.update();
    overlapping.removeListener (&display);

    // The first ones reach back into the silence before
    ASSERT_EQ (display.spectra.size(), 8u);

    // A spectrum is due every 2048 / 4 = 512 samples, which makes 4096 / 512 = 8. The one at index
    // 3 ends at sample 2048 and is the first without silence in it.
    for (size_t i = 3; i < 8; ++i)
        EXPECT_NEAR (display.spectra[i][64], 1.0f, 0.001f) << i;
}

TEST_F (BufferGeneratorTest, TakesTheMeanOfTwoChannels)
{
    const auto left = sine (20.0, frameSize), right = sine (200.0, frameSize);
    generator.push (left.data(), right.data(), frameSize);
    generator.update();

    ASSERT_EQ (display.spectra.size(), 1u);
    // Each sine is in one channel alone, so the mean halves it.
    EXPECT_NEAR (display.spectra[0][20], 0.5f, 0.001f);
    EXPECT_NEAR (display.spectra[0][200], 0.5f, 0.001f);
}

TEST_F (BufferGeneratorTest, AnnouncesTheSampleRateToNewListenersAndAfterChanges)
{
    generator.update();
    generator.prepare (96000.0);
    generator.update();
    // Nothing has changed since the last update, so this one mustn't announce the rate again.
    generator.update();
    EXPECT_EQ (display.announcedRates, (std::vector<double> { 44100.0, 96000.0 }));

    Display second;
    generator.addListener (&second);
    generator.update();
    generator.removeListener (&second);
    EXPECT_EQ (second.announcedRates, (std::vector<double> { 96000.0 }));
}

TEST_F (BufferGeneratorTest, DropsWhatNobodyReadsAndStartsAfresh)
{
    const auto loud = sine (30.0, frameSize), quiet = std::vector<float> (frameSize);

    // Far more than fits, while the message thread is busy
    for (int i = 0; i < 100; ++i)
        generator.push (loud.data(), frameSize);

    // Taking the listener away and adding it again must drop the backlog and also the block pushed
    // in between. Otherwise the loud sine would show up in bin 30, or there would be more than one
    // spectrum.
    generator.removeListener (&display);
    generator.push (loud.data(), frameSize);
    generator.addListener (&display);
    generator.push (quiet.data(), frameSize);
    generator.update();

    ASSERT_EQ (display.spectra.size(), 1u);
    EXPECT_EQ (display.spectra[0][30], 0.0f);
}
