#pragma once

#include <juce_core/juce_core.h>

#include <optional>

namespace corvane
{

/** A GET request that ends soon whatever the other side does. For a worker's thread: reading waits for the answer. Needs libcurl,
    which WebClient looks for.
*/
class WebRequest
{
public:
    struct Limits
    {
        int milliseconds; ///< for the connection, and again for the answer
        size_t bytes;
    };

    struct Answer
    {
        int status;
        juce::MemoryBlock bytes;
        juce::String location; ///< where the answer is instead
    };

    WebRequest (const juce::URL&, const Limits&);

    /** Once for each request. Nothing when there is no answer, or none that keeps to the limits. */
    std::optional<Answer> read();

    /** Ends the reading from another thread. */
    void cancel();

private:
    juce::WebInputStream stream;
    const Limits limits;
    std::atomic<bool> isCancelled { false };
};

} // namespace corvane
