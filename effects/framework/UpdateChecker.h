#pragma once

#include "PluginInfo.h"
#include "platform/web/WebRequest.h"

#include <juce_events/juce_events.h>

namespace corvane
{

/** Asks the maker's service once, on a thread of its own, whether a newer version of the effect exists.

    The first callback that registers starts the question; every callback hears the answer once, on the message thread.
    Without an address to ask there is no thread and no answer.
*/
class UpdateChecker : private juce::AsyncUpdater,
                      private juce::Thread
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
    void run() override;
    void handleAsyncUpdate() override;
    void readVersions (const juce::String& reply);

    const PluginInfo info;
    const int currentVersion;
    int latestVersion = 0;
    std::atomic<bool> isFinished { false };
    juce::Array<Callback*> callbacks;
    std::unique_ptr<WebRequest> request;
};

/** One byte for each component: "1.0.25" is 0x010019. Components beyond 255 count as 255. */
int versionStringToNumber (const juce::String&);
juce::String versionNumberToString (int version);

} // namespace corvane
