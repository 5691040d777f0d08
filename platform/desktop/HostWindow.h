#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/*  What JUCE leaves out for a window that lies inside of a host's. Only for the thread that has the windows. */

/** When an effect is made. JUCE looks up names that window managers create. Where none has ever run, it would go on without
    them, and nobody could close its boxes once there is one.
*/
void prepareDisplay();

/** Lives while the host closes a plug-in's window, or opens one in the place of another. While a menu, a dialog or a text that is being
    edited is open, in whatever window of ours, JUCE would take this one down later. By then the host has removed the window around it, and
    the X server's complaint about that ends the host. So menus and dialogs end, what is typed in the window counts, and in other windows
    the typing goes on afterwards.
*/
class WindowEnd
{
public:
    explicit WindowEnd (const juce::Component* window);
    ~WindowEnd();

private:
    std::vector<juce::Component::SafePointer<juce::Component>> textsElsewhere;
};

/** To be called regularly while a window is open. While the host's window is hidden or gone, nobody of ours hears of a button that comes
    up. A control would then follow the mouse when the window is back, and the next click would do nothing.
*/
void noticeButtonThatCameUp();

/** To be called regularly while a window is open. JUCE waits for the display to send something. What Xlib has read already, while it waited
    for an answer, would lie there until the next movement of the pointer: the picture of a closed menu, for example, stayed in the window.
*/
void handleEventsThatWereRead();

} // namespace corvane
