#pragma once

#include "TapSelector.h"
#include "TapSelectorOverview.h"
#include "effects/editor/ParamButton.h"
#include "effects/editor/ParamLabel.h"

namespace corvane
{

/** The visible part of the taps' time axis, under a row that chooses a tap, what the bars show, and the part. */
class TapSelectorFrame : public juce::Component,
                         private juce::Timer
{
public:
    TapSelectorFrame (MultiTapAudioProcessor&, SharedTapView&);

    void showView();

private:
    void paint (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override       { colourButtons(); }
    void parentHierarchyChanged() override   { colourButtons(); }
    void timerCallback() override            { showTapTimes(); }

    void showTapTimes();
    void drawRangeEnd (juce::Graphics&, double seconds, juce::Rectangle<int> area, bool isLeft) const;
    void colourButtons();

    MultiTapAudioProcessor& processor;
    SharedTapView& view;

    TapSelector selector;
    TapSelectorOverview overview;
    juce::ComboBox tapBox;
    ParamLabel delayLabel { {}, juce::Justification::centredLeft };
    std::unique_ptr<ParamButton> enableButton;
    int tapOfButton = -1;
    std::vector<std::unique_ptr<IconButton>> modeButtons;
    std::vector<double> tapTimes; ///< of the taps that are on
};

juce::StringArray getTapNames();

} // namespace corvane
