#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Makes the host's window, in which the component's window lies, the one that the keyboard goes to. A press of the mouse
    always takes the keyboard away from the host, and with it the space bar that starts and stops the song.
*/
void returnKeyboardToHost (juce::Component&);

} // namespace corvane
