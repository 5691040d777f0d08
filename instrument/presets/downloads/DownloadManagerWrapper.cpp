#include "DownloadManagerWrapper.h"

namespace corvane_utilities
{

static juce::String getLoginMessage()
{
    return TRANS ("Login with your Corvane account details to see available content downloads and updates.") + "\n"
           + TRANS ("You must do this to download presets and sound content");
}

DownloadManagerWrapper::DownloadManagerWrapper (const juce::String& productID, const juce::String& productVersion, const juce::File& settingsFile,
                                                DownloadService service)
    : state (settingsFile, productID, service), manager (state, getLoginMessage())
{
    manager.onClose = [this]
    {
        wasOpened = false;
        wasClosed = true;
        setVisible (false);

        if (onClose)
            onClose();
    };

    addAndMakeVisible (manager);
    state.addChangeListener (this);

    if (service.address.isEmpty())
        return;

    // What runs here is not offered as new.
    state.markDownloaded (productID, productVersion);

    if (state.getEmail().isNotEmpty())
        state.login (state.getEmail());
}

DownloadManagerWrapper::~DownloadManagerWrapper()    { state.removeChangeListener (this); }

void DownloadManagerWrapper::show()
{
    wasOpened = true;
    setVisible (true);
}

void DownloadManagerWrapper::changeListenerCallback (juce::ChangeBroadcaster*)
{
    const auto status = state.getStatus();

    if (wasOpened || wasClosed || status == DownloadsState::Status::waitingForServer)
        return;

    // Who has just tried to log in wants to know why it didn't work.
    const auto hasNews = status == DownloadsState::Status::needsLogin || status == DownloadsState::Status::newDownloadsAvailable;
    setVisible (hasNews || (isVisible() && state.getFailure().isNotEmpty()));
}

void DownloadManagerWrapper::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (0xbb000000));

    const auto panel = manager.getBounds().toFloat();
    g.setColour (juce::Colour (0xff252529));
    g.fillRoundedRectangle (panel, 8.0f);
    g.setColour (juce::Colours::white.withAlpha (0.2f));
    g.drawRoundedRectangle (panel.reduced (0.5f), 8.0f, 1.0f);
}

void DownloadManagerWrapper::resized()    { manager.setBounds (getLocalBounds().withSizeKeepingCentre (600, 400)); }

} // namespace corvane_utilities
