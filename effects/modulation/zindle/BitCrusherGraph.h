#pragma once

#include "ZindleProcessor.h"
#include "effects/editor/BoundParameter.h"

#include <list>

namespace corvane
{

/** What the current settings make of one period of a sine. */
class BitCrusherGraph : public juce::Component
{
public:
    explicit BitCrusherGraph (BitCrusherAudioProcessor&);

private:
    void paint (juce::Graphics&) override;
    void resized() override { updateCurve(); }
    void updateCurve();

    const BitCrusherAudioProcessor& processor;
    std::list<BoundParameter> parameters;
    juce::Path curve;
};

} // namespace corvane
