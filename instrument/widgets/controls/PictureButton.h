#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace fennik
{

/** A button with a picture that is dimmed with its parent, even when that was disabled before the button was put there. */
class PictureButton : public juce::DrawableButton
{
public:
    using DrawableButton::DrawableButton;

    void parentHierarchyChanged() override
    {
        DrawableButton::parentHierarchyChanged();
        buttonStateChanged();
    }
};

} // namespace fennik
