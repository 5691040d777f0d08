/*
 * Plays the part of a host's window and of the user in front of it. An Editor opens the plug-in's
 * editor inside an X11 window of its own and sends mouse and keyboard input through XTest, so that
 * it takes the way of real input through the display. The plug-in gets its turns from effEditIdle,
 * mostly through idle(), which also answers the window manager. Input methods therefore let some
 * time pass before they return, and a test can look at the result right after. Window holds the
 * connection and what must outlast the closing of the editor.
 */
#include "Editor.h"

#include "Plugin.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <set>
#include <stdexcept>
#include <thread>

#include <X11/XKBlib.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/XTest.h>
#include <X11/keysym.h>

namespace host
{

namespace
{

using Clock = std::chrono::steady_clock;

constexpr int windowX = 100, windowY = 100; // leaves room around the editor for its menus

// The first character lands in the highest byte: "PreS" gives 0x50726553.
constexpr int fourCharacters (const char (&code)[5])
{
    return (code[0] << 24) | (code[1] << 16) | (code[2] << 8) | code[3];
}

Image capture (Display* display, int x, int y, int width, int height)
{
    const auto screen = DefaultScreen (display);
    // The display refuses a picture that reaches beyond the screen, so it is cut at the right and
    // lower edges. 1000 pixels from x = 100 on a screen of 1024 become 924.
    Image image { std::min (width, DisplayWidth (display, screen) - x), std::min (height, DisplayHeight (display, screen) - y), {} };

    auto* pixels = XGetImage (display, DefaultRootWindow (display), x, y, (unsigned) image.width, (unsigned) image.height, AllPlanes, ZPixmap);

    if (pixels == nullptr)
        throw std::runtime_error ("the display gives no picture");

    for (int row = 0; row < image.height; ++row)
        for (int column = 0; column < image.width; ++column)
            image.pixels.push_back ((std::uint32_t) XGetPixel (pixels, column, row) & 0xffffff);

    XDestroyImage (pixels);
    return image;
}

// The short names stand for the left one of each pair of keys. Everything else must be a name that
// X knows, such as "Return" or "a".
KeySym keysymFor (const std::string& name)
{
    const auto keysym = XStringToKeysym (name == "ctrl" ? "Control_L" : name == "shift" ? "Shift_L" : name == "alt" ? "Alt_L" : name.c_str());

    if (keysym == NoSymbol)
        throw std::runtime_error ("no key is called \"" + name + "\"");

    return keysym;
}

} // namespace

struct Editor::Window
{
    explicit Window (Plugin& p) : plugin (p), display (XOpenDisplay (nullptr))
    {
        if (display == nullptr)
            throw std::runtime_error ("there is no display: run this under tests/host/with-display");
    }

    // Closing the connection also destroys the windows that were made through it, even when the
    // editor was never closed.
    ~Window() { XCloseDisplay (display); }

    void create()
    {
        handle = XCreateSimpleWindow (display, DefaultRootWindow (display), windowX, windowY, (unsigned) width, (unsigned) height, 0, 0, 0);
        XStoreName (display, handle, plugin.effectName().c_str());
        XSelectInput (display, handle, StructureNotifyMask | SubstructureNotifyMask | KeyPressMask | KeyReleaseMask);
        // Asks the window manager for a message when this window should take the keyboard, which
        // answerWindowManager() handles.
        XSetWMProtocols (display, handle, &takeKeyboard, 1);

        // Lies outside the visible part of its parent, so it is never seen. It has to be mapped
        // all the same, as a window that isn't viewable can't get the keyboard.
        keyboardChild = XCreateSimpleWindow (display, handle, -1, -1, 1, 1, 0, 0, 0);
        XSelectInput (display, keyboardChild, KeyPressMask | KeyReleaseMask);
        XMapWindow (display, keyboardChild);

        // Tells the window manager that the place was chosen, so that it doesn't look for one
        // itself.
        XSizeHints place {};
        place.flags = USPosition | PPosition;
        place.x = windowX;
        place.y = windowY;
        XSetWMNormalHints (display, handle, &place);

        XMapRaised (display, handle);
        XEvent event;

        // Mapping takes effect only when the window manager has agreed. Until then the window
        // could neither take the keyboard nor be seen in a screenshot.
        do
            XWindowEvent (display, handle, StructureNotifyMask, &event);
        while (event.type != MapNotify || event.xmap.window != handle);
    }

