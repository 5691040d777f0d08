/*
 * Makes a temporary folder, points an environment variable to it, and undoes both on destruction;
 * the process number in the folder's name keeps test processes running side by side apart.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <optional>
#include <string>
#include <unistd.h>

namespace host
{

/** A folder of this test's own, to which an environment variable points meanwhile. */
class ScopedFolder
{
public:
    // The old value is copied before the body sets the new one.
    ScopedFolder (const char* variableName, const std::string& name) : variable (variableName), before (getenv (variableName))
    {
        std::filesystem::create_directories (path = std::filesystem::temp_directory_path() / (name + std::to_string (getpid())));
        setenv (variable, path.c_str(), 1);
    }

    ~ScopedFolder()
    {
        before.has_value() ? setenv (variable, before->c_str(), 1) : unsetenv (variable);
        std::filesystem::remove_all (path);
    }

    std::filesystem::path path;

private:
    // Nothing and an empty text differ: a variable that was unset is unset again.
    static std::optional<std::string> getenv (const char* name)
    {
        const auto* text = std::getenv (name);
        return text != nullptr ? std::optional<std::string> (text) : std::nullopt;
    }

    const char* const variable;
    const std::optional<std::string> before;
};

} // namespace host
