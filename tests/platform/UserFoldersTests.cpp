/*
 * Sets HOME and XDG_CONFIG_HOME to good, relative, empty and missing values and checks which
 * configuration folder results.
 */
#include "platform/desktop/UserFolders.h"

#include <gtest/gtest.h>

#include <pwd.h>
#include <unistd.h>

/** What a session may have set by mistake leads neither back into itself nor to wherever the host was started. */
TEST (UserFolders, AreThoseOfTheSystemUnlessTheEnvironmentHasAnAbsolutePath)
{
    // A null pointer removes the variable, which is a different case from setting it to an empty
    // text.
    const auto set = [] (const char* variable, const char* path) { path != nullptr ? setenv (variable, path, 1) : unsetenv (variable); };
    const auto* const user = getpwuid (getuid());
    ASSERT_NE (user, nullptr);
    // The home folder in the user database doesn't depend on HOME. It is copied, as a later
    // getpwuid may overwrite the entry.
    const std::string own = user->pw_dir;

    const struct
    {
        const char *home, *config;
        std::string folder;
    } cases[] = {
        { "/a b", "/c", "/c" },           { "/a b", nullptr, "/a b/.config" }, { "/a b", "~/c", "/a b/.config" },
        { "/a b", "c", "/a b/.config" },  { "~", "", own + "/.config" },       { "~/studio", nullptr, own + "/.config" },
        { "studio", nullptr, own + "/.config" }, { "", nullptr, own + "/.config" },   { nullptr, nullptr, own + "/.config" },
    };

    // With HOME "/a b" and a configuration path "c", the relative path is ignored and "/a
    // b/.config" is used. If HOME is "~/studio", that isn't absolute either, so the user's own
    // folder takes its place.
    for (const auto& c : cases)
    {
        set ("HOME", c.home);
        set ("XDG_CONFIG_HOME", c.config);
        EXPECT_EQ (corvane::getUserConfigFolder().getFullPathName().toStdString(), c.folder);
    }
}
