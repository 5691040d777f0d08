#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "HostKeyboard.h"

#include <algorithm>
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

bool holdsWindowOfOurs (::Display* display, ::Window host)
{
    for (int i = juce::ComponentPeer::getNumPeers(); --i >= 0;)
        if (findHost (display, (::Window) juce::ComponentPeer::getPeer (i)->getNativeHandle()) == host)
            return true;

    return false;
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

void sendKey (::Display* display, ::Window host, ::KeyCode key, KeyEvent type)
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

} // namespace

void returnKeyboardToHost (juce::Component& component)
{
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();
    const juce::XWindowSystemUtilities::ScopedXLock lock;

    if (const auto host = findHostOf (display, component); host != 0)
        XSetInputFocus (display, host, RevertToParent, CurrentTime);

    sentKeys.clear();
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
    sendKey (display, host, key, KeyEvent::pressed);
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

void closeMenusThatWereLeft()
{
    static ::Window lastFocus = 0; // while menus are open

    auto* system = juce::XWindowSystem::getInstanceWithoutCreating();

    if (system == nullptr || system->getDisplay() == nullptr || juce::ModalComponentManager::getInstance()->getNumModalComponents() == 0)
    {
        lastFocus = 0;
        return;
    }

    auto* display = system->getDisplay();
    ::Window focus = 0;
    auto isLeft = false;

    {
        const juce::XWindowSystemUtilities::ScopedXLock lock;
        int revert = 0;
        XGetInputFocus (display, &focus, &revert);

        // For a moment between two windows, none has the keyboard
        if (focus <= PointerRoot || focus == lastFocus)
            return;

        isLeft = lastFocus != 0 && ! holdsWindowOfOurs (display, findHost (display, focus));
    }

    lastFocus = focus;

    if (isLeft)
        juce::PopupMenu::dismissAllActiveMenus();
}

} // namespace corvane
