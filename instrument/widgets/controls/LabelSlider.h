#pragma once

#include "PSlider.h"

namespace fennik
{

/** A slider over its own name, which gives way to the value while the mouse is there. */
class LabelSlider : public PSlider, private juce::Value::Listener
{
public:
    LabelSlider (const WidgetHost&, GlobalParameterId);

    /** The name that is shown; the component keeps its own. */
    void setName (const juce::String&) override;

    void setLabelFont (const juce::Font&);
    juce::Font getLabelFont() const { return nameLabel.getFont(); }

    /** The strip at the lower edge where the name stands. */
    juce::Rectangle<int> getLabelArea() const { return nameLabel.getBounds(); }

    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void resized() override;
    void colourChanged() override;

private:
    void showValue (bool);
    void valueChanged (juce::Value&) override;

    juce::Label nameLabel, valueLabel;
    bool showsValue = false;
};

} // namespace fennik
