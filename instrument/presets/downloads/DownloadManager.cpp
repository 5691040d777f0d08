#include "DownloadManager.h"

namespace corvane_utilities
{

/** Asks for the account's address, and tells what went wrong. */
class DownloadManager::LoginPage : public juce::Component, private juce::Timer
{
public:
    LoginPage (DownloadsState& s, const juce::String& loginMessage) : state (s), invitation (loginMessage)
    {
        for (auto* part : std::initializer_list<juce::Component*> { &message, &address, &loginButton })
            addAndMakeVisible (part);

        message.setJustificationType (juce::Justification::centred);
        message.setMinimumHorizontalScale (0.9f);
        message.setColour (juce::Label::textColourId, juce::Colours::white);
        address.setColour (juce::TextEditor::backgroundColourId, juce::Colour (0xff151518));
        address.setColour (juce::TextEditor::outlineColourId, juce::Colours::white.withAlpha (0.2f));
        address.setColour (juce::TextEditor::textColourId, juce::Colours::white);
        address.setJustification (juce::Justification::centredLeft);
        address.setIndents (8, 0);
        address.setText (state.getEmail(), false);
        address.setTextToShowWhenEmpty (TRANS ("Email Address"), juce::Colours::grey);
        loginButton.setToggleState (true, juce::dontSendNotification); // lit
        address.onReturnKey = loginButton.onClick = [this] { attemptLogin(); };
        showState();
    }

    void showState()
    {
        const auto isWaiting = state.getStatus() == DownloadsState::Status::waitingForServer;
        const auto& failure = state.getFailure();

        message.setText (! state.hasService()   ? TRANS ("No downloadable products")
                         : isWaiting            ? TRANS ("Contacting Vendry") + "..."
                         : failure.isNotEmpty() ? TRANS ("There was a problem finding available downloads.") + " " + failure
                                                : invitation,
                         juce::dontSendNotification);
        address.setVisible (state.hasService() && ! isWaiting);
        loginButton.setVisible (address.isVisible());

        if (isWaiting)
            startTimerHz (25);
        else
            stopTimer();

        repaint();
    }

    void resized() override
    {
        auto area = getLocalBounds().withSizeKeepingCentre (getWidth(), std::min (180, getHeight()));
        const auto takeLine = [&] (int height) { return area.removeFromBottom (height).withSizeKeepingCentre (std::min (360, getWidth()), height); };
        loginButton.setBounds (takeLine (28).removeFromRight (100));
        address.setBounds (takeLine (36).withTrimmedBottom (8));
        message.setBounds (area.withTrimmedBottom (8));
    }

    void paint (juce::Graphics& g) override
    {
        if (isTimerRunning())
            getLookAndFeel().drawSpinningWaitAnimation (g, juce::Colours::white.withAlpha (0.8f), getWidth() / 2 - 20, getHeight() / 2 + 10, 40, 40);
    }

private:
    void attemptLogin()
    {
        if (address.getText().trim().isNotEmpty())
            state.login (address.getText().trim());
        else
            message.setText (TRANS ("You must enter a username and password to show available downloads"), juce::dontSendNotification);
    }

    void timerCallback() override    { repaint(); }

    DownloadsState& state;
    const juce::String invitation;
    juce::Label message;
    juce::TextEditor address;
    juce::TextButton loginButton { TRANS ("Login") };
};

//==============================================================================
/** A row for each content pack. */
class DownloadManager::DownloadsList : public juce::Component, private juce::ListBoxModel
{
public:
    explicit DownloadsList (DownloadsState& s) : state (s)
    {
        box.setRowHeight (28);
        box.setColour (juce::ListBox::textColourId, juce::Colours::white.withAlpha (0.9f));
        addAndMakeVisible (box);
    }

    void showState()
    {
        box.updateContent();
        box.repaint();
        repaint();
    }

    void resized() override    { box.setBounds (getLocalBounds()); }

    void paintOverChildren (juce::Graphics& g) override
    {
        if (getNumRows() > 0)
            return;

        g.setColour (box.findColour (juce::ListBox::textColourId));
        g.drawFittedText (TRANS ("No downloadable products"), getLocalBounds(), juce::Justification::centred, 2);
    }

private:
    class Row : public juce::Component
    {
    public:
        explicit Row (DownloadsState& s) : state (s)
        {
            addAndMakeVisible (downloadButton);
            addChildComponent (ignoreButton);

            downloadButton.onClick = [this] { state.download (product); };
            ignoreButton.onClick = [this] { state.ignore (product); };
        }

