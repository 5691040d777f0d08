/*
 * Plays the user's mouse on the equaliser and the envelope display and compares what they report.
 * Each fixture gives its display a known size, parameters numbered by a pattern and a window. The
 * mouse goes through the window to the display, whose gestures GestureLog turns into text; take()
 * returns that text and empties the log, so each check sees only what came since the last. Where a
 * test needs the place of a handle, the display is drawn first. The envelope's values are also run
 * through the engine's own envelope.
 */
#include "TestWidgetHost.h"
#include "TestWindow.h"

#include "instrument/dsp/Envelope.h"
#include "instrument/widgets/displays/EnvelopeComponent.h"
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

    // Each move of the mouse overwrites the value before it. The map also sorts by parameter, so
    // flush() writes 20 before 21 whichever came first.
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
        // Leaves one pixel at each edge, so a band lies at 1 + 400 * cutoff and 1 + 200 * (1 -
        // gain). The second band has 0.4 and 0.5 and is found at 161, 101, the third at 241, 101.
        display.setSize (402, 202); // with half a line around the curve

        for (int band = 0; band < 4; ++band)
        {
            // A copy, which takes effect only with setStage() below.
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
    FennikEqualizerComponent display { host, 4 };
    GestureLog log { display };
    // Comes last, so that it is gone before the display that it shows. A test may also close it
    // early or show something else in it.
    std::optional<TestWindow> window;
};

} // namespace

TEST_F (EqualiserWindow, HasHandlesThatFollowTheMouse)
{
    window->dragFromTo ({ 161, 101 }, { 201, 61 });
    // 40 of 400 pixels to the right add 0.1 to the cutoff, and 40 of 200 upwards add 0.2 to the
    // gain.
    EXPECT_EQ (log.take(), "(20 (21 20=0.500 21=0.700 20) 21)");
    display.createComponentSnapshot (display.getLocalBounds());
    EXPECT_LT (display.getStage (1).handle.centre.getDistanceFrom ({ 201, 61 }), 1.5f);

    // Beyond the edge, and a tenth as far with a key
    window->dragFromTo ({ 201, 61 }, { 201, -500 });
    // The way up is 561 pixels, almost three times the height, yet the gain stops at 1. The cutoff
    // has its gesture but no value, as the mouse stayed in its column.
    EXPECT_EQ (log.take(), "(20 (21 21=1.000 20) 21)");

    for (int key : { TestWindow::ctrl, TestWindow::shift })
    {
        window->dragFromTo ({ 241, 101 }, { 281, 101 }, key);
        // 40 pixels would be 0.1; a tenth of that takes the cutoff from 0.6 to 0.61.
        EXPECT_EQ (log.take(), "(30 (31 30=0.610 30) 31)");
        display.setParameterValue (30, 0.6f);
    }

    window->click ({ 241, 101 });
    EXPECT_EQ (log.take(), "(30 (31 30) 31)");
    window->click ({ 241, 101 }, TestWindow::ctrl);
    // Both parameters go back to their default of 0.5, but the gain is there already and reports
    // nothing.
    EXPECT_EQ (log.take(), "(30 (31 30=0.500 30) 31)");
}

TEST_F (EqualiserWindow, EndsADragWhenItCloses)
{
    auto closing = std::make_unique<FennikEqualizerComponent> (host, 4);
    GestureLog closingLog (*closing);
    auto stage = closing->getStage (3); // lies above the others
    stage.values[FilterComponent::vertical].id = 5;
    stage.values[FilterComponent::vertical].value = 0.5f;
    closing->setStage (3, stage);
    closing->setSize (402, 202);

    window.emplace (*closing);
    window->press ({ 2, 101 });
    // The button is still down while first the window and then the display go. The log outlives
    // both and has to hold the end of the gesture, or a host would wait for it.
    window.reset();
    closing.reset();
    EXPECT_EQ (closingLog.take(), "(5 5)");
}