    ::Window keyboardOwner() const { return toolkit == Toolkit::qt ? handle : keyboardChild; }

    void answerWindowManager()
    {
        XEvent event;

        // The message carries the protocol in its first value and the time of the request in its
        // second. Only gtk passes the keyboard on to the child here.
        while (XCheckTypedWindowEvent (display, handle, ClientMessage, &event))
            if ((Atom) event.xclient.data.l[0] == takeKeyboard && toolkit == Toolkit::gtk)
                XSetInputFocus (display, keyboardChild, RevertToParent, (Time) event.xclient.data.l[1]);

        // The window manager puts the host's window into a frame, which is reported with that
        // window itself and is fine. Any other window in the event is a child that came or went.
        while (XCheckTypedWindowEvent (display, handle, ReparentNotify, &event))
            if (event.xreparent.window != handle)
                throw std::runtime_error ("Ardour remembers a window that is put into its own, and ends when it moves that after its end");

        XFlush (display);
    }

    // Before create() this only notes the size, which create() then uses. Later it also serves the
    // plug-in's own wishes for another size.
    void resize (int newWidth, int newHeight)
    {
        width = newWidth;
        height = newHeight;

        if (handle != 0)
        {
            XResizeWindow (display, handle, (unsigned) width, (unsigned) height);
            XSync (display, False);
        }
    }

    std::pair<int, int> onScreen (int x, int y) const
    {
        int screenX = 0, screenY = 0;
        ::Window child;
        // The display is asked each time, because the window manager may have moved the window or
        // put a frame around it.
        XTranslateCoordinates (display, handle, DefaultRootWindow (display), x, y, &screenX, &screenY, &child);
        return { screenX, screenY };
    }

    // The button goes down wherever the pointer is, so moveTo() has to come first.
    void button (int number, bool isDown)
    {
        XTestFakeButtonEvent (display, (unsigned) number, isDown, CurrentTime);
        XSync (display, False);
    }

    /** A button reaches the window manager first, and the plug-in once that has gone on. It answers in the same order. */
    void waitForWindowManager()
    {
        const auto asker = XCreateSimpleWindow (display, DefaultRootWindow (display), 0, 0, 1, 1, 0, 0, 0);
        XSelectInput (display, asker, PropertyChangeMask);

        XEvent event {};
        event.xclient.type = ClientMessage;
        event.xclient.window = asker;
        event.xclient.message_type = XInternAtom (display, "_NET_REQUEST_FRAME_EXTENTS", False);
        event.xclient.format = 32;
        // This mask is what brings a request on the root window to the window manager. It answers
        // by setting a property on the asking window, and by then it has dealt with the button
        // before it.
        XSendEvent (display, DefaultRootWindow (display), False, SubstructureNotifyMask | SubstructureRedirectMask, &event);

        const auto end = Clock::now() + std::chrono::seconds (2); // there may be none

        while (! XCheckWindowEvent (display, asker, PropertyChangeMask, &event) && Clock::now() < end)
            std::this_thread::sleep_for (std::chrono::milliseconds (1));

        XDestroyWindow (display, asker);
    }

    // Presses the key that carries the symbol, without Shift: "a" and "A" are the same key here.
    void key (KeySym keysym, bool isDown)
    {
        const auto code = XKeysymToKeycode (display, keysym);

        if (code == 0)
            throw std::runtime_error (std::string ("the keyboard has no key for ") + XKeysymToString (keysym));

        XTestFakeKeyEvent (display, code, isDown, CurrentTime);
        XSync (display, False);
    }

    // True for "A", which its key gives only on the second level, and false for "a", which is on
    // the first.
    bool needsShift (KeySym keysym) const
    {
        const auto code = XKeysymToKeycode (display, keysym);
        return XkbKeycodeToKeysym (display, code, 0, 0) != keysym && XkbKeycodeToKeysym (display, code, 0, 1) == keysym;
    }

