#pragma once

#include "SharedTapView.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

class MultiTapAudioProcessor;

/** The whole time axis as a strip, with a box around the part that the window shows. Dragging the box sideways scrolls,
    dragging it down or up zooms in or out; its edges can be dragged, too.
*/
class TapSelectorOverview : public juce::Component
{
public:
    TapSelectorOverview (const MultiTapAudioProcessor&, SharedTapView&);

private:
    enum class Grip { none, leftEdge, rightEdge, box, boxSideways, boxUpright };

    void paint (juce::Graphics&) override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

    int getX (double seconds) const;
    Grip getGripAt (int x) const;
    void showCursorFor (Grip);

    const MultiTapAudioProcessor& processor;
    SharedTapView& view;
    Grip grip = Grip::none;
    TapView viewAtStart;
};

} // namespace corvane
