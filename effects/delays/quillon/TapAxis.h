#pragma once

#include "TapEngine.h"

#include <juce_core/juce_core.h>

namespace corvane
{

/** The time axis, on which each tap has a column centred on its delay. The first and the last one still lie on it. */
struct TapAxis
{
    static constexpr int columnWidth = 16;

    int width; ///< in pixels, from no delay to the longest

    int getColumnX (double seconds) const    { return juce::roundToInt (seconds * getPixelsPerSecond()); }
    int getCentreX (double seconds) const    { return getColumnX (seconds) + columnWidth / 2; }
    double getSeconds (double centreX) const    { return (centreX - columnWidth / 2) / getPixelsPerSecond(); }

private:
    double getPixelsPerSecond() const        { return std::max (1, width - columnWidth) / TapEngine::longestDelaySeconds; }
};

inline juce::String getMillisecondsText (double seconds)
{
    return juce::String (juce::roundToInt (seconds * 1000.0)) + " ms";
}

} // namespace corvane
