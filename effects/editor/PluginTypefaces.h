#pragma once

#include <juce_graphics/juce_graphics.h>

namespace corvane
{

/** The typefaces that the effects bring along. */
struct PluginTypefaces
{
    /** The embedded face that a font stands for, or null if it names one of the system's. */
    juce::Typeface::Ptr find (const juce::Font&) const;

    const juce::Typeface::Ptr sans, sansBold, mono, monoMedium, condensed, title, titleBold, titleLight;

    PluginTypefaces();
};

} // namespace corvane
