#pragma once

#include "ReverbResponse.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** The spectrum of the reverb's tail as it fades: time runs from the back to the front. */
class ReverbFreqResponseComponent : public juce::Component
{
public:
    void setResponse (std::shared_ptr<const ReverbResponse>);

private:
    void paint (juce::Graphics&) override;
    void drawFrequencies (juce::Graphics&, juce::Rectangle<float> rearPlot) const;
    void drawTimes (juce::Graphics&, juce::Point<float> rear, juce::Point<float> front) const;

    std::shared_ptr<const ReverbResponse> response;
};

} // namespace corvane
