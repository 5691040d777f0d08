/*
 * Paints the meter, the spectrum analyser and the audio thumbnail into images off the screen and
 * checks which pixels they covered, and reads a fade timer while it runs. The fixture keeps JUCE's
 * GUI alive for a test, sine makes the signals, and findPainted turns a strip of a snapshot into a
 * range of pixels. The analyser, the thumbnail and the timer get on only while messages are
 * handled, so their tests poll with a limit of 5000 rather than look once.
 */
#include "effects/editor/GainMeter.h"
#include "effects/editor/InteractionTimer.h"
#include "effects/editor/LiveAudioThumbnail.h"
#include "effects/editor/PluginLookAndFeel.h"
#include "effects/editor/Spectroscope.h"
#include "tests/platform/MessageLoop.h"

#include <gtest/gtest.h>

using namespace corvane;

namespace
{

constexpr double sampleRate = 44100.0;

struct Displays : testing::Test
{
    juce::ScopedJuceInitialiser_GUI messageThread;
};

/** The pixels of a row or a column that a component painted in this colour, whatever their alpha. */
juce::Range<int> findPainted (juce::Component& component, juce::Rectangle<int> strip, int minimumAlpha)
{
    const auto image = component.createComponentSnapshot (component.getLocalBounds());
    auto first = -1, last = -1;

    for (auto y = strip.getY(); y < strip.getBottom(); ++y)
        for (auto x = strip.getX(); x < strip.getRight(); ++x)
            if (image.getPixelAt (x, y).getAlpha() >= minimumAlpha)
            {
                // A strip is one pixel wide or high, so one of the two offsets is 0 and the larger
                // is the position along it.
                last = juce::jmax (x - strip.getX(), y - strip.getY());
                first = first < 0 ? last : first;
            }

    // With nothing painted this is { -1, 0 }; a negative start is how the thumbnail test knows
    // that it has to wait.
    return { first, last + 1 };
}

float sine (int sample, double frequency)
{
    return (float) std::sin (juce::MathConstants<double>::twoPi * frequency * sample / sampleRate);
}

} // namespace

TEST_F (Displays, MetersGrowFromTheirOrigin)
{
    using Mode = GainMeter::Mode;

    struct Case
    {
        Mode mode;
        bool isUpright;
        float level;
        int start, end;    // pixels of 100, from the top or from the left
    };

    // Level 7 stops at the full length. Gain reduction fills from the other end by what is missing
    // from 1, so 0.7 gives 30 pixels, and bipolar grows from the middle: 0.75 upright covers 25 to
    // 50.
    for (auto c : { Case { Mode::level, true, 0.25f, 75, 100 },           Case { Mode::level, false, 0.25f, 0, 25 },
                    Case { Mode::level, true, 7.0f, 0, 100 },             Case { Mode::gainReduction, true, 0.7f, 0, 30 },
                    Case { Mode::gainReduction, false, 0.7f, 70, 100 },   Case { Mode::bipolar, true, 0.75f, 25, 50 },
                    Case { Mode::bipolar, true, 0.25f, 50, 75 },          Case { Mode::bipolar, false, 0.75f, 50, 75 } })
    {
        GainMeter meter ([=] { return c.level; }, { 0.0f, 1.0f }, c.mode);
        meter.setSize (c.isUpright ? 10 : 100, c.isUpright ? 100 : 10);
        // The snapshot of an opaque component has no transparency, and findPainted would take the
        // whole strip as painted.
        meter.setOpaque (false);

        const juce::Rectangle<int> column (5, 0, 1, 100), row (0, 5, 100, 1);
        EXPECT_EQ (findPainted (meter, c.isUpright ? column : row, 128), juce::Range<int> (c.start, c.end)) << c.level << (c.isUpright ? " upright" : " flat");
    }
}

