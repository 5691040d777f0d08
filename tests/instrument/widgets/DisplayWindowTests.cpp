#include "TestWidgetHost.h"
#include "TestWindow.h"

#include "instrument/widgets/displays/FilterDisplays.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

/** Writes down the gestures: (3 begins that of parameter 3, 3=0.25 sets its value, and 3) ends it. Of several values in a row the last is kept. */
class GestureLog : private StageDisplayComponent::Listener
{
public:
    explicit GestureLog (StageDisplayComponent& display) { display.addListener (this); }

    juce::String take()
    {
        flush();
        return std::exchange (text, {}).trim();
    }

private:
    void displayGestureBegan (GlobalParameterId id) override
    {
        flush();
        text << "(" << id << " ";
    }

    void displayValueChanged (GlobalParameterId id, float value) override { values[id] = value; }

    void displayGestureEnded (GlobalParameterId id) override
    {
        flush();
        text << id << ") ";
    }

    void flush()
    {
        for (auto [id, value] : std::exchange (values, {}))
            text << id << "=" << juce::String (value, 3) << " ";
    }

    juce::String text;
    std::map<GlobalParameterId, float> values;
};

/** An equaliser of 400 x 200 pixels. Each band has three parameters: its cutoff is 10, 20, 30 or 40, then come gain and quality. */
class EqualiserWindow : public testing::Test
{
protected:
    EqualiserWindow()
    {
        display.setSize (402, 202); // with half a line around the curve

        for (int band = 0; band < 4; ++band)
        {
            auto stage = display.getStage ((size_t) band);

            for (int value = 0; value < 3; ++value)
            {
                stage.values[(size_t) value].id = 10 * (band + 1) + value;
                host.parameters[10 * (band + 1) + value].defaultValue = 0.5f;
            }

            display.setStage ((size_t) band, stage);
            display.setParameterValue (10 * (band + 1), 0.2f * (float) (band + 1));
            display.setParameterValue (10 * (band + 1) + 1, 0.5f);
        }

        window.emplace (display);
    }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    TestWidgetHost host;
    FennikEqualizerComponent display { host };
    GestureLog log { display };
    std::optional<TestWindow> window;
};

} // namespace

TEST_F (EqualiserWindow, HasHandlesThatFollowTheMouse)
{
    window->dragFromTo ({ 161, 101 }, { 201, 61 });
    EXPECT_EQ (log.take(), "(20 (21 20=0.500 21=0.700 20) 21)");
    display.createComponentSnapshot (display.getLocalBounds());
    EXPECT_LT (display.getStage (1).handle.centre.getDistanceFrom ({ 201, 61 }), 1.5f);

    // Beyond the edge, and a tenth as far with a key
    window->dragFromTo ({ 201, 61 }, { 201, -500 });
    EXPECT_EQ (log.take(), "(20 (21 21=1.000 20) 21)");

    for (int key : { TestWindow::ctrl, TestWindow::shift })
    {
        window->dragFromTo ({ 241, 101 }, { 281, 101 }, key);
        EXPECT_EQ (log.take(), "(30 (31 30=0.610 30) 31)");
        display.setParameterValue (30, 0.6f);
    }

    window->click ({ 241, 101 });
    EXPECT_EQ (log.take(), "(30 (31 30) 31)");
    window->click ({ 241, 101 }, TestWindow::ctrl);
    EXPECT_EQ (log.take(), "(30 (31 30=0.500 30) 31)");
}

TEST_F (EqualiserWindow, BendsABandWithAltAndLetsItsAreaBeDragged)
{
    window->dragFromTo ({ 161, 101 }, { 201, 61 }, TestWindow::alt);
    EXPECT_EQ (log.take(), "(22 22=0.200 22)");

    display.setParameterValue (31, 0.9f);
    window->dragFromTo ({ 241, 60 }, { 241, 80 });
    EXPECT_EQ (log.take(), "(30 (31 31=0.800 30) 31)");

    // Nothing is there, and a disabled display stays as it is.
    window->dragFromTo ({ 241, 160 }, { 241, 80 });
    display.setEnabled (false);
    window->dragFromTo ({ 161, 101 }, { 201, 61 });
    EXPECT_EQ (log.take(), "");
}

TEST_F (EqualiserWindow, KeepsToAParametersSteps)
{
    host.parameters[20].numSteps = 10;
    window->dragFromTo ({ 161, 101 }, { 211, 101 });
    EXPECT_EQ (log.take(), "(20 (21 20=0.500 20) 21)");
}
