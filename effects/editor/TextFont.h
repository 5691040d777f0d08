#pragma once

#include <juce_graphics/juce_graphics.h>

namespace corvane
{

/** What labels, values and buttons are set in. */
inline juce::Font getTextFont()
{
    return juce::Font().withPointHeight (13.0f);
}

} // namespace corvane
