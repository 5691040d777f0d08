// JUCE's module of windows. Where nobody asks for a display, JUCE would take the first one, which may be somebody's desktop: when he
// logs out there, the host ends, and what it renders.

#include <cstdlib>
#include <stdlib.h>

/** JUCE asks for nothing but the display. */
static const char* getDisplayName (const char* variable)
{
    const auto* name = std::getenv (variable);
    return name != nullptr && *name != 0 ? name : ":none";
}

#define getenv getDisplayName
#include <juce_gui_basics/juce_gui_basics.cpp>
