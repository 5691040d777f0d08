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

    auto host = getParent (display, own);

    for (auto window = host; window != 0 && ! isKnownToWindowManager (display, host); window = getParent (display, window))
        host = window;

    if (host != 0)
        XSetInputFocus (display, host, RevertToParent, CurrentTime);
}

} // namespace corvane
