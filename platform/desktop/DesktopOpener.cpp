#include "DesktopOpener.h"

#include "platform/web/WebAddress.h"

#include <csignal>
#include <deque>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace corvane
{

namespace
{

using Programs = std::deque<std::string>;

/** Starts a program in a session of its own, with none of the host's files and signal settings. Unlike a fork, this
    leaves the host's memory alone, which the audio threads would notice. Returns 0 when there is no such program.
*/
pid_t start (const std::string& program, const std::string& argument)
{
    posix_spawnattr_t attributes;
    posix_spawn_file_actions_t actions;
    sigset_t none, all;
    sigemptyset (&none);
    sigfillset (&all);

    posix_spawnattr_init (&attributes);
    posix_spawnattr_setsigmask (&attributes, &none);
    posix_spawnattr_setsigdefault (&attributes, &all);
    posix_spawnattr_setflags (&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    posix_spawn_file_actions_init (&actions);
    posix_spawn_file_actions_addclosefrom_np (&actions, STDERR_FILENO + 1);

    char* const arguments[] { const_cast<char*> (program.c_str()), const_cast<char*> (argument.c_str()), nullptr };
    pid_t process = 0;
    const auto error = posix_spawnp (&process, program.c_str(), &actions, &attributes, arguments, environ);

    posix_spawn_file_actions_destroy (&actions);
    posix_spawnattr_destroy (&attributes);
    return error == 0 ? process : 0;
}

/** Collects the programs that have ended, and tries the next one where one has failed. */
class Launcher : private juce::Timer,
                 private juce::DeletedAtShutdown
{
public:
    Launcher() = default;
    ~Launcher() override { clearSingletonInstance(); }

    /** False when none of them is there. */
    bool open (const std::string& argument, Programs programs)
    {
        while (! programs.empty())
        {
            const auto process = start (programs.front(), argument);
            programs.pop_front();

            if (process != 0)
            {
                attempts.push_back ({ process, argument, std::move (programs) });
                startTimer (200);
                return true;
            }
        }

        return false;
    }

    JUCE_DECLARE_SINGLETON (Launcher, false)

private:
    struct Attempt
    {
        pid_t process;
        std::string argument;
        Programs programsLeft;
    };

    void timerCallback() override
    {
        for (auto& attempt : std::exchange (attempts, {}))
        {
            int status = 0;
            const auto ended = waitpid (attempt.process, &status, WNOHANG);

            if (ended == 0)
                attempts.push_back (std::move (attempt));
            else if (ended > 0 && status != 0)
                open (attempt.argument, std::move (attempt.programsLeft));
        }

        if (attempts.empty())
            stopTimer();
    }

    std::vector<Attempt> attempts;
};

JUCE_IMPLEMENT_SINGLETON (Launcher)

} // namespace

void openDocument (const juce::File& file)
{
    if (file.existsAsFile())
        Launcher::getInstance()->open (file.getFullPathName().toStdString(),
                                       { "xdg-open", "evince", "okular", "firefox", "mozilla", "chromium-browser" });
}

void openFolder (const juce::File& folder)
{
    if (folder.isDirectory())
        Launcher::getInstance()->open (folder.getFullPathName().toStdString(), { "xdg-open" });
}

bool openWebPage (const juce::String& address)
{
    return isPlainHttpsAddress (address) && Launcher::getInstance()->open (address.toStdString(), { "xdg-open", "firefox", "chromium-browser" });
}

} // namespace corvane
