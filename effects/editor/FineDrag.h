#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** How far a drag has gone when the mouse counts for a tenth while Ctrl or Shift is held. The keys may change on the way. */
class FineDrag
{
public:
    static float getSpeed (const juce::ModifierKeys& keys)    { return keys.isCtrlDown() || keys.isShiftDown() ? 0.1f : 1.0f; }

    void start (const juce::MouseEvent& event)
    {
        mouse = event.position;
        offset = {};
    }

    juce::Point<float> getOffset (const juce::MouseEvent& event)
    {
        offset += (event.position - mouse) * getSpeed (event.mods);
        mouse = event.position;
        return offset;
    }

private:
    juce::Point<float> mouse, offset;
};

} // namespace corvane
