#pragma once

#include "VarnetProcessor.h"
#include "effects/filters/common/FilterAudioProcessorEditor.h"

namespace corvane
{

class CrossoverAudioProcessorEditor : public FilterAudioProcessorEditor
{
public:
    explicit CrossoverAudioProcessorEditor (CrossoverAudioProcessor&);

private:
    void layoutMeters (juce::Rectangle<int> inputSide, juce::Rectangle<int> outputSide) override;
    void bandSelected (int band) override;

    CrossoverAudioProcessor& crossover;
    LevelMeters inputMeters;
    std::vector<LevelMeters> outputMeters; ///< a pair for each band
};

} // namespace corvane
