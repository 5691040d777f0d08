#include "WebRequest.h"

#include <csignal>

namespace corvane
{

namespace
{

/** A signal of the host's that interrupted JUCE's waiting would leave it running in circles. */
class WithoutSignals
{
public:
    WithoutSignals()
    {
        sigset_t all;
        sigfillset (&all);
        pthread_sigmask (SIG_SETMASK, &all, &previous);
    }

    ~WithoutSignals() { pthread_sigmask (SIG_SETMASK, &previous, nullptr); }

private:
    sigset_t previous;
};

} // namespace

WebRequest::WebRequest (const juce::URL& url, const Limits& l)
    : stream (url, false), limits (l)
{
    stream.withConnectionTimeout (limits.milliseconds).withNumRedirectsToFollow (0);
}

void WebRequest::cancel()
{
    isCancelled = true;
    stream.cancel();
}

std::optional<WebRequest::Answer> WebRequest::read()
{
    const WithoutSignals guard;

    if (isCancelled || ! stream.connect (nullptr))
        return {};

    Answer answer { stream.getStatusCode(), {}, stream.getResponseHeaders()["Location"] }; // status 0 when nobody was there
    juce::MemoryOutputStream output (answer.bytes, false);
    const auto start = juce::Time::getMillisecondCounter();
    char bytes[64]; // a read lasts until there are so many

    while (! stream.isExhausted())
    {
        const auto numRead = stream.read (bytes, sizeof (bytes));

        if (numRead <= 0)
            break;

        output.write (bytes, (size_t) numRead);

        if (output.getDataSize() > limits.bytes || juce::Time::getMillisecondCounter() - start > (juce::uint32) limits.milliseconds)
            return {};
    }

    if (isCancelled || stream.isError() || answer.status == 0)
        return {};

    output.flush();
    return answer;
}

} // namespace corvane
