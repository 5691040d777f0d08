#pragma once

#include "PluginInfo.h"
#include "platform/threads/Worker.h"

#include <juce_events/juce_events.h>

namespace corvane
{

/** Asks the maker's service once, on a thread of its own, whether a newer version of the effect exists.

    The first callback that registers starts the question; every callback hears the answer once, on the message thread.
    Without an address to ask there is no thread and no answer.
*/
class UpdateChecker : private juce::AsyncUpdater
{
public:
    explicit UpdateChecker (const PluginInfo&);
    ~UpdateChecker() override;

    class Callback
    {
    public:
        explicit Callback (UpdateChecker&);
        virtual ~Callback();

        /** The latest version is 0 when the service didn't know it. */
        virtual void versionInfoReceived (int currentVersion, int latestVersion) = 0;

    private:
        UpdateChecker& checker;
    };

    /** Where a newer version is found: an https address, or empty when there is none to offer. Read it on the message
        thread once the answer has come.
    */
    juce::URL downloadUrl;

private:
    void ask();
    void handleAsyncUpdate() override;
    void readVersions (const juce::String& reply);

    const PluginInfo info;
    const int currentVersion;
    int latestVersion = 0;
    juce::Array<Callback*> callbacks;

    juce::String answer; ///< the worker's; empty when there was none
    bool isFinished = false;
    std::unique_ptr<Worker> worker;
};

/** One byte for each component: "1.0.25" is 0x010019. Components beyond 255 count as 255. */
int versionStringToNumber (const juce::String&);
juce::String versionNumberToString (int version);

} // namespace corvane
