/*
 * Keeps the packs that a service offers in step with what the settings say was downloaded or
 * ignored. Network work runs on one worker, which leaves its results in probeResult and answer
 * under the lock and triggers an async update. On the message thread handleAsyncUpdate() takes
 * them over, sets the flags that getStatus() reads and tells the listeners. Versions go through
 * the settings instead: setVersion() writes them there, and applyVersions() copies them into the
 * products.
 */
#include "DownloadsState.h"

#include "platform/desktop/DesktopOpener.h"
#include "platform/files/SafeValueTree.h"
#include "platform/web/WebAddress.h"

namespace corvane_utilities
{

namespace
{

constexpr corvane::WebRequest::Limits requestLimits { 15000, 8 << 20 }, probeLimits { 2000, 1 << 20 };
constexpr int mostRedirects = 5;
constexpr corvane::TreeLimits replyLimits { 8 << 20, 8, 100000 };

const juce::Identifier downloaded { "downloaded" }, ignored { "ignored" };

using Versions = std::map<juce::String, juce::String>; // by product

// A text such as "packA|1.2 packB|3.0" gives two entries. Where an id comes twice the later
// version wins, and an entry without a bar becomes an id with an empty version, which counts as 0.
Versions readVersionList (const juce::String& text)
{
    Versions versions;

    for (auto& entry : juce::StringArray::fromTokens (text, " \t\r\n", "\""))
        if (entry.isNotEmpty())
            versions[entry.upToFirstOccurrenceOf ("|", false, false)] = entry.fromFirstOccurrenceOf ("|", false, false);

    return versions;
}

juce::String writeVersionList (const Versions& versions)
{
    juce::StringArray entries;

    for (auto& [id, version] : versions)
        entries.add (id + "|" + version);

    return entries.joinIntoString (" ");
}

juce::String getUsualFailure()    { return TRANS ("Please check your username, password and internt connection and try again."); }

/** Ids and versions go into lists that blanks and bars divide. */
bool isPlain (const juce::String& text)    { return ! text.containsAnyOf (" \t\r\n|\""); }

} // namespace

// Each part weighs 256 times the next: "1.2.3" gives (1 * 256 + 2) * 256 + 3 = 66051, above
// "1.2.0" with 66048. Commas divide as dots do, and text without digits gives 0.
int parseVersionNumber (const juce::String& text)
{
    auto tokens = juce::StringArray::fromTokens (text, ",.", {});
    tokens.trim();
    tokens.removeEmptyStrings();
    juce::uint32 number = 0;

    for (auto& token : tokens)
        number = 256 * number + (juce::uint32) token.getIntValue();

    return (int) number;
}

bool Product::isOutdated() const    { return parseVersionNumber (downloadedVersion) < parseVersionNumber (version); }
// Ignoring holds for one version: with 1.1.0 downloaded and 1.2.0 ignored, an offer of 1.2.0 is
// outdated but not new, while 1.3.0 is new again.
bool Product::isNew() const    { return isOutdated() && parseVersionNumber (ignoredVersion) < parseVersionNumber (version); }

DownloadService DownloadService::getDefault()
{
    auto sites = juce::StringArray::fromTokens (CONTENT_PROBE_SITES, " ", {});
    sites.removeEmptyStrings();
    return { CONTENT_SERVICE_URL, sites };
}

//==============================================================================
DownloadsState::DownloadsState (const juce::File& settingsFile, const juce::String& idPrefix, DownloadService downloadService)
    : settings (settingsFile), prefix (idPrefix), service (std::move (downloadService))
{
    settings.addChangeListener (this);

    // Without a service isOnline stays false, so getStatus() says unavailable.
    if (hasService())
        probe();
}

DownloadsState::~DownloadsState()
{
    settings.removeChangeListener (this);
    // The work captures this object and may trigger an update, so the worker goes before the
    // pending update is cancelled; in the other order a late one could slip in between.
    worker = nullptr;
    cancelPendingUpdate();
}

DownloadsState::Status DownloadsState::getStatus() const
{
    // The order matters: waiting hides everything else, and new packs are reported even when
    // isOnline is false. A login that got no reply ends as unavailable, not as needsLogin.
    if (isWaiting)
        return Status::waitingForServer;

    if (isLoggedIn && std::any_of (products.begin(), products.end(), [] (auto& product) { return product.isNew(); }))
        return Status::newDownloadsAvailable;

    return ! isOnline ? Status::unavailable : isLoggedIn ? Status::upToDate : Status::needsLogin;
}

bool DownloadsState::hasService() const    { return corvane::isTrustworthyService (service.address); }

/** What another was doing is given up. */
void DownloadsState::startWorker (Work work)
{
    const auto client = std::make_shared<corvane::WebClient>();
    // The new worker is made before an assignment lets go of the old one, so without this line two
    // would exist at once.
    worker = nullptr;
    worker = std::make_unique<corvane::Worker> ([client, work = std::move (work)] (corvane::Worker::Owner& owner) { work (*client, owner); },
                                                [client] { client->interrupt(); });
}

void DownloadsState::login (const juce::String& email)
{
    if (isWaiting)
        return;

    if (! hasService())
    {
        failure = getUsualFailure();
        return sendChangeMessage();
    }

    settings.setValue ("email", email);
    failure.clear();
    isLoggedIn = false;
    isWaiting = true;

    const auto url = juce::URL (service.address + "/api/apprequests.php").withParameter ("request", "getVendryDownloads").withParameter ("username", email);
    ask (url);
    sendChangeMessage();
}

void DownloadsState::logout()
{
    isLoggedIn = false;
    products.clear();
    sendChangeMessage();
}

//==============================================================================
/** Looks whether anything answers. */
void DownloadsState::probe()
{
    startWorker ([this, sites = service.sitesToProbe] (corvane::WebClient& client, corvane::Worker::Owner& owner)
    {
        // The first site that answers ends the search; without sites nothing is fetched and the
        // result is true.
        const auto answers = sites.isEmpty()
                          || std::any_of (sites.begin(), sites.end(), [&] (auto& site) { return client.fetch (juce::URL (site), probeLimits).has_value(); });

        owner.tell ([&]
        {
            const juce::ScopedLock guard (lock);
            probeResult = answers;
            triggerAsyncUpdate();
        });
    });
}

/** Asks for the list. */
void DownloadsState::ask (const juce::URL& url)
{
    startWorker ([this, url, idPrefix = prefix] (corvane::WebClient& client, corvane::Worker::Owner& owner)
    {
        const auto reply = client.fetch (url, requestLimits, mostRedirects);
        auto newAnswer = readAnswer (reply, idPrefix);

        owner.tell ([&]
        {
            // Both are set under one lock, so that handleAsyncUpdate() can't find an answer
            // without the online state that belongs to it. A reply that readAnswer() rejects still
            // counts as online.
            const juce::ScopedLock guard (lock);
            probeResult = reply.has_value();
            answer = std::move (newAnswer);
            triggerAsyncUpdate();
        });
    });
}

DownloadsState::Answer DownloadsState::readAnswer (const std::optional<corvane::WebRequest::Answer>& reply, const juce::String& prefix)
{
    constexpr int isList = 200;

    if (! reply.has_value())
        return { {}, getUsualFailure() };

    const auto text = juce::String::fromUTF8 (static_cast<const char*> (reply->bytes.getData()), (int) reply->bytes.getSize());
    const auto document = reply->status == isList ? corvane::parseUntrustedXml (text, replyLimits) : nullptr;

    // A reply that isn't a list may carry its reason: "ERROR=No such user" is shown as "No such
    // user", cut to 500 characters. Any status but 200 ends here too, even with a well-formed
    // list.
    if (document == nullptr)
        return { {}, text.startsWith ("ERROR=") ? text.fromFirstOccurrenceOf ("ERROR=", false, false).substring (0, 500)
                                                : getUsualFailure() };

    Answer result;

    for (auto* element : document->getChildIterator())
    {
        const auto get = [&] (const char* name) { return element->getStringAttribute (name); };
        const auto link = element->hasAttribute ("linuxURL64") ? get ("linuxURL64") : get ("linuxURL");
        // An address that isn't accepted is dropped, but its product stays listed with isLinkBad
        // set. A missing address leaves that mark off.
        const auto isLinkSafe = corvane::isPlainHttpsAddress (link);
        Product product { get ("id"), get ("name"), get ("version"), isLinkSafe ? link : juce::String(), ! isLinkSafe && link.isNotEmpty(), {}, {} };

        if (product.id.isNotEmpty() && product.id.startsWith (prefix) && isPlain (product.id) && isPlain (product.version))
            result.products.push_back (std::move (product));
    }

    return result;
}

void DownloadsState::handleAsyncUpdate()
{
    std::optional<Answer> newAnswer;

    {
        const juce::ScopedLock guard (lock);
        // Taking the result empties it; an update that brings none leaves isOnline as it was.
        isOnline = std::exchange (probeResult, {}).value_or (isOnline);
        newAnswer.swap (answer);
    }

    if (newAnswer.has_value())
    {
        isWaiting = false;
        failure = newAnswer->failure;
        // An answer without a failure logs in, even when its list is empty.
        isLoggedIn = failure.isEmpty();
        products = std::move (newAnswer->products);
        applyVersions();
    }

    sendChangeMessage();
}

//==============================================================================
void DownloadsState::setVersion (const juce::Identifier& list, const juce::String& id, const juce::String& version)
{
    if (! isPlain (id) || ! isPlain (version))
        return;

    settings.change (list, [&] (const juce::String& text)
    {
        auto versions = readVersionList (text);
        versions[id] = version;
        return writeVersionList (versions);
    });

    applyVersions();
    sendChangeMessage();
}

void DownloadsState::download (const Product& product)
{
    // The callback may come when this object or the product is gone, so it holds a weak reference
    // and its own copies of the id and version.
    corvane::openWebPage (product.link, [state = juce::WeakReference<DownloadsState> (this), id = product.id, version = product.version] (bool wasTaken)
    {
        if (state == nullptr)
            return;

        for (auto& offered : state->products)
            if (offered.id == id)
                offered.isLinkBad = ! wasTaken;

        if (wasTaken)
            state->markDownloaded (id, version);
        else
            state->sendChangeMessage();
    });
}

void DownloadsState::markDownloaded (const juce::String& id, const juce::String& version)    { setVersion (downloaded, id, version); }
void DownloadsState::ignore (const Product& product)    { setVersion (ignored, product.id, product.version); }

void DownloadsState::applyVersions()
{
    auto downloadedVersions = readVersionList (settings.getValue (downloaded)), ignoredVersions = readVersionList (settings.getValue (ignored));

    for (auto& product : products)
    {
        // A product that isn't in the list gets an empty version, which counts as 0. The lookup
        // adds it to these local maps only, not to the settings.
        product.downloadedVersion = downloadedVersions[product.id];
        product.ignoredVersion = ignoredVersions[product.id];
    }
}

void DownloadsState::changeListenerCallback (juce::ChangeBroadcaster*)
{
    applyVersions();
    sendChangeMessage();
}

} // namespace corvane_utilities
