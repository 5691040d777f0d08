/*
 * Runs WebRequest and WebClient against servers on this machine that each answer once. A
 * WebRequest gives the status and bytes of one answer, or nothing if it fails, is too big or is
 * cancelled; a WebClient may also follow redirects. The last test needs a fresh process, in which
 * the curl library can't be loaded.
 */
#include "platform/web/WebClient.h"
#include "tests/platform/OneRequestServer.h"

#include <csignal>

using namespace corvane;

TEST (WebRequest, TakesAnswersThatKeepToItsLimits)
{
    // One byte more than the 1000 that the requests below allow.
    const std::string tooMuch (1001, 'x');

    // Status 0 stands for no answer at all. A 404 and a redirect are answers like others here, but
    // one that ends after 3 of 10 promised bytes is none. Without a Content-Length, the excess
    // shows only while the bytes arrive.
    struct { std::string reply; int status; std::string text; } const cases[] {
        { ok ("hello"), 200, "hello" },
        { ok (std::string (1000, 'x')), 200, std::string (1000, 'x') },
        { "HTTP/1.1 404 No\r\nContent-Length: 4\r\n\r\nnone", 404, "none" },
        { "HTTP/1.1 302 Go\r\nLocation: http://127.0.0.1:1/\r\nContent-Length: 0\r\n\r\n", 302, "" },
        { "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\ncut", 0, "" },
        { ok (tooMuch), 0, "" },
        { "HTTP/1.1 200 OK\r\n\r\n" + tooMuch, 0, "" },
    };

    for (const auto& [reply, status, text] : cases)
    {
        OneRequestServer server (reply);
        const auto answer = WebRequest (juce::URL (server.url), { 2000, 1000 }).read();
        EXPECT_EQ (answer.has_value() ? answer->status : 0, status) << reply.substr (0, 40);
        EXPECT_EQ (answer.has_value() ? answer->bytes.toString().toStdString() : "", text) << reply.substr (0, 40);
    }

    EXPECT_FALSE (WebRequest (juce::URL ("http://127.0.0.1:1/"), { 2000, 1000 }).read().has_value()) << "nobody is there";
}

TEST (WebRequest, EndsWhenNobodyAnswersOrItIsCancelled)
{
    // Without a handler the signal would end the process; an empty one merely interrupts the call
    // in which the reader is waiting.
    signal (SIGUSR1, [] (int) {}); // as hosts send them

    for (const bool isCancelled : { true, false })
    {
        OneRequestServer server ({});
        WebRequest request (juce::URL (server.url), { 2000, 1000 });
        const auto start = juce::Time::getMillisecondCounter();
        std::thread reader ([&] { EXPECT_FALSE (request.read().has_value()); });

        // Gives the reader time to connect and wait, so that the signal and the cancelling reach
        // it in the middle of its work.
        juce::Thread::sleep (200);
        pthread_kill (reader.native_handle(), SIGUSR1);

        if (isCancelled)
            request.cancel();

        reader.join();
        // 1500 ms is less than the request's own 2000, so a cancelled one can't pass by simply
        // running out of time.
        EXPECT_LT (juce::Time::getMillisecondCounter() - start, isCancelled ? 1500u : 5000u);
    }
}

TEST (WebClient, FollowsRedirectsToPlacesThatItTrusts)
{
    const auto redirectTo = [] (const juce::String& address)
    { return "HTTP/1.1 302 Go\r\nServer: a\r\nLocation: " + address.toStdString() + "\r\nContent-Length: 0\r\n\r\n"; };

    for (const auto isFollowed : { true, false })
    {
        OneRequestServer target (ok ("hello"));
        // "localhost" leads to the same server, yet it isn't followed, and the client returns the
        // 302 itself. The target then gets no request. When followed, the query must arrive with
        // its %20 as it was.
        OneRequestServer server (redirectTo (isFollowed ? target.url + "/there?a=b%20c" : target.url.replace ("127.0.0.1", "localhost")));
        const auto answer = WebClient().fetch (juce::URL (server.url), { 2000, 1000 }, 1);
        EXPECT_EQ (answer.has_value() ? answer->status : 0, isFollowed ? 200 : 302);
        EXPECT_EQ (target.request.find ("GET /there?a=b%20c HTTP") == 0, isFollowed) << target.request;
    }
}

TEST (WebClient, IsOfflineWhereTheLibraryIsMissing)
{
    const auto folder = juce::File::createTempFile ("libraries");

    for (auto* name : { "libcurl.so", "libcurl.so.4", "libcurl.so.3" })
        folder.getChildFile (name).create(); // is found first, and is none

    // The loader reads LD_LIBRARY_PATH when a program starts, so setting it here affects only the
    // new process, not this one.
    GTEST_FLAG_SET (death_test_style, "threadsafe"); // begins the program anew
    setenv ("LD_LIBRARY_PATH", folder.getFullPathName().toRawUTF8(), 1);
    // The new process runs this test from its beginning and makes another folder, which it deletes
    // itself. _Exit then leaves at once with 0 if there was no answer. This process's folder has
    // to stay until then, as the libraries are looked for in it.
    EXPECT_EXIT (
        {
            const auto answer = WebClient().fetch (juce::URL ("http://127.0.0.1:1/"), { 2000, 1000 });
            folder.deleteRecursively(); // which that program has made, too
            std::_Exit (answer.has_value() ? 1 : 0);
        },
        testing::ExitedWithCode (0), "");
    unsetenv ("LD_LIBRARY_PATH");
    folder.deleteRecursively();
}