    Plugin& plugin;
    Display* display;
    Atom takeKeyboard = XInternAtom (display, "WM_TAKE_FOCUS", False);
    ::Window handle = 0, keyboardChild = 0;
    Toolkit toolkit = Toolkit::gtk;
    int width = 0, height = 0;
    // Makes the destructor leave without telling the plug-in that its editor closes.
    bool isForgotten = false;
    // Keys whose press has reached the host but whose release hasn't yet. They are kept between
    // calls of takeKeysOfHost().
    std::set<std::string> pressedKeys;
};

Editor::Editor (Plugin& plugin, float scale) : window (std::make_unique<Window> (plugin))
{
    // Comes before the question for the size, so that the answer can follow the scale.
    if (scale != 1.0f)
        plugin.call (vst2::effVendorSpecific, fourCharacters ("PreS"), fourCharacters ("AeCs"), nullptr, scale);

    vst2::ERect* bounds = nullptr;
    plugin.call (vst2::effEditGetRect, 0, 0, &bounds);

    if (bounds == nullptr)
        throw std::runtime_error (plugin.effectName() + " has no editor");

    window->resize (bounds->right - bounds->left, bounds->bottom - bounds->top);
    window->create();
    // Set before the editor opens, since the plug-in may ask for another size while it does.
    plugin.onSizeWindow = [this] (int newWidth, int newHeight) { window->resize (newWidth, newHeight); };
    plugin.call (vst2::effEditOpen, 0, 0, reinterpret_cast<void*> (window->handle));
    idle (200);
}

void Editor::forget() { window->isForgotten = true; }

void Editor::behaveLike (Toolkit toolkit)
{
    // A plain host doesn't offer to take the keyboard, so its list of protocols is empty. The
    // keyboard then goes to the new owner at once, without waiting for the window manager.
    window->toolkit = toolkit;
    XSetWMProtocols (window->display, window->handle, &window->takeKeyboard, toolkit == Toolkit::plain ? 0 : 1);
    XSetInputFocus (window->display, window->keyboardOwner(), RevertToParent, CurrentTime);
    idle();
}

bool Editor::hostHasKeyboard() const
{
    ::Window owner = 0;
    int revert = 0;
    XGetInputFocus (window->display, &owner, &revert);
    // False as soon as a window of the plug-in has the keyboard, even though that lies inside the
    // host's.
    return owner == window->keyboardOwner();
}

// The display destroys the plug-in's window along with its parent. There is no idle() here, so the
// plug-in hasn't had a turn yet when this returns.
void Editor::loseWindow()
{
    XDestroyWindow (window->display, window->handle);
    XSync (window->display, False);
}

void Editor::hide()
{
    XUnmapWindow (window->display, window->handle);
    XSync (window->display, False);
    idle();
}

void Editor::show()
{
    XMapWindow (window->display, window->handle);
    XSync (window->display, False);
    idle (200);
}

Editor::~Editor()
{
    if (window->isForgotten)
        return;

    // The window is a member and goes only after this body, so the plug-in can still clean up in
    // it. The callback holds this editor and must not outlive it.
    window->plugin.call (vst2::effEditClose);
    window->plugin.onSizeWindow = nullptr;
}

void Editor::place (int x, int y)
{
    XMoveWindow (window->display, window->handle, x, y);
    XSync (window->display, False);
    idle (200);
}

int Editor::width() const noexcept { return window->width; }
int Editor::height() const noexcept { return window->height; }

// Returns when both the time and the number of turns are used up. idle (20) starts with 2 turns
// left and so gives at least three, however slow the machine is.
void Editor::idle (int milliseconds)
{
    const auto end = Clock::now() + std::chrono::milliseconds (milliseconds);

    // On a busy machine time also passes without anybody having had a turn.
    for (auto turnsLeft = milliseconds / 10;; --turnsLeft)
    {
        window->answerWindowManager();
        window->plugin.call (vst2::effEditIdle);

        if (Clock::now() >= end && turnsLeft <= 0)
            return;

        std::this_thread::sleep_for (std::chrono::milliseconds (5));
    }
}

void Editor::moveTo (int x, int y)
{
    const auto [screenX, screenY] = window->onScreen (x, y);
    XTestFakeMotionEvent (window->display, -1, screenX, screenY, CurrentTime);
    XSync (window->display, False);
    idle (20);
}

void Editor::press (Button button)
{
    window->button (button, true);
    // Without this, the short idle() could be over before the window manager lets the press
    // through to the plug-in.
    window->waitForWindowManager();
    idle (20);
}

void Editor::release (Button button)
{
    window->button (button, false);
    idle();
}

void Editor::click (int x, int y, Button button)
{
    moveTo (x, y);
    press (button);
    release (button);
}

void Editor::doubleClick (int x, int y)
{
    moveTo (x, y);

    // The display keeps to the time between them, which this program may not do on a busy machine.
    for (const auto isDown : { true, false, true, false })
        XTestFakeButtonEvent (window->display, left, isDown, 40);

    // The question follows the four button events on the same connection, so its answer comes
    // after them.
    window->waitForWindowManager();
    idle (100);
}

// Unlike click(), this gives the plug-in no turn between press and release, so it finds both at
// once in its next one. Four turns follow, 50 ms apart.
void Editor::tap (int x, int y, Button button)
{
    moveTo (x, y);
    window->button (button, true);
    std::this_thread::sleep_for (std::chrono::milliseconds (30));
    window->button (button, false);

    for (int i = 0; i < 4; ++i)
    {
        std::this_thread::sleep_for (std::chrono::milliseconds (50));
        window->plugin.call (vst2::effEditIdle);
    }
}

void Editor::drag (int fromX, int fromY, int toX, int toY, Button button)
{
    constexpr int steps = 10;

    moveTo (fromX, fromY);
    press (button);

    // Multiplying before dividing makes the last step land exactly on the target. From 0 to 25 the
    // steps are 2, 5, 7 and so on up to 25.
    for (int i = 1; i <= steps; ++i)
        moveTo (fromX + (toX - fromX) * i / steps, fromY + (toY - fromY) * i / steps);

    release (button);
}

void Editor::wheel (int x, int y, int steps)
{
    moveTo (x, y);

    for (int i = 0; i < std::abs (steps); ++i)
    {
        // X reports the wheel as buttons: 4 for up, 5 for down. -3 steps are three clicks of
        // button 5.
        window->button (steps > 0 ? Button4 : Button5, true);
        window->button (steps > 0 ? Button4 : Button5, false);
        idle (20);
    }

    idle();
}

void Editor::type (const std::string& text)
{
    for (const auto character : text)
    {
        // Each byte is taken for one character, so text in UTF-8 beyond ASCII doesn't fit here.
        // The detour through unsigned char keeps bytes above 127 from turning negative.
        const auto keysym = (KeySym) (unsigned char) character; // in Latin 1 the two are the same
        const auto shifted = window->needsShift (keysym);

        if (shifted)
            window->key (XK_Shift_L, true);

        window->key (keysym, true);
        window->key (keysym, false);

        if (shifted)
            window->key (XK_Shift_L, false);

        idle (10);
    }

    idle();
}

void Editor::key (const std::string& name)
{
    const auto plus = name.find ('+');

    if (plus == std::string::npos)
    {
        holdKey (name);
        releaseKey (name);
        return;
    }

    const auto modifier = name.substr (0, plus);
    holdKey (modifier);
    // The rest may hold further modifiers: "ctrl+shift+z" holds ctrl, then shift, taps z, and lets
    // go of shift before ctrl.
    key (name.substr (plus + 1));
    releaseKey (modifier);
}

void Editor::holdKey (const std::string& name)
{
    window->key (keysymFor (name), true);
    idle (20);
}

void Editor::releaseKey (const std::string& name)
{
    window->key (keysymFor (name), false);
    idle();
}

// Gives the keys that reached the host's windows since the last call, in order, and takes them off
// the queue. Pressing and releasing a gives "a" and "-a".
std::vector<std::string> Editor::takeKeysOfHost()
{
    std::vector<std::string> keys;
    XEvent event;

    while (XCheckMaskEvent (window->display, KeyPressMask | KeyReleaseMask, &event))
    {
        // Index 0 is the symbol without Shift, so press and release have the same name even if
        // Shift changed in between.
        const std::string name = XKeysymToString (XLookupKeysym (&event.xkey, 0));

        if (event.type == KeyPress)
            window->pressedKeys.insert (name);
        else if (window->pressedKeys.erase (name) == 0)
            continue; // It was pressed elsewhere.

        keys.push_back ((event.type == KeyPress ? "" : "-") + name);
    }

    return keys;
}

// Taken from the screen and not from the window, so whatever covers the editor is in the picture
// too.
Image Editor::screenshot()
{
    const auto [x, y] = window->onScreen (0, 0);
    return capture (window->display, x, y, window->width, window->height);
}

Image Editor::wholeScreen()
{
    const auto screen = DefaultScreen (window->display);
    return capture (window->display, 0, 0, DisplayWidth (window->display, screen), DisplayHeight (window->display, screen));
}

} // namespace host
