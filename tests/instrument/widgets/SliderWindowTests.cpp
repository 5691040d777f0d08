/*
 * Works sliders, pads and rings with a simulated mouse and checks the values they take and the
 * gestures they report. The SliderWindow fixture shows one knob for parameter 7 of a
 * TestWidgetHost in a TestWindow; events go through JUCE to the knob and come back to the fixture
 * as its listener. Pad and ring tests make their own controls and note gestures in a PadLog. Both
 * logs grow until they are taken. Tests also change host parameters and widget properties between
 * events, and the control has to notice.
 */
#include "TestWidgetHost.h"
#include "TestWindow.h"

#include "instrument/widgets/WidgetProperties.h"
#include "instrument/widgets/controls/ImageSlider.h"
#include "instrument/widgets/controls/PSlider.h"
#include "instrument/widgets/controls/XYPad.h"
#include "instrument/widgets/displays/RingComponent.h"
#include "instrument/widgets/looks/AurikLookAndFeel.h"

#include <gtest/gtest.h>

using namespace fennik;
using Style = juce::Slider::SliderStyle;

namespace
{

/** A knob of 100 x 100 pixels in a window, which writes down what it tells the host. */
class SliderWindow : public testing::Test, private juce::Slider::Listener
{
protected:
    SliderWindow()
    {
        juce::LookAndFeel::setDefaultLookAndFeel (&look);
        host.parameters[7] = { 0, 0.25f, "%", {} };
        slider.emplace (host, 7);
        slider->setSize (100, 100);
        slider->setSliderStyle (Style::RotaryVerticalDrag);
        slider->setValue (0.5);
        slider->addListener (this);
        window.emplace (*slider);
    }

    ~SliderWindow() override
    {
        // The window refers to the slider, so it goes first. JUCE keeps only a pointer to the
        // default look, which has to be let go before the member it points to is destroyed.
        window.reset();
        slider.reset();
        juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
    }

    void set (const juce::Identifier& property, const juce::var& value) { slider->getProperties().set (property, value); }

    /** The gestures since the last call: "(" and ")" around "v" for one value or several. */
    std::string takeLog() { return std::exchange (log, {}); }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikLookAndFeel look;
    TestWidgetHost host;
    std::optional<PSlider> slider;
    std::optional<TestWindow> window;

private:
    void sliderDragStarted (juce::Slider*) override { log += "("; }
    void sliderDragEnded (juce::Slider*) override { log += ")"; }

    void sliderValueChanged (juce::Slider*) override
    {
        // A drag can report many values, so those in a row become one: a press, three changes and
        // a release read "(v)".
        if (log.empty() || log.back() != 'v')
            log += "v";
    }

