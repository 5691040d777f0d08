#pragma once

#include "Image.h"

#include <memory>
#include <string>
#include <vector>

namespace host
{

class Plugin;

/** A plug-in's open editor in a window of its own, worked with a real pointer and keyboard.

    It needs a display with a window manager (tests/host/with-display starts one) and the display's pointer for itself.
    Positions are pixels from the editor's top left corner. After each action the editor gets time to react.
*/
class Editor
{
public:
    enum Button { left = 1, middle = 2, right = 3 };

    /** A scale other than 1 is announced as hosts on dense displays do. */
    explicit Editor (Plugin&, float scale = 1.0f);
    ~Editor();

    /** From now on the host doesn't think of closing the editor. The plug-in may be removed first. */
    void forget();

    /** Which window of the host's has the keyboard when the plug-in doesn't. GTK keeps it on a small child, and puts it there when it is
        told to take it; plain hosts have such a child, too, and never hear of that. Qt wants it on the window itself, so that the display
        sends all keys to the plug-in while the pointer is there.
    */
    enum class Toolkit
    {
        gtk,
        plain,
        qt
    };
    void behaveLike (Toolkit);

    /** The window is gone before the plug-in hears of it. */
    void loseWindow();

    void hide();
    void show();

    /** Puts the window elsewhere on the screen, beside that of another editor for example. */
    void place (int x, int y);

    int width() const noexcept;
    int height() const noexcept;

    /** Runs the editor for a while, as the timer of a host does. */
    void idle (int milliseconds = 50);

    void moveTo (int x, int y);
    void press (Button = left);
    void release (Button = left);
    void click (int x, int y, Button = left);
    void doubleClick (int x, int y);

    /** A click of 30 ms in a host that runs the editor only every 50 ms. */
    void tap (int x, int y, Button = left);
    void drag (int fromX, int fromY, int toX, int toY, Button = left);
    void wheel (int x, int y, int steps); ///< positive steps turn it away from the user

    void type (const std::string& text);
    void key (const std::string& name); ///< an X11 name with its modifiers: "Return", "Up", "ctrl+shift+z"
    void holdKey (const std::string& name);
    void releaseKey (const std::string& name);

    bool hostHasKeyboard() const;

    /** The keys that have gone to the host's window and not to the editor, since the last call. */
    std::vector<std::string> takeKeysOfHost();

    /** What the screen shows where the editor is, with menus and boxes in front of it. */
    Image screenshot();
    Image wholeScreen();

private:
    struct Window;
    std::unique_ptr<Window> window;
};

} // namespace host
