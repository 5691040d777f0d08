/*
 * Fetches the newest version number from a web service and hands it, with the running version, to
 * the registered callbacks. The first callback starts a worker, which fetches the reply, leaves
 * its text in answer and triggers an async update. handleAsyncUpdate then parses that text on the
 * message thread and serves the callbacks. One that registers after the answer is served by
 * another async update.
 */
#include "UpdateChecker.h"

#include "platform/files/SafeValueTree.h"
#include "platform/web/WebAddress.h"
#include "platform/web/WebClient.h"

namespace corvane
{

namespace
{
constexpr int timeOutMs = 3000;
constexpr TreeLimits replyLimits { 64 * 1024, 8, 1000 };
} // namespace

UpdateChecker::UpdateChecker (const PluginInfo& pluginInfo)
    : downloadUrl (pluginInfo.productPageUrl), info (pluginInfo), currentVersion (versionStringToNumber (info.version))
{
}

UpdateChecker::~UpdateChecker()
{
    // The worker goes before the cancel: the other way round it could still trigger an update
    // afterwards.
    worker = nullptr;
    cancelPendingUpdate();
}

//==============================================================================
UpdateChecker::Callback::Callback (UpdateChecker& owner) : checker (owner)
{
    if (! isTrustworthyService (checker.info.updateServiceUrl))
        return;

    checker.callbacks.add (this);

    // A late callback is answered through the message loop, not from here, where its derived class
    // isn't constructed yet and versionInfoReceived is still pure virtual.
    if (checker.isFinished)
        checker.triggerAsyncUpdate();
    else if (checker.worker == nullptr)
        checker.ask();
}

UpdateChecker::Callback::~Callback()
{
    checker.callbacks.removeFirstMatchingValue (this);
}

//==============================================================================
void UpdateChecker::ask()
{
    const auto url = juce::URL (info.updateServiceUrl)
                         .getChildURL ("api/apprequests.php")
                         .withParameter ("request", "getProductVersion")
                         .withParameter ("id", info.pluginID);
    const auto client = std::make_shared<WebClient>();

    const auto work = [this, client, url] (Worker::Owner& owner)
    {
        const auto reply = client->fetch (url, { timeOutMs, replyLimits.bytes });

        owner.tell ([&]
        {
            if (reply.has_value() && reply->status == 200)
                answer = reply->bytes.toString();

            triggerAsyncUpdate();
        });
    };

    worker = std::make_unique<Worker> (work, [client] { client->interrupt(); });
}

void UpdateChecker::readVersions (const juce::String& reply)
{
    for (const auto& product : readValueTreeFromUntrustedXml (reply, replyLimits))
    {
        if (! product.hasType ("PRODUCT") || product["id"].toString() != info.pluginID)
            continue;

        // A product without a version counts as being at the running one, so nothing newer seems
        // to be on offer.
        latestVersion = versionStringToNumber (product.getProperty ("version", info.version).toString());

        if (isPlainHttpsAddress (product["url"].toString()))
            downloadUrl = juce::URL (product["url"].toString());

        return;
    }
}

void UpdateChecker::handleAsyncUpdate()
{
    // The reply is parsed on the first update only; later ones just serve callbacks that came
    // late.
    if (! std::exchange (isFinished, true))
        readVersions (answer);

    // A callback may take others with it, so each is removed before it is called.
    while (! callbacks.isEmpty())
        callbacks.removeAndReturn (0)->versionInfoReceived (currentVersion, latestVersion);
}

//==============================================================================
int versionStringToNumber (const juce::String& text)
{
    int result = 0;

    // Each component moves the earlier ones up a byte: "2.300" gives 2 * 256 + 255 = 767. The
    // unsigned shift drops a fifth component's overflow without undefined behaviour, and empty
    // tokens don't count.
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
