/*
 * Drags the handles of a CompressorGraph with made-up mouse events and checks the parameters they
 * set. The graph writes to a small Effect without sound, and a Host listening to that effect
 * records the gestures and changes as a string. The fixture's size ties pixels to decibels, so
 * expected values follow from the distance dragged.
 */
#include "effects/dynamics/common/CompressorGraph.h"
#include "tests/host/ScopedFolder.h"

#include <gtest/gtest.h>

#include <map>

using namespace corvane;

namespace
{

class Effect : public CorvaneAudioProcessor
{
public:
    // These are the indices of the parameters and must keep the order in which the constructor
    // declares them. Host writes the same numbers to its string.
    enum { threshold, ratio, knee };

    Effect() : CorvaneAudioProcessor (makeInfo())
    {
        declareParameter ("threshold", "Threshold", "dB", { -60.0f, 0.0f, 0.5f },      -30.0f);
        declareParameter ("ratio",     "Ratio",     "",   { 1.0f, 30.0f, 0.0f, 0.2f }, 2.0f);
        declareParameter ("knee",      "Knee",      "dB", { 0.0f, 30.0f },             0.0f);
        initialisePrograms (nullptr, 0);
    }

    void prepare (double, int) override {}
    void processBlock (RenderContext&) override {}
    juce::AudioProcessorEditor* createEditor() override    { return nullptr; }

    float get (int index) const                            { return getValue (index); }

private:
    // Static, because it runs before the base class is constructed.
    static PluginInfo makeInfo()
    {
        PluginInfo info;
        info.name = info.pluginID = "Test";
        return info;
    }
};

/** What the host is told, in order. */
struct Host : juce::AudioProcessorListener
{
    void audioProcessorParameterChanged (juce::AudioProcessor*, int index, float value) override
    {
        EXPECT_GE (value, 0.0f);
        EXPECT_LE (value, 1.0f);
        calls << index;
    }

    void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails&) override {}
    void audioProcessorParameterChangeGestureBegin (juce::AudioProcessor*, int) override  { calls << "("; }
    void audioProcessorParameterChangeGestureEnd (juce::AudioProcessor*, int) override    { calls << ")"; }

    juce::String calls;
};

// The order of the members matters: JUCE is initialised first and shut down last, the config
// folder is set before the effect is made, and the graph goes before the effect and measurers it
// was given.
struct CompressorGraphTest : testing::Test
{
    CompressorGraphTest()
    {
        // 60 dB take 120 pixels and leave a margin of 1 at each side: -60 dB is at x = 1 and 0 dB
        // at x = 121, while y runs from 0 dB at 1 down to -60 dB at 121.
        graph.setSize (122, 122);    // 2 pixels for each decibel
        effect.addListener (&host);
    }

    ~CompressorGraphTest() override  { effect.removeListener (&host); }

    // Calls the mouse methods directly, so no window is needed. The events share the place of the
    // press and count as dragged once they leave it.
    static void drag (CompressorGraph& target, juce::Point<float> from, juce::Point<float> to, juce::ModifierKeys keys = {})
    {
        const auto makeEvent = [&] (juce::Point<float> place)
        {
            return juce::MouseEvent (juce::Desktop::getInstance().getMainMouseSource(), place, keys, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f,
                                     &target, &target, {}, from, {}, 1, place != from);
        };

        target.mouseDown (makeEvent (from));
        target.mouseDrag (makeEvent (to));
        target.mouseUp (makeEvent (to));
    }

    juce::ScopedJuceInitialiser_GUI messageThread;
    const host::ScopedFolder config { "XDG_CONFIG_HOME", "graph-" };
    Effect effect;
    Host host;
    LevelMeasurer input, output;
    CompressorGraph graph { effect, GainCurve::Mode::compressor, { Effect::threshold, Effect::ratio, Effect::knee },
                            input, output };
};

} // namespace

TEST_F (CompressorGraphTest, ThresholdFollowsTheMouseInItsOwnSteps)
{
    // The handle of -30 dB is at 61, 61. Moving up by 19.4 pixels adds 9.7 dB, and -20.3 dB snaps
    // to -20.5 in steps of 0.5.
    drag (graph, { 61, 61 }, { 61, 41.6f });
    EXPECT_FLOAT_EQ (effect.get (Effect::threshold), -20.5f);
    EXPECT_TRUE (host.calls.startsWith ("(0")) << host.calls;
    EXPECT_TRUE (host.calls.endsWith ("0)")) << host.calls;
}

TEST_F (CompressorGraphTest, RatioFollowsTheCurvesEnd)
{
    // A ratio of 2 above -30 dB ends at -15 dB
    const juce::Point<float> end { 121, 31 };

    // The ratio is 30 dB divided by the rise left above the threshold: y = 41 is -20 dB, which
    // leaves 10 dB and gives 3. At y = 61 nothing is left, so the ratio stops at 30, as it does
    // further down.
    for (auto [y, ratio] : std::map<float, float> { { 1.0f, 1.0f }, { 41.0f, 3.0f }, { 61.0f, 30.0f }, { 200.0f, 30.0f } })
    {
        // The drag starts where the curve ends at a ratio of 2, so each round must begin with that
        // ratio.
        ParameterRef (effect.parameters, "ratio").setValue (2.0f);
        drag (graph, end, { 121, y });
        EXPECT_NEAR (effect.get (Effect::ratio), ratio, 0.01f) << y;
    }
}

TEST_F (CompressorGraphTest, ModifierKeysPullTheKnee)
{
    drag (graph, { 61, 61 }, { 61, 86 }, juce::ModifierKeys::shiftModifier);
    EXPECT_FLOAT_EQ (effect.get (Effect::knee), 15.0f);

    // Starts from the 15 dB of the first drag and stops at the upper limit, while the threshold
    // stays put.
    drag (graph, { 61, 61 }, { 61, 400 }, juce::ModifierKeys::shiftModifier);
    EXPECT_FLOAT_EQ (effect.get (Effect::knee), 30.0f);
    EXPECT_FLOAT_EQ (effect.get (Effect::threshold), -30.0f);
}

TEST_F (CompressorGraphTest, ExpandersAndLimitersHaveNoRatioHandle)
{
    // The expander is given a ratio parameter and still must not offer a handle for it; the
    // limiter is given none.
    CompressorGraph expander (effect, GainCurve::Mode::expander, { Effect::threshold, Effect::ratio }, input, output);
    CompressorGraph limiter (effect, GainCurve::Mode::compressor, { Effect::threshold }, input, output);

    for (auto* other : { &expander, &limiter })
    {
        other->setSize (122, 122);

        // Tries the whole right edge, wherever a ratio handle might be. The threshold's handle at
        // x = 61 is well out of reach.
        for (int y = 0; y <= 122; ++y)
            drag (*other, { 121, (float) y }, { 121, 61 });
    }

    EXPECT_EQ (host.calls, "");
}
