/*
 * The crossover's window: it gives each band a row of meters and tells the processor which band's
 * output to analyse.
 */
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
    void layoutOutputMeters (juce::Rectangle<int>) override;
    void bandSelected (int band) override;

    CrossoverAudioProcessor& crossover;
    std::vector<LevelMeters> outputMeters; ///< a pair for each band
};

} // namespace corvane
