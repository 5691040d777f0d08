#pragma once

#include "GlobalSettings.h"
#include "platform/threads/Worker.h"
#include "platform/web/WebClient.h"

#include <optional>
#include <vector>

namespace corvane_utilities
{

/** A content pack that the account may download. */
struct Product
{
    juce::String id, name, version;
    juce::String link; ///< empty when there is none for this machine
    bool isLinkBad = false; ///< the service gave one that isn't safe, or no browser took it
    juce::String downloadedVersion, ignoredVersion;

    bool isNew() const;
    bool isOutdated() const; ///< newer than what was downloaded, ignored or not
};

/** The number by which versions are compared; 0 for none. */
int parseVersionNumber (const juce::String&);

/** Where the maker's service is. An empty address means that there is none, and then nothing is sent to anybody. */
struct DownloadService
{
    juce::String address;
    juce::StringArray sitesToProbe; ///< one that answers tells that the machine is online; empty: it counts as online

    static DownloadService getDefault();
};

/** The account's downloads: who is logged in, what the service offers, and what of it the user has or doesn't want. Nothing here
    waits for the network; a change message tells that something is new. Message thread.
*/
class DownloadsState : public juce::ChangeBroadcaster, private juce::ChangeListener, private juce::AsyncUpdater
{
public:
    enum class Status
    {
        unavailable,
        needsLogin,
        waitingForServer,
        newDownloadsAvailable,
        upToDate
    };

    /** Lists products whose id begins so. */
    DownloadsState (const juce::File& settingsFile, const juce::String& idPrefix, DownloadService);
    ~DownloadsState() override;

    Status getStatus() const;

    /** False in a build that knows no service: nobody can log in. */
    bool hasService() const;

    juce::String getEmail() const    { return settings.getValue ("email"); }

    /** What went wrong at the last login; empty when nothing did. */
    const juce::String& getFailure() const noexcept    { return failure; }

    /** Asks the service for the account's list. There is none until it has answered. */
    void login (const juce::String& email);
    void logout();

    /** Null while nobody is logged in. */
    const std::vector<Product>* getProducts() const    { return isLoggedIn ? &products : nullptr; }

    /** Hands the product's link to the browser, and remembers the version when that has taken it. */
    void download (const Product&);
    void markDownloaded (const juce::String& id, const juce::String& version);
    void ignore (const Product&);

private:
    struct Answer
    {
        std::vector<Product> products;
        juce::String failure;
    };

    using Work = std::function<void (corvane::WebClient&, corvane::Worker::Owner&)>;

    void startWorker (Work);
    void probe();
    void ask (const juce::URL&);
    static Answer readAnswer (const std::optional<corvane::WebRequest::Answer>&, const juce::String& prefix);
    void setVersion (const juce::Identifier& list, const juce::String& id, const juce::String& version);
    void applyVersions();

    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void handleAsyncUpdate() override;

    GlobalSettings settings;
    const juce::String prefix;
    const DownloadService service;

    std::vector<Product> products;
    juce::String failure;
    bool isLoggedIn = false, isOnline = false, isWaiting = false;

    // These two come from the worker and wait for the message thread.
    juce::CriticalSection lock;
    std::optional<Answer> answer;
    std::optional<bool> probeResult;

    std::unique_ptr<corvane::Worker> worker;

    JUCE_DECLARE_WEAK_REFERENCEABLE (DownloadsState)
};

} // namespace corvane_utilities
