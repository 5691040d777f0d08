#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** Shows a control in a window of its own and works it with a mouse that takes the same way through JUCE as a real one.
    Positions are the control's. It needs a display, so such tests are in files called ...WindowTests.cpp.
*/
class TestWindow
{
public:
    static constexpr auto ctrl = juce::ModifierKeys::ctrlModifier, shift = juce::ModifierKeys::shiftModifier,
                          alt = juce::ModifierKeys::altModifier;

    explicit TestWindow (juce::Component& controlToShow) : control (controlToShow)
    {
        window.setBounds (100, 100, control.getRight(), control.getBottom());
        window.addAndMakeVisible (control);
        window.addToDesktop (0);
        window.setVisible (true);
    }

    void moveTo (juce::Point<float> position, int keys = 0)
    {
        time += 1000;
        send (position, keys);
    }

    void press (juce::Point<float> position, int keys = 0)
    {
        send (position, keys);
        button = juce::ModifierKeys::leftButtonModifier;
        send (position, keys);
    }

    void drag (juce::Point<float> position, int keys = 0) { send (position, keys); }

    void release (int keys = 0)
    {
        button = 0;
        send (last, keys);
    }

    /** A press, a drag over half the way and over all of it, and the release. */
    void dragFromTo (juce::Point<float> from, juce::Point<float> to, int keys = 0)
    {
        moveTo (from);
        press (from, keys);
        drag ((from + to) / 2.0f, keys);
        drag (to, keys);
        release (keys);
    }

    void click (juce::Point<float> position, int keys = 0)
    {
        moveTo (position);
        press (position, keys);
        release (keys);
    }

    void rightClick (juce::Point<float> position)
    {
        moveTo (position);
        button = juce::ModifierKeys::rightButtonModifier;
        send (position, 0);
        release();
    }

    void doubleClick (juce::Point<float> position)
    {
        click (position);
        press (position);
        release();
    }

    void turnWheel (juce::Point<float> position, float amount, int keys = 0)
    {
        moveTo (position, keys);

        juce::MouseWheelDetails wheel {};
        wheel.deltaY = amount;
        window.getPeer()->handleMouseWheel (juce::MouseInputSource::mouse, toWindow (position), time += 20, wheel);
    }

private:
    juce::Point<float> toWindow (juce::Point<float> position) const { return window.getLocalPoint (&control, position); }

    void send (juce::Point<float> position, int keys)
    {
        last = position;
        juce::ModifierKeys::currentModifiers = juce::ModifierKeys (keys | button);
        window.getPeer()->handleMouseEvent (juce::MouseInputSource::mouse, toWindow (position),
                                            juce::ModifierKeys::currentModifiers, 0.0f, 0.0f, time += 20);
    }

    juce::Component& control;
    juce::Component window;
    juce::Point<float> last;
    juce::int64 time = 0;
    int button = 0;
};