        void show (const Product& newProduct)
        {
            product = newProduct;
            downloadButton.setVisible (product.link.isNotEmpty());
            downloadButton.setButtonText (TRANS (product.isOutdated() ? "Download" : "Download again"));
            downloadButton.setToggleState (product.isNew(), juce::dontSendNotification); // lit
            ignoreButton.setVisible (product.isNew());
            repaint();
        }

        void resized() override
        {
            auto area = getLocalBounds();
            const auto takeCell = [&] (int width) { return area.removeFromRight (width).withTrimmedLeft (1).withTrimmedTop (1).withTrimmedRight (1).withTrimmedBottom (2); };
            downloadButton.setBounds (takeCell (120));
            ignoreButton.setBounds (takeCell (ignoreButton.getBestWidthForHeight (getHeight())));
        }

        void paint (juce::Graphics& g) override
        {
            constexpr int roomForButtons = 175;
            const auto text = findColour (juce::ListBox::textColourId, true);
            g.setColour (text.withMultipliedAlpha (0.1f));
            g.fillRect (0, getHeight() - 1, getWidth(), 1);

            const juce::Font font (0.6f * (float) getHeight());
            const auto noteFont = font.withHeight (0.8f * font.getHeight());
            const auto note = getNote();
            const auto room = std::max (0, getWidth() - 8 - roomForButtons);
            const auto nameWidth = std::min (font.getStringWidth (product.name) + 8, std::max (0, room - noteFont.getStringWidth (note) - 8));
            g.setColour (text);
            g.setFont (font);
            g.drawText (product.name, 4, 0, nameWidth, getHeight() - 1, juce::Justification::centredLeft);

            if (product.isNew())
                g.setColour (juce::Colour (0xff12b298));

            g.setFont (noteFont);
            g.drawText (note, nameWidth + 4, 0, room - nameWidth, getHeight() - 1, juce::Justification::centredLeft);
        }

    private:
        juce::String getNote() const
        {
            if (product.isLinkBad)
                return "(" + TRANS ("the link can't be opened") + ")";

            juce::StringArray notes;

            if (product.downloadedVersion.isNotEmpty())
                notes.add ("v" + product.downloadedVersion + " " + TRANS ("downloaded"));

            if (product.isOutdated())
                notes.add ("v" + product.version + " " + TRANS ("available"));

            return notes.isEmpty() ? juce::String() : "(" + notes.joinIntoString (", ") + ")";
        }

        DownloadsState& state;
        Product product;
        juce::TextButton downloadButton, ignoreButton { TRANS ("Ignore") };
    };

    int getNumRows() override    { return state.getProducts() != nullptr ? (int) state.getProducts()->size() : 0; }
    void paintListBoxItem (int, juce::Graphics&, int, int, bool) override {}

    juce::Component* refreshComponentForRow (int index, bool, juce::Component* existing) override
    {
        std::unique_ptr<juce::Component> row (existing);

        if (! juce::isPositiveAndBelow (index, getNumRows()))
            return nullptr;

        if (row == nullptr)
            row = std::make_unique<Row> (state);

        static_cast<Row&> (*row).show ((*state.getProducts())[(size_t) index]);
        return row.release();
    }

    DownloadsState& state;
    juce::ListBox box { {}, this };
};

//==============================================================================
DownloadManager::DownloadManager (DownloadsState& s, const juce::String& loginMessage)
    : state (s), loginPage (std::make_unique<LoginPage> (state, loginMessage)), list (std::make_unique<DownloadsList> (state))
{
    for (auto* part : std::initializer_list<juce::Component*> { loginPage.get(), list.get(), &logoutButton, &closeButton })
        addChildComponent (part);

    closeButton.setVisible (true);
    closeButton.onClick = [this] { onClose(); };
    logoutButton.onClick = [this] { state.logout(); };
    state.addChangeListener (this);
    showState();
}

DownloadManager::~DownloadManager()    { state.removeChangeListener (this); }

void DownloadManager::changeListenerCallback (juce::ChangeBroadcaster*)    { showState(); }

void DownloadManager::showState()
{
    const auto isLoggedIn = state.getProducts() != nullptr;
    loginPage->setVisible (! isLoggedIn);
    list->setVisible (isLoggedIn);
    logoutButton.setVisible (isLoggedIn);
    loginPage->showState();
    list->showState();
}

void DownloadManager::resized()
{
    auto area = getLocalBounds().reduced (8);
    auto buttons = area.removeFromBottom (32).withTrimmedTop (8);
    closeButton.setBounds (buttons.removeFromRight (100));
    logoutButton.setBounds (buttons.removeFromLeft (100));
    loginPage->setBounds (area);
    list->setBounds (area);
}

} // namespace corvane_utilities
