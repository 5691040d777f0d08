#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** For a look that prepares a menu. JUCE opens one that belongs to a place with an item under the mouse, and a slow click would choose that. */
inline void moveBesideMouse (juce::Component& menu)
{
    constexpr int gap = 8;
    const auto mouse = menu.getMouseXYRelative();
    const auto behindRightEdge = mouse.x - menu.getWidth();

    if (mouse.y < 0 || mouse.y >= menu.getHeight())
        return;

    if (std::abs (mouse.x) < gap)
        menu.setTopLeftPosition (menu.getPosition().translated (mouse.x + gap, 0));
    else if (std::abs (behindRightEdge) < gap)
        menu.setTopLeftPosition (menu.getPosition().translated (behindRightEdge - gap, 0));
}

} // namespace corvane
