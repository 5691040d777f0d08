#pragma once

#include "TollenProcessor.h"
#include "effects/dynamics/common/DynamicsEditor.h"

namespace corvane
{

/** With the side-chain on, its level stands beside that of the input. */
class DuckerAudioProcessorEditor : public DynamicsEditor
{
public:
    explicit DuckerAudioProcessorEditor (DuckerAudioProcessor&);

private:
    void layoutInputMeters (juce::Rectangle<int>& area) override;

    GainMeter sidechainMeter;
    const BoundParameter sidechain;
};

} // namespace corvane
