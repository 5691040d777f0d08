#pragma once

#include "ReverbResponse.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** The reverb's tail over time, as long as it can be heard. */
class ReverbResponseComponent : public juce::Component
{
public:
    void setResponse (std::shared_ptr<const ReverbResponse>);

private:
    void paint (juce::Graphics&) override;

    std::shared_ptr<const ReverbResponse> response;
};

} // namespace corvane
