/*
 * Checks how the list of an account's downloads is fetched, filtered, remembered in a settings
 * file and shown in a window. The tests start a small local server with a fixed reply, point a
 * DownloadsState or a DownloadManagerWrapper at its address and run the message loop until a
 * status or widget changes. Nothing arrives unless that loop runs, which is why waits stand
 * between the steps. The settings file is shared by the objects of one test and deleted with its
 * folder afterwards.
 */
#include "instrument/presets/downloads/DownloadManagerWrapper.h"
#include "tests/platform/MessageLoop.h"
#include "tests/platform/OneRequestServer.h"

using namespace corvane_utilities;
using Status = DownloadsState::Status;

namespace
{

class Downloads : public testing::Test
{
protected:
    ~Downloads() override    { folder.deleteRecursively(); }

    // Each call makes a separate state on the same file, as if another instance of the program
    // were running. An empty address means that there is no service.
    std::unique_ptr<DownloadsState> open (const juce::String& address)
    {
        return std::make_unique<DownloadsState> (file, "VNQFennik", DownloadService { address, {} });
    }

    // Returns at once if the status is already there, so a wait for a status that comes back later
    // needs the state to have left it first.
    static bool waitFor (DownloadsState& state, Status status)    { return runMessageLoopUntil (3000, [&] { return state.getStatus() == status; }); }

    // Searches depth first, beginning with the component itself, and gives null if nothing fits.
    // An empty name finds the first widget of the type that has no name.
    template <class Widget>
    static Widget* find (juce::Component& where, const juce::String& name)
    {
        if (auto* widget = dynamic_cast<Widget*> (&where); widget != nullptr && widget->getName() == name)
            return widget;

        for (auto* child : where.getChildren())
            if (auto* widget = find<Widget> (*child, name))
                return widget;

        return nullptr;
    }

    // Declared first and so destroyed last, after the other members. The folder has to stay before
    // the file, which is made from it.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const juce::File folder = juce::File::createTempFile ("downloads"), file = folder.getChildFile ("Corvane/CorvaneDownloads.xml");
};

// The first two entries pass. The others have a foreign id, no id, or an id with a space and
// neither name nor version. Bells offers a file link beside a good one, to show that the bad link
// isn't quietly replaced.
const std::string list = ok ("<?xml version=\"1.0\"?><DOWNLOADS>"
                             "<DOWNLOAD id=\"VNQFennikA\" name=\"Choirs\" version=\"1.10\" linuxURL=\"https://store.example/a\"/>"
                             "<DOWNLOAD id=\"VNQFennikB\" name=\"Bells\" version=\"1.9\" linuxURL64=\"file:///etc/passwd\" linuxURL=\"https://store.example/b\"/>"
                             "<DOWNLOAD id=\"VNQOther\" name=\"Other\" version=\"1\"/><DOWNLOAD name=\"Nameless\"/><DOWNLOAD id=\"VNQFennik C\"/></DOWNLOADS>");

} // namespace

// Each part moves the earlier ones up by 8 bits: 1.6.5 is 1 * 65536 + 6 * 256 + 5 = 67077. That
// puts 1.10 (266) above 1.9 (265), which a comparison of texts would turn round. Empty parts are
// skipped.
TEST_F (Downloads, VersionsAreComparedByTheirParts)
{
    for (auto [text, number] : { std::pair { "1.6.5", 67077 }, { "2,0", 512 }, { "1..2", 258 }, { "", 0 }, { "1.10", 266 }, { "1.9", 265 }, { "3b", 3 } })
        EXPECT_EQ (parseVersionNumber (text), number) << text;
}

