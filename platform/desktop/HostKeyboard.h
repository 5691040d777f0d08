#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Makes the host's window, in which the component's window lies, the one that the keyboard goes to. A press of the mouse
    always takes the keyboard away from the host, and with it the space bar that starts and stops the song.
*/
void returnKeyboardToHost (juce::Component&);

/** Closes open menus once the keyboard has gone to a window that holds none of ours: JUCE can't see that, as the keyboard is
    the host's all the time. To be called regularly while a window is open.
*/
void closeMenusThatWereLeft();

} // namespace corvane
