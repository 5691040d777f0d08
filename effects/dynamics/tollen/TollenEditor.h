#pragma once

#include "TollenProcessor.h"
#include "effects/dynamics/common/DynamicsEditor.h"

namespace corvane
{

/** With the side-chain on, its level stands beside the curve. */
class DuckerAudioProcessorEditor : public DynamicsEditor
{
public:
    explicit DuckerAudioProcessorEditor (DuckerAudioProcessor&);

private:
    void resized() override;

    GainMeter sidechainMeter;
    const BoundParameter sidechain;
};

} // namespace corvane
