// Repairs JUCE's X11 state for a window embedded in a host's. The free functions keep nothing of
// their own: they work on JUCE's shared display connection, atoms, modifier keys and event
// callbacks. WindowEnd ends the open modal components when constructed and brings some of them
// back when destroyed, so its scope must enclose the closing of the window.
#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "HostWindow.h"

#include "DisplayErrors.h"

#include <juce_gui_basics/juce_gui_basics.h>
#include <juce_events/native/juce_linux_EventLoopInternal.h>

namespace corvane
{

void prepareDisplay()
{
    auto* windows = juce::XWindowSystem::getInstance();
    auto* display = windows->getDisplay();

    if (display == nullptr || ! ignoreErrors (display))
        return;

    for (auto* name : { "WM_PROTOCOLS", "WM_TAKE_FOCUS", "WM_DELETE_WINDOW", "_NET_WM_PING", "WM_CHANGE_STATE", "WM_STATE",
                        "_NET_WM_WINDOW_TYPE", "_NET_WM_STATE", "_NET_WM_STATE_HIDDEN" })
        XInternAtom (display, name, False);

    // JUCE keeps the atoms that it looked up earlier, so they are read again, which helps only
    // once the names above exist.
    const_cast<juce::XWindowSystemUtilities::Atoms&> (windows->getAtoms()) = juce::XWindowSystemUtilities::Atoms (display);
}

WindowEnd::WindowEnd (const juce::Component* window)
{
    while (juce::Component::SafePointer modal = juce::Component::getCurrentlyModalComponent())
    {
        if (window != nullptr && window->isParentOf (modal))
            modal->inputAttemptWhenModal(); // as after a press beside it
        else if (! modal->isOnDesktop())
            textsElsewhere.push_back (modal);

        // The call above may have deleted the component, which the SafePointer then shows as null.
        if (modal != nullptr)
            modal->exitModalState (0);
    }
}

WindowEnd::~WindowEnd()
{
    // They were collected from the topmost down, so going backwards restores their order; false
    // leaves the keyboard where it is.
    for (auto text = textsElsewhere.rbegin(); text != textsElsewhere.rend(); ++text)
        if (*text != nullptr)
            (*text)->enterModalState (false);
}

void noticeButtonThatCameUp()
{
    auto& keys = juce::ModifierKeys::currentModifiers;
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();

    if (! keys.isAnyMouseButtonDown() || display == nullptr)
        return;

    ::Window root = 0, child = 0;
    int x = 0, y = 0;
    unsigned int state = 0;
    ::XEvent unused;
    auto isKnownSoon = false;
    const auto look = [] (::Display*, ::XEvent* event, ::XPointer found) -> Bool
    {
        *reinterpret_cast<bool*> (found) |= event->type == ButtonRelease;
        // Refusing each event makes XCheckIfEvent look through the whole queue and remove nothing.
        return False;
    };

    {
        const juce::XWindowSystemUtilities::ScopedXLock lock;
        // Comes first, because waiting for the answer also reads the events sent before it: a
        // release among them is then in the queue, and JUCE will handle it itself.
        XQueryPointer (display, DefaultRootWindow (display), &root, &child, &x, &y, &x, &y, &state);
        XCheckIfEvent (display, &unused, look, reinterpret_cast<::XPointer> (&isKnownSoon));
    }

    if ((state & (Button1Mask | Button2Mask | Button3Mask)) != 0 || isKnownSoon)
        return;

    // Outside of the window, so that the release doesn't click the button that was pressed.
    const juce::Point<float> besideTheWindow { -100.0f, -100.0f };
    const auto* pressed = juce::Desktop::getInstance().getMainMouseSource().getComponentUnderMouse();
    keys = keys.withoutMouseButtons();

    if (auto* peer = pressed != nullptr ? pressed->getPeer() : juce::ComponentPeer::getPeer (0))
        peer->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse, besideTheWindow, keys, juce::MouseInputSource::defaultPressure,
                                juce::MouseInputSource::defaultOrientation, juce::Time::currentTimeMillis());
}

void handleEventsThatWereRead()
{
    for (auto source : juce::LinuxEventLoopInternal::getRegisteredFds())
        juce::LinuxEventLoopInternal::invokeEventLoopCallbackForFd (source);
}

} // namespace corvane