TEST_F (Displays, AnalyserShowsASineWhereItIs)
{
    BufferGenerator generator (11);
    Spectroscope scope (generator);
    SpectrumScale scale;
    scale.minDb = -60.0f;
    scale.maxDb = 0.0f;
    scope.setSize (600, 300);
    scope.setScale (scale);
    scope.setColour (Spectroscope::lineColourId, juce::Colours::white);

    // Exactly on a bin, at -12 dB
    std::vector<float> samples;

    // 100 whole periods fit into 2048 samples, so the same block can be pushed again and again
    // without a jump at the seam.
    for (int i = 0; i < 2048; ++i)
        samples.push_back (0.25119f * sine (i, 100.0 * sampleRate / 2048.0));

    juce::Point<int> peak;

    const auto findPeak = [&]
    {
        generator.push (samples.data(), 2048); // Peaks fall with time.
        generator.update();
        const auto image = scope.createComponentSnapshot (scope.getLocalBounds());

        // Rows are searched from the top, so the first pixel found is the highest. The origin
        // stands for "not found yet".
        for (int y = 0; y < 300 && peak.isOrigin(); ++y)
            for (int x = 0; x < 600 && peak.isOrigin(); ++x)
                if (image.getPixelAt (x, y).getAlpha() > 128)
                    peak = { x, y };

        return ! peak.isOrigin();
    };

    // 2153 Hz of 20 to 20000 on 600 pixels, 12 of 60 dB on 300
    EXPECT_TRUE (runMessageLoopUntil (5000, findPeak));
    // The frequency axis is logarithmic: ln (2153 / 20) / ln (1000) is 0.677, times 600 pixels
    // 406.
    EXPECT_NEAR (peak.x, 406, 2);
    EXPECT_NEAR (peak.y, 60, 5);
}

TEST_F (Displays, ThumbnailScrollsWithTheOutput)
{
    LiveAudioThumbnail thumbnail (2, 44100);
    thumbnail.setSize (441, 100);
    thumbnail.setColour (PluginLookAndFeel::thumbnailColourId, juce::Colours::white);

    juce::AudioBuffer<float> block (2, 4410);
    // A new AudioBuffer is not zeroed, and the second channel is never written below.
    block.clear();

    for (int i = 0; i < 4410; ++i)
        block.setSample (0, i, sine (i, 1000.0));

    thumbnail.push (block);
    block.clear();
    thumbnail.push (block);

    // A tenth of a second of sound, then one of silence: the upper row alone, up to its margins of 3 pixels
    const auto findWave = [&] { return findPainted (thumbnail, { 0, 10, 441, 1 }, 128); };
    runMessageLoopUntil (5000, [&] { return findWave().getStart() >= 0; });
    // 44100 samples on 441 pixels are 100 to a pixel, so each block takes 44: silence the last 44,
    // the sound the 44 before them.
    EXPECT_EQ (findWave(), juce::Range<int> (441 - 88, 441 - 44));
    EXPECT_EQ (findPainted (thumbnail, { 441 - 60, 0, 1, 100 }, 128), juce::Range<int> (3, 47));
}

TEST_F (Displays, FadesGoOnFromWhereTheyAre)
{
    InteractionTimer timer;
    timer.setLevelForState (2, 3.0f);
    timer.setInteractionTime (5.0f);

    timer.changeState (1);
    EXPECT_TRUE (timer.isInTransition());
    EXPECT_TRUE (runMessageLoopUntil (5000, [&] { return timer.getValue() > 0.01f; }));
    const auto onItsWay = timer.getValue();
    EXPECT_LT (onItsWay, 0.5f);

    // A new target in mid-fade has to start from the present value; a jump to either end of the
    // old fade would show here.
    timer.changeState (2);
    EXPECT_NEAR (timer.getValue(), onItsWay, 0.3f);

    timer.completeTransition();
    EXPECT_FALSE (timer.isInTransition());
    EXPECT_EQ (timer.getValue(), 3.0f);
}
