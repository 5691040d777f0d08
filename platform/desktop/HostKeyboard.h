#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** Makes the host's window, in which the component's window lies, the one that the keyboard goes to. A press of the mouse
    always takes the keyboard away from the host, and with it the space bar that starts and stops the song.
*/
void returnKeyboardToHost (juce::Component&);

/** Remembers who has the keyboard when the pointer comes to the plug-in. To be called regularly while a window is open, before JUCE handles
    events.
*/
void noteKeyboardOfHost();

/** Sends the host those keys that nothing in a plug-in's window wants, as if they had been pressed in the host's own. They come here while
    a list or a text keeps the keyboard, and in some hosts whenever the pointer rests on the plug-in.
*/
class KeysForHost : private juce::ComponentListener, private juce::KeyListener
{
public:
    explicit KeysForHost (juce::Component& window);
    ~KeysForHost() override;

private:
    void componentParentHierarchyChanged (juce::Component&) override;
    void componentBroughtToFront (juce::Component&) override;
    bool keyPressed (const juce::KeyPress&, juce::Component*) override;
    bool keyStateChanged (bool isKeyDown, juce::Component*) override;
    void stopListening();

    juce::Component& window;
    juce::Component::SafePointer<juce::Component> outermost;
};

/** Gives open menus the keyboard, which is the host's after any click, and closes them once it has gone to a window that holds none of
    ours: JUCE sees neither. To be called regularly while a window is open.
*/
void serveMenus();

} // namespace corvane
