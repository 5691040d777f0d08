#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** JUCE puts a menu back at its first place with each turn of the wheel. */
struct KeptLeft : juce::ComponentListener
{
    void componentMovedOrResized (juce::Component& menu, bool, bool) override
    {
        menu.setTopLeftPosition (menu.getProperties()["left"], menu.getY());
    }
};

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

    if (! fitsRight && ! fitsLeft)
        return;

    static KeptLeft keptLeft;
    menu.getProperties().set ("left", menu.getX() + (fitsRight && (toRight <= -toLeft || ! fitsLeft) ? toRight : toLeft));
    menu.addComponentListener (&keptLeft);
    keptLeft.componentMovedOrResized (menu, true, false);
}

} // namespace corvane
