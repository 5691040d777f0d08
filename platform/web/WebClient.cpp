#include "WebClient.h"

#include <dlfcn.h>

namespace corvane
{

std::optional<WebRequest::Answer> WebClient::fetch (const juce::URL& url, const WebRequest::Limits& limits)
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

    if (request == nullptr)
        return;

    // JUCE unloads this library when the host ends, whoever is still waiting in it.
    dlopen ("libcurl.so.4", RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
    request->cancel();
}

} // namespace corvane