    std::string log;
};

TEST_F (SliderWindow, EveryEditIsOneGesture)
{
    window->dragFromTo ({ 50, 50 }, { 50, 25 });
    EXPECT_EQ (takeLog(), "(v)");
    EXPECT_NEAR (slider->getValue(), 0.6, 1.0e-6) << "JUCE turns a knob by 250 pixels from end to end";

    window->turnWheel ({ 50, 50 }, 1.0f);
    EXPECT_EQ (takeLog(), "(v)");

    slider->keyPressed (juce::KeyPress (juce::KeyPress::upKey));
    EXPECT_EQ (takeLog(), "(v)");

    // Two presses and releases leave the value alone, then the reset to the default of 0.25 is a
    // third gesture of its own.
    window->doubleClick ({ 50, 50 });
    EXPECT_EQ (takeLog(), "()()(v)");
    EXPECT_FLOAT_EQ ((float) slider->getValue(), 0.25f);

    slider->setTextBoxStyle (juce::Slider::TextBoxBelow, false, 60, 20);
    slider->showTextBox();
    auto* textBox = dynamic_cast<juce::Label*> (slider->getChildComponent (0));
    ASSERT_NE (textBox, nullptr);
    // The host reads the number at the start, so "80 %" becomes 0.8. With false, hideEditor keeps
    // the typed text instead of discarding it.
    textBox->getCurrentTextEditor()->setText ("80 %");
    textBox->hideEditor (false);
    EXPECT_EQ (takeLog(), "(v)");
    EXPECT_FLOAT_EQ ((float) slider->getValue(), 0.8f);

    window->click ({ 50, 50 }, TestWindow::alt);
    EXPECT_FLOAT_EQ ((float) slider->getValue(), 0.8f) << "only a double click resets";
}

TEST_F (SliderWindow, CtrlAndShiftMakeEveryStyleTenTimesFiner)
{
    struct Case
    {
        Style style;
        juce::Point<float> from, to;
    };

    // Straight sliders and knobs that are turned around take the value to the mouse, so these drags start at the thumb
    for (auto& c :
         { Case { Style::RotaryVerticalDrag, { 50, 90 }, { 50, 40 } }, Case { Style::LinearHorizontal, { 50, 50 }, { 80, 50 } },
           Case { Style::LinearBarVertical, { 50, 50 }, { 50, 20 } }, Case { Style::Rotary, { 50, 10 }, { 58, 10 } } })
    {
        slider->setSliderStyle (c.style);

        const auto dragBy = [&] (int keys)
        {
            slider->setValue (0.5);
            window->dragFromTo (c.from, c.to, keys);
            return slider->getValue() - 0.5;
        };

        const auto normal = dragBy (0);
        // The ratio below needs a drag that moves well. Rotary turns by about 11 degrees here: 8
        // pixels sideways, 40 above the middle.
        EXPECT_GT (normal, 0.03) << c.style;

        for (auto keys : { TestWindow::ctrl, TestWindow::shift })
            EXPECT_NEAR (dragBy (keys) / normal, 0.1, 0.01) << c.style;
    }

    slider->setValue (0.5);
    // JUCE moves a slider by 0.15 of its range for a wheel amount of 1, so 0.2 gives 0.03 and ctrl
    // leaves 0.003.
    window->turnWheel ({ 50, 50 }, 0.2f, TestWindow::ctrl);
    EXPECT_NEAR (slider->getValue(), 0.503, 1.0e-6);
}

TEST_F (SliderWindow, TheCentreHoldsOnTheWayAndBothEndsAreReached)
{
    struct Case
    {
        double centre, from;
        float pixelsUp;
        double to;
    };

    // The centre holds for a tenth of the 250 pixels, half on each side, and the rest is stretched
    // over the range. 25 pixels up are 0.1: the centre takes 0.05, and 0.05 / 0.9 is added to 0.5.
    // 25 pixels down land on 0.4, which becomes 0.4 / 0.9. No movement must leave 0.6 as it was,
    // and a centre at 0 holds nothing: 7.5 / 250 is 0.03.
    for (auto& c : { Case { 0.5, 0.5, 7.5f, 0.5 }, Case { 0.5, 0.5, 25.0f, 0.5 + 0.05 / 0.9 }, Case { 0.5, 0.5, -25.0f, 0.4 / 0.9 },
                     Case { 0.5, 0.6, 0.0f, 0.6 }, Case { 0.75, 0.75, 250.0f, 1.0 }, Case { 0.75, 1.0, -300.0f, 0.0 },
                     Case { 0.0, 0.0, 7.5f, 0.03 } })
    {
        set (WidgetProperties::center, c.centre);
        slider->setValue (c.from);
        window->dragFromTo ({ 50, 50 }, { 50, 50 - c.pixelsUp });
        EXPECT_NEAR (slider->getValue(), c.to, 1.0e-6) << c.centre << " " << c.from << " " << c.pixelsUp;
    }
}

TEST_F (SliderWindow, ABarWithMoreStepsThanPixelsIsDraggedFromItsValue)
{
    struct Case
    {
        int numSteps, from;
        float pixels;
        int lowest, highest;
    };

    slider->setSliderStyle (Style::LinearBar);

    // On 100 pixels, 50 steps go to the mouse: 60 % is step 30. With more steps than pixels a
    // press changes nothing and a drag adds to the value, so 20 pixels of 127 steps add about 10.
    // With 9998 steps the pace grows with the value: 10 pixels add 2 to 5 steps at 3, but 7 to 17
    // at 63, and 400 pixels still reach the end.
    for (auto& c : { Case { 50, 10, 0.0f, 30, 30 }, // goes to the mouse, which is at 60 %
                     Case { 127, 10, 0.0f, 10, 10 }, Case { 127, 10, 20.0f, 19, 21 }, Case { 127, 10, 250.0f, 127, 127 },
                     Case { 9998, 3, 0.0f, 3, 3 }, Case { 9998, 3, 10.0f, 5, 8 }, Case { 9998, 3, -100.0f, 0, 0 }, Case { 9998, 63, 10.0f, 70, 80 },
                     Case { 9998, 3, 400.0f, 9998, 9998 } })
    {
        host.parameters[7].numSteps = c.numSteps;
        slider->followParameter();
        slider->setValue ((double) c.from / c.numSteps);
        c.pixels == 0.0f ? window->click ({ 60, 50 }) : window->dragFromTo ({ 60, 50 }, { 60 + c.pixels, 50 });

        const auto step = juce::roundToInt (slider->getValue() * c.numSteps);
        EXPECT_GE (step, c.lowest) << c.numSteps << " " << c.from << " " << c.pixels;
        EXPECT_LE (step, c.highest) << c.numSteps << " " << c.from << " " << c.pixels;
    }

    // A turn of the wheel goes a little way, too, and a double click back to a default that is less than the least.
    host.parameters[7].defaultValue = -0.0001f;
    // The usual 0.03 for this turn of the wheel would be a jump of about 300 steps, far beyond the
    // 10 allowed.
    slider->setValue (3.0 / 9998);
    window->turnWheel ({ 50, 50 }, 0.2f);
    EXPECT_LE (juce::roundToInt (slider->getValue() * 9998), 10);
    window->doubleClick ({ 50, 50 });
    EXPECT_EQ (slider->getValue(), 0.0);
}

TEST_F (SliderWindow, TheWheelAndTheKeysGoInWholeStepsThatDragsDoNotHave)
{
    host.parameters[7].numWholeSteps = 4;

    // A whole step is 1 / 4. The wheel adds it to 0.24 without rounding to 0.25 or 0.5, and ctrl
    // makes it no finer.
    for (auto keys : { 0, (int) TestWindow::ctrl })
    {
        slider->setValue (0.24); // from a drag
        window->turnWheel ({ 50, 50 }, 0.2f, keys);
        EXPECT_NEAR (slider->getValue(), 0.49, 1.0e-6);
        window->turnWheel ({ 50, 50 }, -0.2f, keys);
        EXPECT_NEAR (slider->getValue(), 0.24, 1.0e-6);
    }

    slider->keyPressed (juce::KeyPress (juce::KeyPress::upKey));
    EXPECT_NEAR (slider->getValue(), 0.49, 1.0e-6);

    // 10 of 250 pixels are 0.04, so the drag stops between whole steps, at 0.53.
    window->dragFromTo ({ 50, 50 }, { 50, 40 });
    EXPECT_NEAR (slider->getValue(), 0.53, 1.0e-6);
}

TEST_F (SliderWindow, ASpringReturnsWithinItsGesture)
{
    set (WidgetProperties::spring, true);
    set (WidgetProperties::center, 0.5);

    window->moveTo ({ 50, 50 });
    window->press ({ 50, 50 });
    window->drag ({ 50, 0 });
    EXPECT_GT (slider->getValue(), 0.6);
    window->release();
    EXPECT_EQ (slider->getValue(), 0.5);
    // The return belongs to the drag. If it came after the end was reported, the log would read
    // "(v)v".
    EXPECT_EQ (takeLog(), "(v)");

    window->turnWheel ({ 50, 50 }, 1.0f);
    EXPECT_EQ (slider->getValue(), 0.5) << "nothing would let go of it";
}

TEST_F (SliderWindow, ThePressAsksForThePreferenceAndTheSteps)
{
    set (WidgetProperties::variableDragMode, true);
    host.controlMode = false;
    host.parameters[7].numSteps = 4;
    // Nothing but the click tells the slider of the new mode and steps, so the press has to fetch
    // them. Below, the property's 10 steps win over the host's 4.
    window->click ({ 50, 20 });
    EXPECT_EQ (slider->getSliderStyle(), Style::Rotary);
    EXPECT_EQ (slider->getInterval(), 0.25);

    host.controlMode = true;
    set (WidgetProperties::numSteps, 10);
    window->click ({ 50, 20 });
    EXPECT_EQ (slider->getSliderStyle(), Style::RotaryVerticalDrag);
    EXPECT_EQ (slider->getInterval(), 0.1);
}

TEST_F (SliderWindow, ValuesAreWrittenWithTheirUnit)
{
    host.parameters[8] = { 0, 0.0f, "", "Free" };
    EXPECT_EQ (slider->getTextFromValue (0.5), "50 %");
    EXPECT_EQ (PSlider (host, 8).getTextFromValue (0.5), "Free");
    EXPECT_EQ (PSlider (host, noParameter).getTextFromValue (0.5), "");

    // It pops up during a drag, if there is one.
    for (auto* text : { "Free", " " })
    {
        // A blank stands for no text here, because TestWidgetHost shows a number when the text is
        // empty.
        host.parameters[7] = { 0, 0.0f, "", text };
        window->press ({ 50, 50 });
        EXPECT_EQ (slider->getCurrentPopupDisplay() != nullptr, *text == 'F');
        window->release();
    }
}

TEST_F (SliderWindow, AFilmstripKnowsTheMouse)
{
    // Only its upper half is there.
    const auto makePicture = [] (juce::Colour colour)
    {
        juce::Image image (juce::Image::ARGB, 100, 100, true);
        image.clear ({ 0, 0, 100, 50 }, colour);
        return ImageSlider::Picture { image, 1.0f, {} };
    };

    ImageSlider film (host, 7);
    film.setPictures (makePicture (juce::Colours::red), makePicture (juce::Colours::lime), makePicture (juce::Colours::blue));
    film.setHitTestAlphaThreshold (128);
    film.setSize (100, 100);
    window.emplace (film);

    const auto getColour = [&] { return film.createComponentSnapshot (film.getLocalBounds()).getPixelAt (50, 20); };

    // Row 70 is clear and so below the threshold of 128: the mouse is inside the bounds but not on
    // the picture.
    window->moveTo ({ 50, 70 });
    EXPECT_EQ (getColour(), juce::Colours::red);
    window->moveTo ({ 50, 20 });
    EXPECT_EQ (getColour(), juce::Colours::lime);
    window->press ({ 50, 20 });
    EXPECT_EQ (getColour(), juce::Colours::blue);
    window->release();

    // One picture is enough.
    film.setPictures (makePicture (juce::Colours::red), {}, {});
    EXPECT_EQ (getColour(), juce::Colours::red);
    window->press ({ 50, 20 });
    EXPECT_EQ (getColour(), juce::Colours::red);
    window->release();
}

//======================================================================================================================

struct PadLog : XYPad::Listener
{
    // Each entry starts with a blank. The stream writes six digits, which hides tiny rounding
    // errors, so a quarter reads "0.25".
    void xyPadChanged (XYPad&, float x, float y) override { log << " " << x << "," << y; }
    void xyPadDragStarted (XYPad&) override { log << " ("; }
    void xyPadDragEnded (XYPad&) override { log << " )"; }

