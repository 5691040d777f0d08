#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Makes the host's window, in which the component's window lies, the one that the keyboard goes to. A press of the mouse
    always takes the keyboard away from the host, and with it the space bar that starts and stops the song.
*/
void returnKeyboardToHost (juce::Component&);

/** For keys that nothing in the component's window wants, while a list or a text there keeps the keyboard: the host gets each of
    them as if it had been pressed in its own window.
*/
void sendKeyToHost (juce::Component&, const juce::KeyPress&);

/** To be called whenever a key goes up: the host then hears of those that it was sent. */
void sendReleasedKeysToHost (juce::Component&);

/** Closes open menus once the keyboard has gone to a window that holds none of ours: JUCE can't see that, as the keyboard is
    the host's all the time. To be called regularly while a window is open.
*/
void closeMenusThatWereLeft();

} // namespace corvane
