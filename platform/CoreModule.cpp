// JUCE's core module. It takes HOME as it is: to know what "~" is, it would ask for the user's home, which is "~", until the host ends.
// Other paths without a beginning would lead to wherever the host was started.

#include <cstdlib>
#include <stdlib.h>
#include <string_view>

/** HOME, XDG_CONFIG_HOME and their like count only with an absolute path. JUCE then asks the system for the user's home. */
static const char* getVariable (const char* name)
{
    const std::string_view variable (name);
    const auto* value = std::getenv (name);
    const auto isFolder = variable.size() >= 4 && variable.substr (variable.size() - 4) == "HOME";
    return value != nullptr && isFolder && *value != '/' ? nullptr : value;
}

#define getenv getVariable
#include <juce_core/juce_core.cpp>
