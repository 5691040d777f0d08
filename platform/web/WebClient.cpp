#include "WebClient.h"

#include "WebAddress.h"

#include <dlfcn.h>

namespace corvane
{

namespace
{

/** JUCE takes it for granted that one of these is there. It would unload it when the host ends, whoever is still waiting in it. */
bool loadLibrary()
{
    const auto names = { "libcurl.so", "libcurl.so.4", "libcurl.so.3" };
    return std::any_of (names.begin(), names.end(), [] (auto* name) { return dlopen (name, RTLD_LAZY | RTLD_NODELETE) != nullptr; });
}

/** The address that an answer names instead of the one that gave it; empty when that isn't followed. */
juce::String findNextAddress (const juce::String& address, const WebRequest::Answer& answer)
{
    if (answer.status < 300 || answer.status > 399)
        return {};

    const auto host = address.substring (0, address.indexOfChar (address.indexOf ("://") + 3, '/'));
    const auto next = answer.location.startsWithChar ('/') ? host + answer.location : answer.location;
    const auto isSafe = address.startsWith ("https://") ? next.startsWith ("https://") : isTrustworthyService (next);
    return isSafe ? next : juce::String();
}

} // namespace

std::optional<WebRequest::Answer> WebClient::fetch (const juce::URL& url, const WebRequest::Limits& limits, int numRedirects)
{
    static const auto isPossible = loadLibrary();

    if (! isPossible)
        return {};

    auto answer = fetchOnce (url, limits);

    for (auto address = url.toString (true); answer.has_value() && numRedirects > 0; --numRedirects)
    {
        address = findNextAddress (address, *answer);

        if (address.isEmpty())
            break;

        answer = fetchOnce (juce::URL::createWithoutParsing (address), limits);
    }

    return answer;
}

std::optional<WebRequest::Answer> WebClient::fetchOnce (const juce::URL& url, const WebRequest::Limits& limits)
{
    const auto request = std::make_shared<WebRequest> (url, limits);

    {
        const std::lock_guard<std::mutex> guard (lock);

        if (isInterrupted)
            return {};

        current = request;
    }

    auto answer = request->read();
    const std::lock_guard<std::mutex> guard (lock);
    current = nullptr;
    return answer;
}

void WebClient::interrupt()
{
    std::shared_ptr<WebRequest> request;

    {
        const std::lock_guard<std::mutex> guard (lock);
        isInterrupted = true;
        request = current;
    }

    if (request != nullptr)
        request->cancel();
}

} // namespace corvane
