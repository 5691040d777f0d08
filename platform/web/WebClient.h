#pragma once

#include "WebRequest.h"

#include <mutex>

namespace corvane
{

/** What a worker asks the web, one request after the other, until it is interrupted from another thread. */
class WebClient
{
public:
    /** See WebRequest. Nothing after an interruption, either, and where libcurl isn't installed. Follows so many redirects, but none from
        an encrypted address to a plain one.
    */
    std::optional<WebRequest::Answer> fetch (const juce::URL&, const WebRequest::Limits&, int numRedirects = 0);

    /** Lasts as long as a name server takes to answer: not for a thread on which anybody waits. */
    void interrupt();

private:
    std::optional<WebRequest::Answer> fetchOnce (const juce::URL&, const WebRequest::Limits&);

    std::mutex lock;
    std::shared_ptr<WebRequest> current;
    bool isInterrupted = false;
};

} // namespace corvane
