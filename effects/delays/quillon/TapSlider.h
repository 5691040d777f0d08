#pragma once

#include "TapViewModes.h"
#include "ValueBubble.h"
#include "effects/editor/BoundParameter.h"
#include "platform/controls/FineDrag.h"

namespace corvane
{

/** The bar of a tap: its end follows the mouse, a tenth as far while Ctrl or Shift is held. A bar that is a range has two
    ends that never cross; there, a drag that begins with Shift moves both.
*/
class TapSlider : public juce::Component
{
public:
    TapSlider (MultiTapAudioProcessor&, int tap, int mode);

    /** Called whenever the user changes something here. */
    std::function<void()> onUserChange;

    /** Only the bar and a little around it. */
    bool hitTest (int x, int y) override;

private:
    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

    void moveEnd (BoundParameter&, float proportion);
    void moveRange (float lowerEnd);
    void tellUserChange();
    std::vector<BoundParameter*> getEnds();
    juce::Rectangle<float> getTrack() const;
    float getY (float proportion) const;
    juce::String getText() const;

    const int mode;
    BoundParameter first;
    std::optional<BoundParameter> second, enable;
    BoundParameter* draggedEnd = nullptr;
    FineDrag drag;
    float startY = 0.0f;
    std::optional<float> keptLength; ///< of a range that moves as a whole
    std::unique_ptr<ValueBubble> bubble;
};

} // namespace corvane
