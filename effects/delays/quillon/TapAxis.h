#pragma once

#include "TapEngine.h"

#include <juce_core/juce_core.h>

namespace corvane
{

/** The time axis on which taps stand in columns, each centred on its delay. The first and the last one still lie on it. */
struct TapAxis
{
    static constexpr int columnWidth = 16;

    int width; ///< in pixels, from no delay to the longest

    int getColumnX (double seconds) const    { return juce::roundToInt (getLength() * seconds / TapEngine::longestDelaySeconds); }
    int getCentreX (double seconds) const    { return getColumnX (seconds) + columnWidth / 2; }
    double getSeconds (int centreX) const    { return (centreX - columnWidth / 2) / getLength() * TapEngine::longestDelaySeconds; }

private:
    double getLength() const                 { return std::max (1, width - columnWidth); }
};

} // namespace corvane