TEST_F (EqualiserWindow, BendsABandWithAltAndLetsItsAreaBeDragged)
{
    window->dragFromTo ({ 161, 101 }, { 201, 61 }, TestWindow::alt);
    // The 40 pixels upwards are a fifth of the height and become the quality; those to the right
    // count for nothing.
    EXPECT_EQ (log.take(), "(22 22=0.200 22)");

    display.setParameterValue (31, 0.9f);
    // With a gain of 0.9 the handle is at a height of 21, so the mouse takes hold 39 pixels below
    // it, within the band's area. 20 pixels down take off 0.1.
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
    // 50 pixels lead to 0.4 + 0.125 = 0.525, and the nearest of the steps of 0.1 is 0.5.
    EXPECT_EQ (log.take(), "(20 (21 20=0.500 20) 21)");
}

namespace
{

/** An envelope of up to 8 stages. Those of stage 2 have the parameters 20 (rate), 21 (level) and 22 (bend), and so on; those of the
    whole are 1000 and up, where 0.1 is a stage.
*/
class EnvelopeWindow : public testing::Test
{
protected:
    static constexpr size_t numStages = 8;

    struct Host : TestWidgetHost
    {
        float normalisedToPlain (int, float value) const override { return 10.0f * value; }
        float plainToNormalised (int, float plain) const override { return plain / 10.0f; }
    };

    EnvelopeWindow()
    {
        // This leaves 8.5 pixels at each edge and 400 x 200 for the curve.
        display.setSize (417, 217); // with half a line and half a handle around the curve
        display.setOptions ({ true, true, true, 2 });

        for (int value = EnvelopeComponent::stageCount; value <= EnvelopeComponent::zoom; ++value)
            display.bindValue ((size_t) value, 1000 + value);

        for (size_t i = 0; i < numStages; ++i)
        {
            auto stage = display.getStage (i);

            for (size_t value = 0; value < 3; ++value)
                stage.values[value].id = (int) (10 * i + value);

            display.setStage (i, stage);
        }

        // Holds the number of the last stage, counted from 0: 3 stands for the four stages that
        // get values below.
        setMarker (EnvelopeComponent::stageCount, 3);
        setMarker (EnvelopeComponent::sustain, 1);
        setMarker (EnvelopeComponent::sustainLoopStart, 1);
        setMarker (EnvelopeComponent::releaseLoopStart, 2);

        const float rates[] { 0.4f, 0.8f, 0.6f, 0.8f }, levels[] { 1.0f, 0.5f, 0.8f, 0.0f }, bends[] { 0.5f, 0.2f, 0.7f, 0.3f };

        for (int i = 0; i < 4; ++i)
        {
            display.setParameterValue (10 * i, rates[i]);
            display.setParameterValue (10 * i + 1, levels[i]);
            display.setParameterValue (10 * i + 2, bends[i]);
        }

        window.emplace (display);
    }

    void setMarker (int value, int plain) { display.setParameterValue (1000 + value, (float) plain / 10.0f); }

    juce::Point<float> getHandle (size_t stage)
    {
        // Drawing puts the handles in their places, so without it the centre could be that of an
        // earlier state.
        display.createComponentSnapshot (display.getLocalBounds());
        return display.getStage (stage).handle.centre;
    }

    /** What the engine makes of it while the note is held, and after it */
    std::vector<float> play (int lastStage)
    {
        SampleEnvelope envelope;
        envelope.prepare (16, 1000.0f);
        envelope.setParameter (Envelope::stageCount, numStages);
        envelope.setParameter (Envelope::finalStage, (float) lastStage);
        // Holds the note at the last stage rather than at the display's own marker, so that the
        // stages before it are run through without a noteOff.
        envelope.setParameter (Envelope::sustainStage, (float) lastStage);

        for (size_t i = 0; i < numStages; ++i)
        {
            const auto& values = display.getStage (i).values;
            envelope.setParameter (Envelope::indexOf (i, Envelope::rate), values[0].value);
            envelope.setParameter (Envelope::indexOf (i, Envelope::level), values[1].value);
            // Turns the display's 0 to 1 into the engine's -1 to 1, so a bend of 0.5 becomes 0.
            envelope.setParameter (Envelope::indexOf (i, Envelope::slope), 2.0f * values[2].value - 1.0f);
        }

        envelope.noteOn (0, 0, 0, 0, 0, 0.0f, 1.0f);
        std::vector<float> result (60000);
        std::generate (result.begin(), result.end(), [&] { return envelope.processSample (0.0f); });
        return result;
    }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    Host host;
    EnvelopeComponent display { host, numStages };
    GestureLog log { display };
    std::optional<TestWindow> window;
};

} // namespace

