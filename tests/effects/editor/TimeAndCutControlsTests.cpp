/*
 * Sets the sliders inside the delay knob and the low and high cut control as a user would, and
 * checks which parameters of a TestProcessor change and how. The inner controls are found by their
 * type, and notifications are sent synchronously, so results can be read on the next line without
 * a message loop.
 */
#include "TestProcessor.h"

#include "effects/editor/DelayKnobComponent.h"
#include "effects/editor/LowHiCutSlider.h"

#include <gtest/gtest.h>

using namespace corvane;

namespace
{

// Looks at direct children only and takes the first of that type. It throws if there is none, so
// the reference is valid.
template <typename Type>
Type& findChild (juce::Component& parent)
{
    for (auto* child : parent.getChildren())
        if (auto* found = dynamic_cast<Type*> (child))
            return *found;

    throw std::runtime_error ("there is no such child");
}

/** Counts gestures for each parameter. */
struct Gestures : juce::AudioProcessorListener
{
    void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override {}
    void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails&) override {}
    void audioProcessorParameterChangeGestureBegin (juce::AudioProcessor*, int index) override { ++begun[index]; }
    void audioProcessorParameterChangeGestureEnd (juce::AudioProcessor*, int index) override { ++ended[index]; }

    // A parameter without a gesture has no entry, so comparing whole maps also shows that no other
    // parameter was touched.
    std::map<int, int> begun, ended;
};

class TimeAndCutControls : public testing::Test
{
protected:
    const juce::ScopedJuceInitialiser_GUI juce;
};

} // namespace

TEST_F (TimeAndCutControls, TheDelayKnobFindsTheNearestNote)
{
    // In the order of the list below, as these are the indices of the parameters.
    enum { sync, note, factor, time };
    TestProcessor processor ({ { "sync", { 0.0f, 1.0f, 1.0f }, 1.0f }, { "note", { 0.0f, 3.0f, 1.0f }, 1.0f },
                               { "factor", { 0.5f, 2.0f }, 1.0f }, { "time", { 0.0f, 1000.0f }, 250.0f } });
    auto wholeNote = 2.0; // 120 beats a minute in 4/4
    DelayKnobComponent component (processor, { sync, note, factor, time }, [&] { return wholeNote; });
    auto& knob = findChild<juce::Slider> (component);

    // From half a sixteenth to two halves: 0.0625 s to 2 s
    EXPECT_NEAR (knob.getValue(), (0.5 - 0.0625) / 1.9375, 1e-6);

    // A whole note of 2 s makes the notes 1, 0.5, 0.25 and 0.125 s for 0 to 3. 0.3 s is thus 1.2
    // times note 2. 0.7 s would also be 1.4 times note 1, but 0.7 times note 0 is expected, a
    // factor nearer to 1.
    struct { double seconds; float note, factor; } const cases[] {
        { 0.0625, 3, 0.5f }, { 0.125, 3, 1.0f }, { 0.3, 2, 1.2f }, { 0.5, 1, 1.0f }, { 0.7, 0, 0.7f }, { 2.0, 0, 2.0f },
    };

    for (auto& expected : cases)
    {
        knob.setValue ((expected.seconds - 0.0625) / 1.9375, juce::sendNotificationSync);
        EXPECT_EQ (processor.get (note), expected.note) << expected.seconds;
        EXPECT_NEAR (processor.get (factor), expected.factor, 1e-5) << expected.seconds;
    }

    // While synced, the knob leaves the free time alone.
    EXPECT_EQ (processor.get (time), 250.0f);

    // Leaves a factor of 1.2, so that the choice from the list has something to reset.
    knob.setValue ((0.3 - 0.0625) / 1.9375, juce::sendNotificationSync);
    findChild<juce::ComboBox> (component).setSelectedItemIndex (3, juce::sendNotificationSync);
    EXPECT_EQ (processor.get (note), 3.0f);
    EXPECT_EQ (processor.get (factor), 1.0f) << "a note from the list is a whole one";
}

TEST_F (TimeAndCutControls, TheDelayKnobTellsTheTimeThatIsHeard)
{
    TestProcessor processor ({ { "sync", { 0.0f, 1.0f, 1.0f }, 1.0f }, { "note", { 0.0f, 3.0f, 1.0f }, 3.0f },
                               { "factor", { 0.5f, 2.0f }, 1.0f }, { "time", { 60.0f, 5000.0f }, 500.0f } });

    // Note 3 is a sixteenth: 2 s give 125 ms. 0.8 s would give 50 and 100 s 6250 ms, but the label
    // stops at the 60 and 5000 of the time parameter.
    for (auto [wholeNote, text] : { std::pair { 2.0, "125.0 ms" }, { 0.8, "60.0 ms" }, { 100.0, "5000.0 ms" } })
    {
        // A lambda cannot capture a structured binding before C++20, hence the copy.
        const auto seconds = wholeNote;
        DelayKnobComponent component (processor, { 0, 1, 2, 3 }, [=] { return seconds; });
        EXPECT_EQ (findChild<ParamLabel> (component).getText(), text);
    }
}

TEST_F (TimeAndCutControls, TheDelayKnobSurvivesAnyTempo)
{
    TestProcessor processor ({ { "sync", { 0.0f, 1.0f, 1.0f }, 1.0f }, { "note", { 0.0f, 3.0f, 1.0f }, 0.0f },
                               { "factor", { 0.5f, 2.0f }, 1.0f }, { "time", { 0.0f, 1000.0f }, 250.0f } });

    // From no length at all to an absurd one; the knob has to stay between 0 and 1, and the factor
    // it writes has to be a finite number.
    for (auto wholeNote : { 0.0, 0.001, 160.0, 1.0e9 })
    {
        DelayKnobComponent component (processor, { 0, 1, 2, 3 }, [=] { return wholeNote; });
        component.setSize (200, 200);
        auto& knob = findChild<juce::Slider> (component);
        EXPECT_TRUE (knob.getValue() >= 0.0 && knob.getValue() <= 1.0) << wholeNote;
        knob.setValue (0.6, juce::sendNotificationSync);
        EXPECT_TRUE (std::isfinite (processor.get (2))) << wholeNote;
    }
}

TEST_F (TimeAndCutControls, AThumbMovesItsOwnParameter)
{
    TestProcessor processor ({ { "low", { 20.0f, 20000.0f, 0.0f, 0.3f }, 20.0f }, { "high", { 20.0f, 20000.0f, 0.0f, 0.3f }, 20000.0f } });
    Gestures gestures;
    processor.addListener (&gestures);

    LowHiCutSlider component ("Filter", processor, 0, 1);
    auto& slider = findChild<juce::Slider> (component);
    slider.setMinValue (0.4, juce::sendNotificationSync);
    slider.onDragEnd();
    // A change reported after the end of the drag must not open a second gesture; the count below
    // stays at one.
    slider.onValueChange(); // comes late

    // The skew of 0.3 bends the range: 0.4 to the power of 1 / 0.3 is about 0.047, which makes
    // some 962 of 20 to 20000.
    EXPECT_NEAR (processor.get (0), 20.0 + 19980.0 * std::pow (0.4, 1.0 / 0.3), 0.5);
    EXPECT_EQ (processor.get (1), 20000.0f);
    EXPECT_EQ (gestures.begun, (std::map<int, int> { { 0, 1 } }));
    EXPECT_EQ (gestures.ended, gestures.begun);
    // The listener is destroyed before the processor, which must not keep a pointer to it.
    processor.removeListener (&gestures);
}
