#pragma once

#include "TapViewModes.h"
#include "ValueBubble.h"
#include "effects/editor/BoundParameter.h"

namespace corvane
{

/** The bar of a tap: its end follows the mouse. A bar that is a range has two ends that never cross. */
class TapSlider : public juce::Component
{
public:
    TapSlider (MultiTapAudioProcessor&, int tap, int mode);

    /** Called whenever the user changes something here. */
    std::function<void()> onUserChange;

private:
    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

    void moveEnd (BoundParameter&, float proportion);
    juce::Rectangle<float> getTrack() const;
    float getY (float proportion) const;
    juce::String getText() const;

    const int mode;
    BoundParameter first;
    std::optional<BoundParameter> second, enable;
    BoundParameter* draggedEnd = nullptr;
    std::unique_ptr<ValueBubble> bubble;
};

} // namespace corvane