TEST_F (EnvelopeWindow, HasHandlesThatFollowTheMouse)
{
    const auto corner = getHandle (1);
    EXPECT_NEAR (corner.x, 8.5f + 100.0f * 1.2f, 0.1f); // 100 pixels for each stage
    EXPECT_NEAR (corner.y, 108.5f, 0.1f);

    window->dragFromTo (corner, corner.translated (-30.0f, 40.0f));
    // 30 pixels to the left are 0.3 of a stage's 100, from 0.8 to 0.5. 40 downwards are 0.2 of the
    // height, from 0.5 to 0.3.
    EXPECT_EQ (log.take(), "(10 (11 10=0.500 11=0.300 10) 11)");
    EXPECT_LT (getHandle (1).getDistanceFrom (corner.translated (-30.0f, 40.0f)), 0.1f);

    // The middle of a falling curve, and of a rising one
    for (const size_t stage : { 1, 2 })
    {
        // Called only to draw, so that the handle of the bend is where the curve now runs.
        getHandle (stage);
        const auto middle = display.getStage (stage).slopeHandle.centre;
        window->dragFromTo (middle, middle.translated (0.0f, -10.0f));
        EXPECT_TRUE (log.take().startsWith (stage == 1 ? "(12 12=" : "(22 22="));
        getHandle (stage);
        EXPECT_LT (display.getStage (stage).slopeHandle.centre.getDistanceFrom (middle.translated (0.0f, -10.0f)), 0.1f) << stage;
    }
}

TEST_F (EnvelopeWindow, WritesNoValueOverAnother)
{
    display.setParameterValue (30, 0.5f);
    display.setParameterValue (32, 0.0f); // is close to the end soon
    host.parameters[32].text = "Exp 100";
    const auto end = getHandle (3), bend = display.getStage (3).slopeHandle.centre;

    // The handle of the end and what is written beside it
    const auto take = [&] (juce::Point<float> mouse)
    {
        window->moveTo (mouse);
        return display.createComponentSnapshot (juce::Rectangle<float> (80.0f, 26.0f).withPosition (end.translated (-7.0f, -13.0f)).toNearestInt());
    };

    // First the mouse is on the end's handle, then halfway to that of the bend, whose text could
    // reach into the same area. What is drawn there has to stay the same to the pixel.
    const auto alone = take (end), withBend = take ((end + bend) / 2.0f);
    int numDifferent = 0;

    for (int y = 0; y < alone.getHeight(); ++y)
        for (int x = 0; x < alone.getWidth(); ++x)
            numDifferent += alone.getPixelAt (x, y) != withBend.getPixelAt (x, y) ? 1 : 0;

    EXPECT_EQ (numDifferent, 0);
}

TEST_F (EnvelopeWindow, MovesTheStageThatASlaveStaysWith)
{
    for (const size_t stage : { 1, 2 })
    {
        // Stages 1 and 2 both follow the one before them, so a drag at stage 2 has to go back to
        // stage 0, whose parameters are 0 and 1. The dragged corner must still end under the
        // mouse.
        auto slave = display.getStage (stage);
        slave.values[EnvelopeComponent::horizontal].behaviour = slave.values[EnvelopeComponent::vertical].behaviour = EnvelopeComponent::Behaviour::slave;
        slave.values[EnvelopeComponent::horizontal].offset = 0.5f;
        display.setStage (stage, slave);
    }

    const auto corner = getHandle (2);
    window->dragFromTo (corner, corner.translated (20.0f, 40.0f));
    EXPECT_TRUE (log.take().startsWith ("(0 (1 0="));
    EXPECT_LT (getHandle (2).getDistanceFrom (corner.translated (20.0f, 40.0f)), 0.1f);
}

