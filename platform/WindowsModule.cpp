// JUCE's module of windows. Where nobody asks for a display, JUCE would take the first one, which may be somebody's desktop: when he
// logs out there, the host ends, and what it renders. And of two plug-ins' windows, each inside of one of the host's, it would take one for
// covered by the other: the wheel would turn a knob in the window that was clicked last, wherever the pointer is.

#include <clocale>
#include <cstdlib>
#include <stdlib.h>

#include <X11/Xlib.h>

/** JUCE asks for nothing but the display. */
static const char* getDisplayName (const char* variable)
{
    const auto* name = std::getenv (variable);
    return name != nullptr && *name != 0 ? name : ":none";
}

/** JUCE asks for the user's locale, "", before it takes for UTF-8 what X tells of a typed letter. A host may run in one of another
    encoding, or in none.
*/
static char* setLocaleOfKeys (int category, const char* name)
{
    auto* const found = name != nullptr && *name == 0 ? std::setlocale (category, "C.UTF-8") : nullptr;
    return found != nullptr ? found : std::setlocale (category, name);
}

/** To be told of each event before JUCE handles it. */
static void putWindowUnderPointerInFront (const ::XEvent&);

#define xNextEvent(display, event) xNextEvent (display, event); putWindowUnderPointerInFront (*(event))
#define getenv getDisplayName
#define setlocale setLocaleOfKeys
#include <juce_gui_basics/juce_gui_basics.cpp>

static void putWindowUnderPointerInFront (const ::XEvent& event)
{
    const auto isWheel = event.type == ButtonPress && event.xbutton.button >= Button4;
    const auto isPointer = event.type == EnterNotify || event.type == MotionNotify;

    // While something is open, JUCE would raise its window again. The wheel ends the typing in another window, as a press does.
    if (! isWheel && (! isPointer || juce::Component::getCurrentlyModalComponent() != nullptr))
        return;

    auto* peer = dynamic_cast<juce::LinuxComponentPeer*> (juce::getPeerFor (event.xany.window));
    const auto& desktop = juce::Desktop::getInstance();

    if (peer != nullptr && peer->getParentWindow() != 0 && desktop.getComponent (desktop.getNumComponents() - 1) != &peer->getComponent())
        peer->handleBroughtToFront();
}
