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

    askForNews();
}

DownloadManagerWrapper::~DownloadManagerWrapper()    { state.removeChangeListener (this); }

void DownloadManagerWrapper::askForNews()
{
    if (state.hasService() && state.getEmail().isNotEmpty())
        state.login (state.getEmail());
}

void DownloadManagerWrapper::show()
{
    if (! std::exchange (wasOpened, true))
        askForNews();

    setVisible (true);
}

void DownloadManagerWrapper::changeListenerCallback (juce::ChangeBroadcaster*)
{
    using Status = DownloadsState::Status;
    const auto status = state.getStatus();
    const auto hasAnswer = std::exchange (wasWaiting, status == Status::waitingForServer) && ! wasWaiting;

    if (wasOpened || wasClosed)
        return;

    // What went wrong is for those who look at the login page, and doesn't call those who play.
    if (state.getFailure().isNotEmpty())
        return;

    // It goes by itself only when a login has brought nothing new. Who has just chosen something wants to see it.
    if (status == Status::needsLogin || status == Status::newDownloadsAvailable)
        setVisible (true);
    else if (hasAnswer)
        setVisible (false);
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
