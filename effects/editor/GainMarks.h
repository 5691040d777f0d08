#pragma once

#include "GainMeter.h"

namespace corvane
{

/** The decibel scale beside a meter. It needs a place of its own, a little longer than the meter. */
class GainMarks : public juce::Component
{
public:
    explicit GainMarks (const GainMeter&);

    void paint (juce::Graphics&) override;

private:
    const GainMeter& meter;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (GainMarks)
};

} // namespace corvane
