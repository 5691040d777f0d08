#pragma once

#include "SharedTapView.h"
#include "TapSlider.h"
#include "TapTime.h"

namespace corvane
{

/** The column of a tap: its bar, and below that a numbered handle, which moves the tap in time. A double click on the
    handle switches the tap off.
*/
class TapSelectorItem : public juce::Component
{
public:
    TapSelectorItem (MultiTapAudioProcessor&, SharedTapView&, int tap);

    /** Follows a change of the view's mode and of the selected tap. */
    void showView();

    /** Switches the tap on at this time. */
    void place (double seconds);

    /** Beside its bar, a click belongs to what lies behind the column. */
    bool hitTest (int x, int y) override;

private:
    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void moved() override;

    bool isSelected() const                { return view.get().selectedTap == tap; }
    juce::Rectangle<int> getHandle() const { return getLocalBounds().removeFromBottom (20); }

    MultiTapAudioProcessor& processor;
    SharedTapView& view;
    const int tap;
    TapTime time;
    const BoundParameter enable;

    int mode = -1;
    std::unique_ptr<TapSlider> slider;
    std::unique_ptr<ValueBubble> bubble; ///< while the mouse is on the handle
    FineDrag drag;
    int grabbedCentre = 0;
};

} // namespace corvane
