// JUCE's module of windows. Where nobody asks for a display, JUCE would take the first one, which may be somebody's desktop: when he
// logs out there, the host ends, and what it renders.

#include <clocale>
#include <cstdlib>
#include <stdlib.h>

/** JUCE asks for nothing but the display. */
static const char* getDisplayName (const char* variable)
{
    const auto* name = std::getenv (variable);
    return name != nullptr && *name != 0 ? name : ":none";
}

/** JUCE asks for the user's locale, "", before it takes for UTF-8 what X tells of a typed letter. A host may run in one of another
    encoding, or in none.
*/
static char* setLocaleOfKeys (int category, const char* name)
{
    auto* const found = name != nullptr && *name == 0 ? std::setlocale (category, "C.UTF-8") : nullptr;
    return found != nullptr ? found : std::setlocale (category, name);
}

#define getenv getDisplayName
#define setlocale setLocaleOfKeys
#include <juce_gui_basics/juce_gui_basics.cpp>