    std::string take()
    {
        const auto text = log.str();
        log.str ({});
        return text;
    }

    std::ostringstream log;
};

TEST (XYPadWindow, ADragEndsWithItsWindow)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    PadLog listener;

    for (auto isEnabled : { true, false })
    {
        XYPad pad (1, 2);
        pad.addListener (&listener);
        pad.setSize (111, 111);
        pad.setEnabled (isEnabled);

        TestWindow window (pad);
        // The window was made after the pad and so goes first, with the button still down, and the
        // pad must end its gesture by itself. The disabled pad adds nothing to the log.
        window.press ({ 50, 50 });
    }

    EXPECT_EQ (listener.take(), " ( )");
}

TEST (XYPadWindow, ThePointFollowsTheMouseAndStaysInside)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    XYPad pad (1, 2);
    PadLog listener;
    pad.addListener (&listener);
    pad.setSize (111, 111); // leaves 99.5 pixels for the point
    pad.setXPosition (0.5f);

    TestWindow window (pad);
    window.click ({ 80, 80 });
    EXPECT_EQ (listener.take(), " ( )") << "a click moves nothing";

    window.press ({ 55.5f, 55.5f });
    // The margin is (111 - 99.5) / 2 = 5.75 pixels, and 24.875 is a quarter of 99.5, so x is 0.25.
    // The top is y = 1. Far outside, the point stops at the right and bottom ends.
    window.drag ({ 5.75f + 24.875f, 5.75f });
    window.drag ({ 500, 500 });
    window.release();
    EXPECT_EQ (listener.take(), " ( 0.25,1 1,0 )");

    window.press ({ 20, 50 }, TestWindow::ctrl);
    // The last drag left x at 1. A way of 99.5 pixels would take it to 0, but ctrl makes that a
    // tenth.
    window.drag ({ 20 - 99.5f, 50 }, TestWindow::ctrl);
    EXPECT_NEAR (pad.getPosition().x, 0.9f, 1.0e-5f);
    window.release();

    pad.setSize (11, 111);
    listener.take();
    window.dragFromTo ({ 5, 50 }, { 8, 20 });
    EXPECT_EQ (listener.take(), " ( )") << "no room for a point";
}

} // namespace

