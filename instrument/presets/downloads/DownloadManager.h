#pragma once

#include "DownloadsState.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane_utilities
{

/** The account's content packs, or the page on which one logs in to see them. */
class DownloadManager : public juce::Component, private juce::ChangeListener
{
public:
    DownloadManager (DownloadsState&, const juce::String& loginMessage);
    ~DownloadManager() override;

    std::function<void()> onClose;

    void resized() override;

private:
    class LoginPage;
    class DownloadsList;

    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void showState();

    DownloadsState& state;
    std::unique_ptr<LoginPage> loginPage;
    std::unique_ptr<DownloadsList> list;
    juce::TextButton logoutButton { TRANS ("Logout") }, closeButton { TRANS ("Close") };
};

} // namespace corvane_utilities
