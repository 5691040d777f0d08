#include "KeyboardAfterClicks.h"

namespace corvane
{

KeyboardAfterClicks::KeyboardAfterClicks (juce::Component& pluginWindow) : window (pluginWindow)
{
    window.addMouseListener (this, true);
    juce::Desktop::getInstance().addFocusChangeListener (this);
}

KeyboardAfterClicks::~KeyboardAfterClicks()
{
    juce::Desktop::getInstance().removeFocusChangeListener (this);
    window.removeMouseListener (this);
}

juce::Component* KeyboardAfterClicks::findFocused() const
{
    auto* focused = juce::Component::getCurrentlyFocusedComponent();
    return window.isParentOf (focused) ? focused : nullptr;
}

void KeyboardAfterClicks::mouseDown (const juce::MouseEvent& event)
{
    const auto* previous = owner.getComponent();
    owner = findFocused();

    // JUCE leaves it where it was when that lies beside what was clicked.
    if (owner != nullptr && owner == previous && owner != event.eventComponent && ! owner->isParentOf (event.eventComponent))
    {
        owner = nullptr;
        window.grabKeyboardFocus();
    }

    timeOfClick = juce::Time::getMillisecondCounter();
    startTimer (20);
    keepWithOwner();
}

void KeyboardAfterClicks::mouseUp (const juce::MouseEvent&)    { globalFocusChanged (nullptr); }

void KeyboardAfterClicks::globalFocusChanged (juce::Component*)
{
    if (auto* focused = findFocused())
        owner = focused;

    keepWithOwner();
}

void KeyboardAfterClicks::timerCallback()
{
    if (isAfterClick())
        keepWithOwner();
    else
        stopTimer();
}

/** By the clock: in some hosts the timer seldom runs. */
bool KeyboardAfterClicks::isAfterClick() const
{
    constexpr juce::uint32 duration = 300;
    return isTimerRunning() && juce::Time::getMillisecondCounter() - timeOfClick < duration;
}

void KeyboardAfterClicks::keepWithOwner()
{
    auto* peer = window.getPeer();

    if (! isAfterClick() || owner == nullptr || ! owner->isShowing() || peer == nullptr)
        return;

    if (peer->isFocused() && peer->getLastFocusedSubcomponent() == owner)
        return;

    // This is when the peer notes who is to have the keyboard as soon as it is back.
    peer->handleFocusLoss();
    owner->grabKeyboardFocus();
}

} // namespace corvane