TEST_F (Downloads, TheAccountsListIsShownAndRemembered)
{
    OneRequestServer server (list);
    auto state = open (server.url);
    ASSERT_TRUE (waitFor (*state, Status::needsLogin));

    state->login ("a b@example.org");
    EXPECT_EQ (state->getStatus(), Status::waitingForServer);
    ASSERT_TRUE (waitFor (*state, Status::newDownloadsAvailable));
    EXPECT_NE (server.request.find ("GET /api/apprequests.php?request=getVendryDownloads&username=a%20b%40example.org"), std::string::npos) << server.request;

    const auto& products = *state->getProducts();
    ASSERT_EQ (products.size(), 2u);
    EXPECT_EQ (products[0].link, "https://store.example/a");
    EXPECT_EQ (products[1].link, "");
    EXPECT_TRUE (products[1].isLinkBad && ! products[0].isLinkBad);

    // What the user has or doesn't want is known to everybody who shares the file.
    state->markDownloaded ("VNQFennikA", "1.10");
    EXPECT_EQ (state->getStatus(), Status::newDownloadsAvailable);
    // Has no service and reaches the first state through the file alone.
    auto other = open ({});
    other->ignore (products[1]);
    ASSERT_TRUE (waitFor (*state, Status::upToDate));

    state->logout();
    EXPECT_EQ (state->getStatus(), Status::needsLogin);
    EXPECT_EQ (state->getEmail(), "a b@example.org");
}

// A reason sent by the server is shown whatever the HTTP status is; other replies give the general
// sentence, compared letter by letter. The second case puts a 403 in front of the good list, which
// must then be refused.
TEST_F (Downloads, AServerThatFailsLeavesTheLoginPageWithItsReason)
{
    const std::pair<std::string, juce::String> cases[] {
        { ok ("ERROR=No such account"), "No such account" },
        { "HTTP/1.1 403 No" + list.substr (list.find ('\r')), "Please check your username, password and internt connection and try again." },
        { "HTTP/1.1 403 No\r\n\r\nERROR=Too many logins", "Too many logins" },
        { ok ("<html><body>busy"), "Please check your username, password and internt connection and try again." },
        { ok ("<!DOCTYPE a [<!ENTITY b \"c\">]><a>&b;</a>"), "Please check your username, password and internt connection and try again." },
    };

    for (auto& [reply, reason] : cases)
    {
        OneRequestServer server (reply);
        auto state = open (server.url);
        // Has to leave needsLogin at once, or the wait below would end before the reply came.
        state->login ("a@example.org");
        ASSERT_TRUE (waitFor (*state, Status::needsLogin));
        EXPECT_EQ (state->getFailure(), reason);
        EXPECT_EQ (state->getProducts(), nullptr);
    }
}

TEST_F (Downloads, ASilentServerHoldsNothingUp)
{
    OneRequestServer server ("");
    const auto start = juce::Time::getMillisecondCounter();

    {
        auto state = open (server.url);
        state->login ("a@example.org");
        runMessageLoop (100);
        EXPECT_EQ (state->getStatus(), Status::waitingForServer);
    }

    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 1000u);
}

TEST_F (Downloads, TheWindowStaysUntilAFailedLoginIsExplained)
{
    DownloadManagerWrapper window ("VNQFennik", "1.0", file, { "http://127.0.0.1:1", {} }); // nobody listens there
    window.setVisible (false);
    ASSERT_TRUE (runMessageLoopUntil (2000, [&] { return window.isVisible(); }));

    auto& address = *find<juce::TextEditor> (window, {});
    address.setText ("a@example.org");
    find<juce::TextButton> (window, "Login")->onClick();
    // Gives the login page time to disappear; otherwise the wait for its return could succeed on
    // the page that is still there.
    runMessageLoop (20);
    ASSERT_TRUE (runMessageLoopUntil (3000, [&] { return address.isVisible(); }));
    EXPECT_TRUE (window.isVisible());
}

// The stored address makes the window log in by itself. A failure then mustn't bring the window
// up, but showing it later starts a new request.
TEST_F (Downloads, AFailedAutomaticLoginWaitsForAClickWhichAsksAnew)
{
    GlobalSettings (file).setValue ("email", "a@example.org");
    OneRequestServer server (ok ("ERROR=No such account"));
    DownloadManagerWrapper window ("VNQFennik", "1.0", file, { server.url, {} });
    window.setVisible (false);

    auto& message = *find<juce::Label> (window, {});
    ASSERT_TRUE (runMessageLoopUntil (3000, [&] { return message.getText().endsWith ("No such account"); }));
    runMessageLoop (50);
    EXPECT_FALSE (window.isVisible());

    window.show();
    EXPECT_TRUE (window.isVisible());
    EXPECT_TRUE (runMessageLoopUntil (3000, [&] { return message.getText().startsWith ("Contacting"); }));
}

