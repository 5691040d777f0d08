#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "HostKeyboard.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace corvane
{

namespace
{

::Window getParent (::Display* display, ::Window window)
{
    ::Window root = 0, parent = 0, *children = nullptr;
    unsigned int numChildren = 0;

    if (XQueryTree (display, window, &root, &parent, &children, &numChildren) == 0)
        return 0;

    if (children != nullptr)
        XFree (children);

    return parent == root ? 0 : parent;
}

/** Window managers mark the windows that they know, which are those that can have the keyboard. */
bool isKnownToWindowManager (::Display* display, ::Window window)
{
    const auto state = XInternAtom (display, "WM_STATE", True);
    ::Atom type = 0;
    int format = 0;
    unsigned long numItems = 0, numBytesLeft = 0;
    unsigned char* data = nullptr;

    if (state == 0 || XGetWindowProperty (display, window, state, 0, 0, False, AnyPropertyType,
                                          &type, &format, &numItems, &numBytesLeft, &data) != 0)
        return false;

    if (data != nullptr)
        XFree (data);

    return type != 0;
}

/** The window around this one that the window manager knows, or the outermost one. */
::Window findHost (::Display* display, ::Window window)
{
    auto host = window;

    for (; window != 0 && ! isKnownToWindowManager (display, host); window = getParent (display, window))
        host = window;

    return host;
}

/** The first one inside of the host's; 0 when there is none. */
::Window findWindowOfOurs (::Display* display, ::Window host)
{
    for (int i = 0; i < juce::ComponentPeer::getNumPeers(); ++i)
        if (const auto own = (::Window) juce::ComponentPeer::getPeer (i)->getNativeHandle(); findHost (display, own) == host)
            return own;

    return 0;
}

/** The host's window around the component's; 0 when there is none. */
::Window findHostOf (::Display* display, const juce::Component& component)
{
    const auto* peer = component.getPeer();

    if (peer == nullptr || display == nullptr)
        return 0;

    const auto own = (::Window) peer->getNativeHandle();
    const auto parent = isKnownToWindowManager (display, own) ? 0 : getParent (display, own);
    return parent != 0 ? findHost (display, parent) : 0;
}

/** The keys that the host believes to be down. While a key is, it isn't sent again: some hosts send back what they get. */
std::vector<::KeyCode> sentKeys;

/** X's numbers, whose names JUCE takes for itself */
enum class KeyEvent
{
    pressed = 2,
    released
};

unsigned int getMask (juce::ModifierKeys keys)
{
    return (keys.isShiftDown() ? ShiftMask : 0) | (keys.isCtrlDown() ? ControlMask : 0) | (keys.isAltDown() ? Mod1Mask : 0);
}

void sendKey (::Display* display, ::Window host, ::KeyCode key, KeyEvent type, unsigned int maskOfPress = 0)
{
    ::XEvent event {};
    auto& details = event.xkey;
    details.type = (int) type;
    details.display = display;
    details.window = host;
    details.root = DefaultRootWindow (display);
    details.keycode = key;
    details.same_screen = True;

    ::Window root = 0, child = 0;
    int x = 0, y = 0;
    XQueryPointer (display, host, &root, &child, &details.x_root, &details.y_root, &x, &y, &details.state);
    details.state |= maskOfPress; // Ctrl may be up again by now.

    // Without a mask it goes to whoever made the window.
    XSendEvent (display, host, False, NoEventMask, &event);
    XFlush (display);
}

::KeyCode findKeyCode (::Display* display, const juce::KeyPress& key)
{
    const auto code = (::KeySym) key.getKeyCode();
    constexpr ::KeySym markOfFunctions = 0x10000000; // JUCE's
    const auto isFunction = code < 0x20 || (code & markOfFunctions) != 0;
    return XKeysymToKeycode (display, isFunction ? 0xff00 | (code & 0xff) : code < 0x100 ? code : 0x1000000 | code);
}

bool isDown (::Display* display, ::KeyCode key)
{
    char keys[32];
    XQueryKeymap (display, keys);
    return (keys[key / 8] >> (key % 8) & 1) != 0;
}

void sendKeyToHost (juce::Component& component, const juce::KeyPress& press)
{
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    const juce::XWindowSystemUtilities::ScopedXLock lock;
    const auto host = findHostOf (display, component);
    const auto key = host != 0 ? findKeyCode (display, press) : ::KeyCode();

    if (key == 0 || std::find (sentKeys.begin(), sentKeys.end(), key) != sentKeys.end())
        return;

    sentKeys.push_back (key);
    sendKey (display, host, key, KeyEvent::pressed, getMask (press.getModifiers()));
}

void sendReleasedKeysToHost (juce::Component& component)
{
    if (sentKeys.empty())
        return;

    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    const juce::XWindowSystemUtilities::ScopedXLock lock;
    const auto host = findHostOf (display, component);

    sentKeys.erase (std::remove_if (sentKeys.begin(), sentKeys.end(), [&] (auto key)
    {
        if (host != 0 && isDown (display, key))
            return false;

        if (host != 0)
            sendKey (display, host, key, KeyEvent::released);

        return true;
    }), sentKeys.end());
}

//==============================================================================
/** Who had the keyboard when the pointer came. With the click that follows, many window managers give it to the host's outer window. */
::Window windowBeforeClick = 0;

bool isOurs (::Window window)
{
    for (int i = juce::ComponentPeer::getNumPeers(); --i >= 0;)
        if ((::Window) juce::ComponentPeer::getPeer (i)->getNativeHandle() == window)
            return true;

    return false;
}

bool isMenuOpen()
{
    const auto* modal = juce::Component::getCurrentlyModalComponent();
    return modal != nullptr && modal->getName() == "menu"; // JUCE's name for them
}

/** What has been typed into an open field counts. */
void endTyping()
{
    auto* modal = juce::Component::getCurrentlyModalComponent();

    if (modal != nullptr && ! modal->isOnDesktop() && ! isMenuOpen())
        modal->inputAttemptWhenModal();
}

::Window getFocus (::Display* display)
{
    ::Window focus = 0;
    int revert = 0;
    XGetInputFocus (display, &focus, &revert);
    return focus;
}

/** Whether the pointer comes into one of our windows with what has arrived; that isn't taken away. */
bool isPointerEntering (::Display* display)
{
    const auto look = [] (::Display*, ::XEvent* event, ::XPointer found) -> Bool
    {
        *reinterpret_cast<bool*> (found) |= event->type == EnterNotify && event->xcrossing.mode == NotifyNormal;
        return False;
    };

    bool found = false;
    ::XEvent unused;
    XCheckIfEvent (display, &unused, look, reinterpret_cast<::XPointer> (&found));
    return found;
}

/** The display's own time, which it notes beside a change to our window. */
::Time getTime (::Display* display, ::Window own)
{
    auto note = XInternAtom (display, "_CORVANE_TIME", False);
    const auto isNote = [] (::Display*, ::XEvent* event, ::XPointer wanted) -> Bool
    { return event->type == PropertyNotify && event->xproperty.atom == *reinterpret_cast<::Atom*> (wanted); };

    XChangeProperty (display, own, note, XA_STRING, 8, PropModeReplace, nullptr, 0);
    XSync (display, False);

    ::XEvent event;
    return XCheckIfEvent (display, &event, isNote, reinterpret_cast<::XPointer> (&note)) ? event.xproperty.time : CurrentTime;
}

bool takesKeyboardItself (::Display* display, ::Window host)
{
    ::Atom* protocols = nullptr;
    int count = 0;

    if (XGetWMProtocols (display, host, &protocols, &count) == 0)
        return false;

    const auto end = protocols + count;
    const auto isListed = std::find (protocols, end, XInternAtom (display, "WM_TAKE_FOCUS", False)) != end;
    XFree (protocols);
    return isListed;
}

/** As window managers do it. Toolkits such as GTK want the keyboard on a small child of the host's window, and put it there when they are
    told to take it. Elsewhere it goes back to the window that had it.
*/
void giveKeyboard (::Display* display, ::Window host, ::Time time)
{
    if (! takesKeyboardItself (display, host))
    {
        const auto hadIt = windowBeforeClick > PointerRoot && findHost (display, windowBeforeClick) == host;
        XSetInputFocus (display, hadIt ? windowBeforeClick : host, RevertToParent, time);
        return;
    }

    XSetInputFocus (display, host, RevertToParent, time);

    ::XEvent event {};
    auto& message = event.xclient;
    message.type = ClientMessage;
    message.window = host;
    message.message_type = XInternAtom (display, "WM_PROTOCOLS", False);
    message.format = 32;
    message.data.l[0] = (long) XInternAtom (display, "WM_TAKE_FOCUS", False);
    message.data.l[1] = (long) time;
    XSendEvent (display, host, False, NoEventMask, &event);
    XFlush (display);
}

} // namespace

void noteKeyboardOfHost()
{
    auto* system = juce::XWindowSystem::getInstanceWithoutCreating();

    if (system == nullptr || system->getDisplay() == nullptr)
        return;

    auto* display = system->getDisplay();
    const juce::XWindowSystemUtilities::ScopedXLock lock;

    if (! isPointerEntering (display))
        return;

    if (const auto focus = getFocus (display); ! isOurs (focus))
        windowBeforeClick = focus;
}

void returnKeyboardToHost (juce::Component& component)
{
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    const juce::XWindowSystemUtilities::ScopedXLock lock;

    if (const auto host = findHostOf (display, component); host != 0)
    {
        const auto own = (::Window) component.getPeer()->getNativeHandle();
        const auto time = getTime (display, own);
        giveKeyboard (display, host, time);

        // The host may only take it once a text here, which the same click opens, has asked for it. The display keeps it with the text if
        // that asked later, and it counts in milliseconds.
        while (time != CurrentTime && getTime (display, own) == time) {}
    }

    sentKeys.clear();
}

//==============================================================================
KeysForHost::KeysForHost (juce::Component& pluginWindow) : window (pluginWindow)
{
    componentParentHierarchyChanged (window);
}

KeysForHost::~KeysForHost()
{
    stopListening();
}

void KeysForHost::stopListening()
{
    window.removeComponentListener (this);

    if (outermost == nullptr)
        return;

    outermost->removeComponentListener (this);
    outermost->removeKeyListener (this);
}

/** JUCE shows the plug-in's window inside another one, and asks only that when nothing has the keyboard. */
void KeysForHost::componentParentHierarchyChanged (juce::Component&)
{
    stopListening();
    outermost = window.getTopLevelComponent();
    outermost->addKeyListener (this);
    outermost->addComponentListener (this);
    window.addComponentListener (this);
}

/** A press comes. While a text is open in another plug-in's window, JUCE would put that one in front, and the press would land there. */
void KeysForHost::componentBroughtToFront (juce::Component&)
{
    auto* modal = juce::Component::getCurrentlyModalComponent();

    if (modal != nullptr && ! modal->isOnDesktop() && ! outermost->isParentOf (modal))
        modal->inputAttemptWhenModal();
}

bool KeysForHost::keyPressed (const juce::KeyPress& key, juce::Component*)
{
    // It goes from one text to the next.
    if (key.isKeyCode (juce::KeyPress::tabKey) && juce::Component::getCurrentlyFocusedComponent() != nullptr)
        return false;

    endTyping(); // The host may be about to save.
    sendKeyToHost (window, key);
    return true;
}

bool KeysForHost::keyStateChanged (bool isKeyDown, juce::Component*)
{
    if (! isKeyDown)
        sendReleasedKeysToHost (window);

    return false;
}

//==============================================================================
void serveMenus()
{
    // While menus are open
    static ::Window lastFocus = 0;
    static bool hasKeyboard = false;

    auto* system = juce::XWindowSystem::getInstanceWithoutCreating();
    auto* display = system != nullptr ? system->getDisplay() : nullptr;

    if (display == nullptr || ! isMenuOpen())
    {
        if (std::exchange (hasKeyboard, false) && display != nullptr)
        {
            XUngrabKeyboard (display, CurrentTime);
            XFlush (display);
        }

        lastFocus = 0;
        return;
    }

    auto isLeft = false;

    {
        const juce::XWindowSystemUtilities::ScopedXLock lock;
        const auto focus = getFocus (display);

        // For a moment between two windows, none has the keyboard
        if (focus <= PointerRoot || (focus == lastFocus && hasKeyboard))
            return;

        const auto own = findWindowOfOurs (display, findHost (display, focus));
        isLeft = lastFocus != 0 && own == 0;
        lastFocus = focus;

        // Its focus stays where it is. A menu would take that into its end, and the window manager would pick any window then.
        if (own != 0 && ! hasKeyboard)
            hasKeyboard = XGrabKeyboard (display, own, False, GrabModeAsync, GrabModeAsync, CurrentTime) == GrabSuccess;
    }

    if (! isLeft)
        return;

    juce::PopupMenu::dismissAllActiveMenus();
    endTyping(); // A text doesn't hear that the keyboard goes while its own menu has it.
}

} // namespace corvane
