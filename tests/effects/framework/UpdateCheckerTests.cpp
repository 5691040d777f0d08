/*
 * Runs an update checker against a one-request test server and looks at what its displays are
 * told. A case builds the server, a checker on the server's url and then the displays, and runs
 * the message loop until they have been called or time is up. A display still at -1 has heard
 * nothing, while 0 means it was told that no version is known.
 */
#include "effects/framework/UpdateChecker.h"
#include "tests/platform/MessageLoop.h"
#include "tests/platform/OneRequestServer.h"

#include <gtest/gtest.h>

using namespace corvane;

namespace
{

struct Display : UpdateChecker::Callback
{
    using Callback::Callback;
    void versionInfoReceived (int currentVersion, int latestVersion) override { current = currentVersion; latest = latestVersion; }
    int current = -1, latest = -1;
};

PluginInfo makeInfo (const juce::String& service)
{
    PluginInfo info;
    info.pluginID = "Zindle";
    info.version = "1.0.25";
    info.updateServiceUrl = service;
    info.productPageUrl = "https://store.example/page";
    return info;
}

class UpdateCheck : public testing::Test
{
    // Lives as long as the fixture, so JUCE's message handling is up before a test body starts and
    // goes down after its locals.
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
};

} // namespace

TEST_F (UpdateCheck, TellsEveryDisplayWhatTheServiceKnows)
{
    // The last component sits in the lowest byte, so 1.2.3 is 0x010203 and a lone 2 is just 2. The
    // first entry whose id matches in case too is the one that counts, hence 1.2.3 and not 7.7.7.
    // A link that is absent or unfit for a browser gives way to the product page.
    struct { const char* name; std::string reply; int latest; const char* url; } const cases[] = {
        { "a newer version", ok ("<A><PRODUCT id='Other' version='9.9.9'/><PRODUCT id='Zindle' version='1.2.3' url='https://x.example/z'/>"
                                 "<PRODUCT id='Zindle' version='7.7.7'/></A>"), 0x010203, "https://x.example/z" },
        { "no address", ok ("<A><PRODUCT id='Zindle' version='1.0.26'/></A>"), 0x01001a, "https://store.example/page" },
        { "an address that is none for a browser", ok ("<A><PRODUCT id='Zindle' version='2' url='https://x.example/$(reboot)'/></A>"), 2, "https://store.example/page" },
        { "a file's address", ok ("<A><PRODUCT id='Zindle' version='2' url='file:///etc/passwd'/></A>"), 2, "https://store.example/page" },
        { "another product", ok ("<A><PRODUCT id='zindle' version='1.2.3'/></A>"), 0, "https://store.example/page" },
        { "no XML", ok ("busy"), 0, "https://store.example/page" },
        { "an endless reply", ok ("<A><PRODUCT id='Zindle' version='1.2.3'/>" + std::string (100000, ' ') + "</A>"), 0, "https://store.example/page" },
        { "an error", "HTTP/1.1 500 Error\r\nContent-Length: 41\r\n\r\n<A><PRODUCT id='Zindle' version='3'/></A>", 0, "https://store.example/page" },
    };

    for (const auto& [name, reply, latest, url] : cases)
    {
        OneRequestServer server (reply);
        UpdateChecker checker (makeInfo (server.url));
        Display first (checker), second (checker);

        EXPECT_TRUE (runMessageLoopUntil (5000, [&first = first, &second = second] { return first.latest >= 0 && second.latest >= 0; })) << name;
        EXPECT_EQ (first.latest, latest) << name;
        EXPECT_EQ (first.current, 0x010019) << name;
        EXPECT_EQ (checker.downloadUrl.toString (true), url) << name;
        EXPECT_NE (server.request.find ("GET /api/apprequests.php?request=getProductVersion&id=Zindle "), std::string::npos) << server.request;

        // Registers after the answer has come in, so the checker has to pass on the result it
        // kept.
        Display late (checker);
        EXPECT_TRUE (runMessageLoopUntil (1000, [&late] { return late.latest >= 0; })) << name;
        EXPECT_EQ (late.latest, latest) << name;
    }
}

TEST_F (UpdateCheck, ASilentServiceNeverHoldsUpTheHost)
{
    OneRequestServer server ({});
    const auto start = juce::Time::getMillisecondCounter();

    {
        // The inner scope destroys the checker before the clock is read again, so the 4 seconds
        // also cover its destructor.
        UpdateChecker checker (makeInfo (server.url));
        Display display (checker);
        runMessageLoopUntil (200, [] { return false; });
    }

    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 4000u);
}

TEST_F (UpdateCheck, NobodyIsAskedWithoutAnAddressOrInTheClear)
{
    for (const auto* address : { "", "http://updates.example", "ftp://127.0.0.1:1/" })
    {
        // Linux has one directory per thread here, so a higher count would show a request thread
        // even if no callback came. A lower one is fine, as an earlier thread may end meanwhile.
        const auto threadsBefore = juce::File ("/proc/self/task").getNumberOfChildFiles (juce::File::findDirectories);
        UpdateChecker checker (makeInfo (address));
        Display display (checker);
        EXPECT_FALSE (runMessageLoopUntil (50, [&] { return display.latest >= 0; })) << address;
        EXPECT_LE (juce::File ("/proc/self/task").getNumberOfChildFiles (juce::File::findDirectories), threadsBefore) << address;
    }
}

TEST (VersionNumbers, HaveOneByteForEachComponent)
{
    // 1.0.25 is 1 * 65536 + 0 * 256 + 25 = 65561. Commas separate like dots, and components are
    // limited to 0 to 255, so 999 becomes 0xff and -5 becomes 0.
    const std::pair<const char*, int> cases[] = { { "1.0.25", 65561 }, { "1,2", 258 }, { "1.2.3.4", 16909060 },
                                                  { " 1 . 0 . 25 ", 65561 }, { "", 0 }, { "1.999.-5", 0x01ff00 } };

    for (const auto& [text, number] : cases)
        EXPECT_EQ (versionStringToNumber (text), number) << text;

    EXPECT_EQ (versionNumberToString (65561), "1.0.25");
}
