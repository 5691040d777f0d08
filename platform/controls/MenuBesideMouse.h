#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** For a look that prepares a menu. One that a press opens doesn't lie under the mouse, where a slow click would choose an item. */
inline void moveBesideMouse (juce::Component& menu)
{
    constexpr int gap = 8;
    const auto mouse = menu.getMouseXYRelative();

    if (! juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown() || ! menu.getLocalBounds().expanded (gap, 0).contains (mouse))
        return;

    const auto* parent = menu.getParentComponent();
    const auto room = parent != nullptr ? menu.getLocalArea (parent, parent->getLocalBounds()) : menu.getLocalArea (nullptr, menu.getParentMonitorArea());
    const auto toRight = mouse.x + gap, toLeft = mouse.x - gap - menu.getWidth();
    const auto fitsRight = toRight + menu.getWidth() <= room.getRight(), fitsLeft = toLeft >= room.getX();

    if (fitsRight && (toRight <= -toLeft || ! fitsLeft))
        menu.setTopLeftPosition (menu.getPosition().translated (toRight, 0));
    else if (fitsLeft)
        menu.setTopLeftPosition (menu.getPosition().translated (toLeft, 0));
}

} // namespace corvane
