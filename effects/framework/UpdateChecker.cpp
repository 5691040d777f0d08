#include "UpdateChecker.h"

#include "platform/files/SafeValueTree.h"
#include "platform/web/WebAddress.h"

namespace corvane
{

namespace
{
constexpr int timeOutMs = 3000;
constexpr TreeLimits replyLimits { 64 * 1024, 8, 1000 };
} // namespace

UpdateChecker::UpdateChecker (const PluginInfo& pluginInfo)
    : Thread ("UpdateChecker"), downloadUrl (pluginInfo.productPageUrl), info (pluginInfo),
      currentVersion (versionStringToNumber (info.version))
{
    if (isTrustworthyService (info.updateServiceUrl))
        request = std::make_unique<WebRequest> (juce::URL (info.updateServiceUrl)
                                                    .getChildURL ("api/apprequests.php")
                                                    .withParameter ("request", "getProductVersion")
                                                    .withParameter ("id", info.pluginID),
                                                WebRequest::Limits { timeOutMs, replyLimits.bytes });
}

UpdateChecker::~UpdateChecker()
{
    signalThreadShouldExit();

    if (isThreadRunning())
        request->cancel();

    stopThread (-1); // the request ends by itself within its time-out
    cancelPendingUpdate();
}

//==============================================================================
UpdateChecker::Callback::Callback (UpdateChecker& owner) : checker (owner)
{
    if (checker.request == nullptr)
        return;

    checker.callbacks.add (this);

    if (checker.isFinished)
        checker.triggerAsyncUpdate();
    else if (! checker.isThreadRunning())
        checker.startThread (Priority::low);
}

UpdateChecker::Callback::~Callback()
{
    checker.callbacks.removeFirstMatchingValue (this);
}

//==============================================================================
void UpdateChecker::run()
{
    if (const auto answer = request->read(); answer.has_value() && answer->status == 200)
        readVersions (answer->bytes.toString());

    isFinished = true;
    triggerAsyncUpdate();
}

void UpdateChecker::readVersions (const juce::String& reply)
{
    for (const auto& product : readValueTreeFromUntrustedXml (reply, replyLimits))
    {
        if (! product.hasType ("PRODUCT") || product["id"].toString() != info.pluginID)
            continue;

        latestVersion = versionStringToNumber (product.getProperty ("version", info.version).toString());

        if (isPlainHttpsAddress (product["url"].toString()))
            downloadUrl = juce::URL (product["url"].toString());

        return;
    }
}

void UpdateChecker::handleAsyncUpdate()
{
    // A callback may take others with it, so each is removed before it is called.
    while (! callbacks.isEmpty())
        callbacks.removeAndReturn (0)->versionInfoReceived (currentVersion, latestVersion);
}

//==============================================================================
int versionStringToNumber (const juce::String& text)
{
    int result = 0;

    for (const auto& token : juce::StringArray::fromTokens (text, ",.", {}))
        if (token.trim().isNotEmpty())
            result = (int) ((juce::uint32) result << 8) + juce::jlimit (0, 255, token.trim().getIntValue());

    return result;
}

juce::String versionNumberToString (int version)
{
    return juce::String ((version >> 16) & 255) + "." + juce::String ((version >> 8) & 255) + "." + juce::String (version & 255);
}

} // namespace corvane
