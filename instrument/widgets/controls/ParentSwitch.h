#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <utility>

namespace fennik
{

/** An invisible component that switches the one in which it lies by whether a parameter's plain value is in a range. */
class ParentSwitch : public juce::Component
{
public:
    void setOnMinValue (float newValue) { change (onMinValue, newValue); }
    void setOnMaxValue (float newValue) { change (onMaxValue, newValue); }

    /** Whether the parent is on while the value is in the range, or while it is not. */
    void setNormal (bool shouldBeNormal) { change (isNormal, shouldBeNormal); }

    void setValue (float newValue)
    {
        value = newValue;
        update();
    }

    float getValue() const noexcept { return value; }

    bool hitTest (int, int) override { return false; }

private:
    template <class Setting>
    void change (Setting& setting, Setting newSetting)
    {
        if (std::exchange (setting, newSetting) != newSetting)
            update();
    }

    void update()
    {
        const auto isInRange = onMinValue <= value && value <= onMaxValue;

        if (auto* parent = getParentComponent())
            switchParent (*parent, isInRange == isNormal);
    }

    virtual void switchParent (juce::Component& parent, bool isOn) = 0;

    float value = 0.0f, onMinValue = 0.0f, onMaxValue = 0.0001f;
    bool isNormal = true;
};

/** Enables and disables its parent. */
class Enabler : public ParentSwitch
{
    void switchParent (juce::Component& parent, bool isOn) override { parent.setEnabled (isOn); }
};

/** Shows and hides its parent. */
class Visibler : public ParentSwitch
{
    void switchParent (juce::Component& parent, bool isOn) override { parent.setVisible (isOn); }
};

} // namespace fennik
