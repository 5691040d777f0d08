#define JUCE_GUI_BASICS_INCLUDE_XHEADERS 1
#include "HostKeyboard.h"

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

/** Windows of other programs may be gone at any time. An error would end the host. */
class ScopedErrorSilence
{
public:
    ScopedErrorSilence() : before (XSetErrorHandler ([] (::Display*, XErrorEvent*) { return 0; })) {}
    ~ScopedErrorSilence() { XSetErrorHandler (before); }

private:
    const XErrorHandler before;
};

bool holdsWindowOfOurs (::Display* display, ::Window host)
{
    for (int i = juce::ComponentPeer::getNumPeers(); --i >= 0;)
        if (findHost (display, (::Window) juce::ComponentPeer::getPeer (i)->getNativeHandle()) == host)
            return true;

    return false;
}

} // namespace

void returnKeyboardToHost (juce::Component& component)
{
    const auto* peer = component.getPeer();
    auto* display = juce::XWindowSystem::getInstance()->getDisplay();

    if (peer == nullptr || display == nullptr)
        return;

    const auto own = (::Window) peer->getNativeHandle();
    const juce::XWindowSystemUtilities::ScopedXLock lock;

    if (isKnownToWindowManager (display, own))
        return;

    if (const auto parent = getParent (display, own); parent != 0)
        XSetInputFocus (display, findHost (display, parent), RevertToParent, CurrentTime);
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

        const ScopedErrorSilence silence;
        isLeft = lastFocus != 0 && ! holdsWindowOfOurs (display, findHost (display, focus));
    }

    lastFocus = focus;

    if (isLeft)
        juce::PopupMenu::dismissAllActiveMenus();
}

} // namespace corvane
