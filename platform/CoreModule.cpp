// JUCE's core module. By itself it believes whatever HOME says. Where that is "~", it would look up "~" in HOME again and again, until the
// host crashes. Other relative paths would lead to wherever the host was started.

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
