#pragma once

#include "FrequencyGainGrid.h"
#include "Spectroscope.h"

namespace corvane
{

/** Several analysers on top of each other, all to one scale. */
class ScopeContainer : public juce::Component
{
public:
    explicit ScopeContainer (std::vector<std::unique_ptr<Spectroscope>>);

    void setScale (const SpectrumScale&);

    void resized() override;

private:
    const std::vector<std::unique_ptr<Spectroscope>> scopes;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (ScopeContainer)
};

} // namespace corvane
