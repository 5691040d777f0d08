#pragma once

#include <juce_events/juce_events.h>

#include <atomic>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>

namespace fennik
{

/** Counts the calls in which a processing routine met a number that is not finite. A routine has one for all of its objects:

        static NanReporter reporter { "OnePole" };

        if (reporter.checkValue (state))
            reset();

    The processor's NanLog writes the counts to the log.
*/
class NanReporter
{
public:
    explicit constexpr NanReporter (const char* routineName) : name (routineName) {}

    /** Tells whether the value is not finite. The unit clears itself then, or it would stay silent or worse from then on. */
    bool checkValue (float value) noexcept
    {
        if (isFinite (value))
            return false;

        countCall();
        return true;
    }

    /** Replaces the samples that are not finite by 0, and tells whether there were any. */
    bool checkBuffer (float* samples, std::size_t numSamples) noexcept;

    /** Writes a line for every reporter that counted anything since the last time. */
    static void logNewCounts();

private:
    static bool isFinite (float value) noexcept { return std::abs (value) <= std::numeric_limits<float>::max(); }
    void countCall() noexcept;

    const char* const name;
    std::atomic<std::int64_t> count { 0 }, loggedCount { 0 };
    std::atomic<int> order { 0 }; ///< among all reporters that ever counted anything, from 1
    NanReporter* next = nullptr;
};

/** Looks at the reporters every five seconds and at its end. All processors share it through a juce::SharedResourcePointer. */
class NanLog : private juce::Timer
{
public:
    NanLog() { startTimer (5000); }
    ~NanLog() override { NanReporter::logNewCounts(); }

private:
    void timerCallback() override { NanReporter::logNewCounts(); }
};

} // namespace fennik