TEST_F (Downloads, TheWindowStaysWhileTheUserChooses)
{
    OneRequestServer server (list);
    DownloadManagerWrapper window ("VNQFennik", "1.0", file, { server.url, {} });
    // A list box has components just for the rows that fit into it, so the window needs a size
    // before the buttons can be found.
    window.setSize (800, 600);
    window.setVisible (false);
    ASSERT_TRUE (runMessageLoopUntil (2000, [&] { return window.isVisible(); }));
    find<juce::TextEditor> (window, {})->setText ("a@example.org");
    find<juce::TextButton> (window, "Login")->onClick();

    const auto getProducts = [&]
    {
        std::vector<juce::TextButton*> buttons;

        if (auto* box = find<juce::ListBox> (window, {}))
            for (int row = 0; row < 2; ++row)
                if (auto* component = box->getComponentForRowNumber (row))
                    buttons.push_back (find<juce::TextButton> (*component, "Ignore"));

        return buttons;
    };

    ASSERT_TRUE (runMessageLoopUntil (3000, [&] { return getProducts().size() == 2; }));

    // The buttons are collected once and clicked in turn, so ignoring one product mustn't delete
    // the row of the other.
    for (auto* ignore : getProducts())
        ignore->onClick();

    runMessageLoop (50);
    EXPECT_TRUE (window.isVisible());
    EXPECT_FALSE (getProducts()[0]->isVisible());

}

TEST_F (Downloads, AProductIsDownloadedWhenABrowserTookItsLink)
{
    OneRequestServer server (list);
    auto state = open (server.url);
    state->login ("a@example.org");
    ASSERT_TRUE (waitFor (*state, Status::newDownloadsAvailable));

    const auto program = folder.getChildFile ("xdg-open");
    // Copied, because setenv may invalidate what getenv returned. No ASSERT may stand between here
    // and the restoring call, since it would leave the test with the wrong PATH.
    const std::string path = getenv ("PATH");
    setenv ("PATH", folder.getFullPathName().toRawUTF8(), 1);
    const auto& product = state->getProducts()->front();

    // The order matters: the results are bad, good, bad, so isLinkBad flips each time and a wait
    // can't end on the result of the round before.
    for (auto [script, takesLinks] : { std::pair ("#!/bin/sh\nexit 3", false), { "#!/bin/sh\nexit 0", true }, { "no program", false } })
    {
        program.replaceWithText (script, false, false, "\n");
        program.setExecutePermission (true);
        state->download (product);
        EXPECT_TRUE (runMessageLoopUntil (2000, [&, isTaken = takesLinks] { return product.isLinkBad != isTaken; })) << script;
        EXPECT_EQ (product.downloadedVersion.isNotEmpty(), takesLinks) << script;
        // An empty version takes the mark off again, so the next round starts without one.
        state->markDownloaded (product.id, {});
    }

    setenv ("PATH", path.c_str(), 1);
}

TEST_F (Downloads, WithoutAServiceNothingIsAskedOrWritten)
{
    auto state = open ({});
    runMessageLoop (50);
    EXPECT_EQ (state->getStatus(), Status::unavailable);
    state->login ("a@example.org");
    EXPECT_EQ (state->getStatus(), Status::unavailable);
    EXPECT_FALSE (file.exists());
}

// Both objects stay open while they write in turn. The result is abc just if each change starts
// from what the file holds and not from a remembered value; a alone would have made ac.
TEST_F (Downloads, ChangesOfTwoWritersBothStayAndADamagedFileIsKeptAside)
{
    GlobalSettings a (file), b (file);
    const auto append = [] (const char* text) { return [text] (const juce::String& old) { return old + text; }; };
    a.change ("list", append ("a"));
    b.change ("list", append ("b"));
    a.change ("list", append ("c"));
    EXPECT_EQ (GlobalSettings (file).getValue ("list"), "abc");

    // The text breaks off inside an attribute. The next write has to succeed all the same and
    // leave one copy of the broken file beside the new one.
    file.replaceWithText ("<SETTINGS list=\"abc");
    GlobalSettings c (file);
    c.setValue ("email", "x");
    EXPECT_EQ (GlobalSettings (file).getValue ("email"), "x");
    EXPECT_EQ (file.getParentDirectory().getNumberOfChildFiles (juce::File::findFiles, "*damaged*"), 1);
}
