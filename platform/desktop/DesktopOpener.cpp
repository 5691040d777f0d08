/*
 * Hands files, folders and https pages to desktop programs, starting one after another until one
 * takes the argument. The functions at the end check what they are given and pass a list of
 * program names to one shared Launcher. It keeps each started program as an attempt and looks at
 * them every 200 ms, so that a failure leads on to the next name.
 */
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
using Answer = std::function<void (bool wasTaken)>;

/** Some hand the address over and end, others are the browser themselves. One that knows no browser fails sooner. */
constexpr juce::uint32 msUntilTaken = 2000;

/** Collects the programs that have ended, and tries the next one where one has failed. */
class Launcher : private juce::Timer,
                 private juce::DeletedAtShutdown
{
public:
    Launcher() = default;
    ~Launcher() override { clearSingletonInstance(); }

    void open (const std::string& argument, Programs programs, Answer answer = {})
    {
        // A name that can't be started costs no wait: the next one is tried in the same call. If
        // none is left, the answer is false, before this returns.
        while (! programs.empty())
        {
            const auto process = startHelperProgram ({ programs.front(), argument });
            programs.pop_front();

            if (process != 0)
            {
                attempts.push_back ({ process, argument, std::move (programs), std::move (answer), juce::Time::getMillisecondCounter() });
                startTimer (200);
                return;
            }
        }

        if (answer)
            answer (false);
    }

    JUCE_DECLARE_SINGLETON (Launcher, false)

private:
    struct Attempt
    {
        pid_t process;
        std::string argument;
        Programs programsLeft;
        Answer answer;
        juce::uint32 startTime;
    };

    void timerCallback() override
    {
        // The list is taken out first, as open and the answers may add attempts to the member
        // while this loop runs.
        for (auto& attempt : std::exchange (attempts, {}))
        {
            int status = 0;
            const auto ended = waitpid (attempt.process, &status, WNOHANG);
            const auto hasFailed = ended > 0 && status != 0;

            if (hasFailed)
            {
                open (attempt.argument, std::move (attempt.programsLeft), std::move (attempt.answer));
                continue;
            }

            // waitpid gives 0 while the program runs and -1 when something else has collected it,
            // which counts as taken. One started at 5000 is taken at the first look after 7000.
            const auto wasTaken = ended != 0 || juce::Time::getMillisecondCounter() - attempt.startTime > msUntilTaken;
            // Taking the answer out makes it come once at most: a program that fails later still
            // leads to the next, but silently.
            const auto answer = wasTaken ? std::exchange (attempt.answer, {}) : Answer();

            if (ended == 0)
                attempts.push_back (std::move (attempt));

            if (answer)
                answer (true);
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

void openWebPage (const juce::String& address, Answer answer)
{
    if (isPlainHttpsAddress (address))
        Launcher::getInstance()->open (address.toStdString(), { "xdg-open", "firefox", "chromium-browser" }, std::move (answer));
    else if (answer)
        answer (false);
}

} // namespace corvane
