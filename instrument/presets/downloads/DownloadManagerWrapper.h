#pragma once

#include "DownloadManager.h"

namespace corvane_utilities
{

/** Lays the download manager over the instrument's window. It looks for news when the window opens, and shows itself when there are
    some or when nobody has ever logged in; what the user opened stays until it is closed.
*/
class DownloadManagerWrapper : public juce::Component, private juce::ChangeListener
{
public:
    DownloadManagerWrapper (const juce::String& productID, const juce::String& productVersion, const juce::File& settingsFile, DownloadService);
    ~DownloadManagerWrapper() override;

    /** Looks for news again. */
    void show();

    /** The user has closed it. */
    std::function<void()> onClose;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void askForNews();
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    DownloadsState state;
    DownloadManager manager;
    bool wasOpened = false, wasClosed = false, wasWaiting = false;
};

} // namespace corvane_utilities
