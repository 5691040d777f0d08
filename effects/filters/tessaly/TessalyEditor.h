#pragma once

#include "EQMultipleFilterEditor.h"
#include "effects/filters/common/FilterAudioProcessorEditor.h"

namespace corvane
{

class EqualiserAudioProcessorEditor : public FilterAudioProcessorEditor
{
public:
    explicit EqualiserAudioProcessorEditor (EqualiserAudioProcessor&);

private:
    void layoutMeters (juce::Rectangle<int> inputSide, juce::Rectangle<int> outputSide) override;
    void bandsChanged() override;
    void addMenuItems (juce::PopupMenu&, int band) override;

    LevelMeters inputMeters, outputMeters;
};

} // namespace corvane
