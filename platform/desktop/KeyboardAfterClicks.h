#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Sees to it that the keyboard goes where a click in a plug-in's window has brought it: to the text that it has reached or opened,
    or to nobody in the window when it has reached neither.

    Most window managers give the keyboard to the host's window at each click. When JUCE has it back, it passes it on to the widget that
    had it before the click; and when the window manager is the slower one, it loses it without a word.
*/
class KeyboardAfterClicks : private juce::MouseListener, private juce::FocusChangeListener, private juce::Timer
{
public:
    /** The window gives the keyboard back to the host when it gets it for itself. */
    explicit KeyboardAfterClicks (juce::Component& window);
    ~KeyboardAfterClicks() override;

    /** Takes the keyboard back from the host's window if a click has just given it to a widget. To be called as soon as one has lost it:
        a text that notices closes its field.
    */
    void keepWithOwner();

private:
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void globalFocusChanged (juce::Component*) override;
    void timerCallback() override;

    juce::Component* findFocused() const;
    bool isAfterClick() const;

    juce::Component& window;
    juce::Component::SafePointer<juce::Component> owner; ///< of the keyboard since the last click
    juce::uint32 timeOfClick = 0;
};

} // namespace corvane
