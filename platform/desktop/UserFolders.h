#pragma once

#include <juce_core/juce_core.h>

namespace corvane
{

/** Where this user's settings and presets live: $XDG_CONFIG_HOME, else ~/.config. */
inline juce::File getUserConfigFolder()
{
    const auto usual = juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile (".config");
    return juce::SystemStats::getEnvironmentVariable ("XDG_CONFIG_HOME", usual.getFullPathName());
}

} // namespace corvane
