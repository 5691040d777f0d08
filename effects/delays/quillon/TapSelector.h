#pragma once

#include "TapSelectorItem.h"

namespace corvane
{

/** The taps on their time axis, from no delay to the longest. A double click beside them adds one. */
class TapSelector : public juce::Component
{
public:
    static constexpr int top = 20; ///< the height that is free for a row of controls above the taps

    TapSelector (MultiTapAudioProcessor&, SharedTapView&);

    /** Follows the taps in time and the tempo. */
    void updateTapPositions();

    /** Follows a change of the view's mode and of the selected tap. */
    void showView();

private:
    void paint (juce::Graphics&) override;
    void resized() override { updateTapPositions(); }
    void mouseDoubleClick (const juce::MouseEvent&) override;

    TapGrid getMarks() const;

    const MultiTapAudioProcessor& processor;
    SharedTapView& view;
    std::vector<std::unique_ptr<TapSelectorItem>> items;
    TapGrid marks { 1.0, 0.5 };
};

} // namespace corvane
