#include "DesktopOpener.h"

#include "HelperProgram.h"
#include "platform/web/WebAddress.h"

#include <deque>
#include <sys/wait.h>

namespace corvane
{

namespace
{

using Programs = std::deque<std::string>;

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
            const auto process = startHelperProgram ({ programs.front(), argument });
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