TEST (RingWindow, ThePointComesToTheMouseUnlessItIsGrabbed)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    RingComponent ring (1, 2);
    PadLog listener;
    ring.addListener (&listener);
    ring.setSize (224, 224); // leaves 200 pixels for the point

    TestWindow window (ring);
    // The margin is 12 pixels, so 62 is 50 of 200: x is 0.25 and y, counted from below, 0.75.
    // Unlike the pad, a click moves this point.
    window.click ({ 62, 62 });
    EXPECT_EQ (listener.take(), " ( 0.25,0.75 )");

    // 5 pixels off the point still grab it, and the offset is kept, so 50 pixels add 0.25. If the
    // point came to the mouse, x would be 55 / 200 = 0.275.
    window.press ({ 67, 57 });
    window.drag ({ 117, 57 });
    window.release();
    EXPECT_EQ (listener.take(), " ( 0.25,0.75 0.5,0.75 )");
}

TEST (RingWindow, TheWorldChangesWithThePoint)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;

    // In the middle a tree stands in its pot, until the point goes to the right. A picture stays as it is.
    const std::tuple<RingComponent::Look, float, bool> cases[] { { RingComponent::Look::moving, 0.0f, true },
                                                                 { RingComponent::Look::moving, 1.0f, false },
                                                                 { RingComponent::Look::picture, 1.0f, true } };

    for (auto [look, x, hasTree] : cases)
    {
        RingComponent ring (1, 2);
        ring.setSize (465, 465);
        ring.setLook (look);
        ring.setXPosition (x);
        // The pixel was chosen for a ring of 465 pixels, so the two change together.
        EXPECT_EQ (ring.createComponentSnapshot (ring.getLocalBounds()).getPixelAt (228, 298).getBrightness() > 0.9f, hasTree) << x;
    }
}
