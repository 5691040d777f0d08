#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** How far a drag has gone when the mouse counts for a tenth while Ctrl or Shift is held. The keys may change on the way. */
class FineDrag
{
public:
    explicit FineDrag (bool isOfRange = false) : movesRange (isOfRange) {}

    /** On a range with two ends, Shift is free for moving both. */
    bool movesRange;

    float getSpeed (const juce::ModifierKeys& keys) const
    {
        return keys.isCtrlDown() || (keys.isShiftDown() && ! movesRange) ? 0.1f : 1.0f;
    }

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