TEST_F (EnvelopeWindow, SoundsTheSameWithAnotherStage)
{
    const auto before = play (3);
    const auto corner = getHandle (0), next = getHandle (1), end = getHandle (3);
    // Falls between the corners of stages 0 and 1, so the new stage becomes number 1 and those
    // behind it move up by one.
    window->doubleClick ({ corner.x + 0.3f * (next.x - corner.x), 50.0f });

    // One gesture. What is held and what repeats are the same places as before.
    auto text = log.take().fromFirstOccurrenceOf ("(1000 ", true, false);
    // The last stage goes from 3 to 4, and the markers behind the new corner move along, one from
    // 1 to 2 and one from 2 to 3.
    EXPECT_TRUE (text.endsWith ("1000=0.400 1003=0.200 1005=0.300 1000)")) << text;
    EXPECT_EQ (text.retainCharacters ("()"), "()");

    const auto after = play (4);

    for (size_t i = 0; i < before.size(); i += 100)
        ASSERT_NEAR (after[i], before[i], 0.01f) << i;

    // Without it, the next stage takes its time.
    window->doubleClick (getHandle (1));
    text = log.take();
    EXPECT_TRUE (text.endsWith ("1000=0.300 1003=0.100 1005=0.200 1000)")) << text;
    // The end stays in its place only if the next stage takes over the time of the one removed.
    EXPECT_LT (getHandle (3).getDistanceFrom (end), 0.5f);

    // Two stages are the least that it may have.
    window->doubleClick (getHandle (1));
    window->doubleClick (getHandle (1));
    // The two clicks before took the last stage from 3 to 2 and to 1. This one must change
    // nothing, as 0 would leave a single stage.
    window->doubleClick (getHandle (1));
    EXPECT_EQ (display.getStage (1).values[1].value, 0.0f);
    EXPECT_FALSE (log.take().contains ("1000=0.000"));
}

TEST_F (EnvelopeWindow, EndsInSilenceAlsoWithAnotherStageBehind)
{
    window->dragFromTo (getHandle (3), getHandle (3).translated (-20.0f, -50.0f));
    EXPECT_TRUE (log.take().startsWith ("(30 30=")) << "its time alone";

    display.setParameterValue (31, 0.5f); // from an older file
    // Adds a stage 15 pixels behind the end. The old end must not keep its 0.5, nor pass it on to
    // the new one.
    window->doubleClick ({ getHandle (3).x + 15.0f, 50.0f });
    EXPECT_EQ (display.getStage (3).values[1].value, 0.0f);
    EXPECT_EQ (display.getStage (4).values[1].value, 0.0f);
}

TEST_F (EnvelopeWindow, LeadsOnToTheMouse)
{
    const juce::Point<float> mouse (getHandle (3).x + 15.0f, 50.0f);
    window->doubleClick (mouse);
    EXPECT_NEAR (getHandle (4).x, mouse.x, 0.5f);
}

TEST_F (EnvelopeWindow, LetsGoOfAStageThatIsGone)
{
    getHandle (3);
    const auto middle = display.getStage (3).slopeHandle.centre;
    window->press (middle);
    // Takes stage 3 away while its bend is held. The drag that follows may write no value, but the
    // gesture still has to end.
    setMarker (EnvelopeComponent::stageCount, 1);
    window->drag (middle.translated (0.0f, 10.0f));
    window->release();
    EXPECT_EQ (log.take(), "(32 32)");
}

TEST_F (EnvelopeWindow, ZoomsWithTheWheelAroundTheMouse)
{
    window->turnWheel ({ 100, 100 }, -1.0f);
    EXPECT_EQ (log.take(), "(1006 1006=0.500 1006)");

    window.reset();
    juce::Viewport view;
    view.setSize (400, 217);
    display.setSize (400, 217);
    // With false the view does not own the display, which remains a member of the fixture.
    view.setViewedComponent (&display, false);
    window.emplace (view);
    window->turnWheel ({ 100, 100 }, -1.0f);

    EXPECT_EQ (display.getWidth(), 1600);
    // The point under the mouse was at 100 of 400 and is at 400 of 1600 now. To keep it 100 pixels
    // from the left edge, the view has to start at 300.
    EXPECT_EQ (view.getViewPositionX(), 300);
}
