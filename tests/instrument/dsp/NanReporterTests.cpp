/*
 * Checks that reporters clear and count numbers that are not finite, and that a shared log call
 * writes a line for each reporter whose count has changed since the last one. The log is caught by
 * a JUCE logger that is current for as long as it exists.
 */
#include "instrument/dsp/NanReporter.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

struct Log : juce::Logger
{
    Log() { setCurrentLogger (this); }
    ~Log() override { setCurrentLogger (nullptr); }
    void logMessage (const juce::String& line) override { lines.add (line); }

    juce::StringArray lines;
};

constexpr auto notANumber = std::numeric_limits<float>::quiet_NaN(), infinity = std::numeric_limits<float>::infinity();

} // namespace

TEST (NanReporter, LogsNewCountsInTheOrderOfTheirFirst)
{
    // Second is declared before First, so the order in the log must come from the first bad number
    // found and not from construction.
    static NanReporter quiet { "Quiet" }, second { "Second" }, first { "First" };
    Log log;

    NanReporter::logNewCounts();
    EXPECT_TRUE (log.lines.isEmpty());

    float samples[] { 1.0f, notANumber, -infinity, 2.0f, notANumber };
    // Three bad numbers in one buffer count once and are replaced by 0, which leaves 1 + 2 = 3 and
    // nothing to find the second time.
    EXPECT_TRUE (first.checkBuffer (samples, 5));
    EXPECT_FALSE (first.checkBuffer (samples, 5));
    EXPECT_EQ (samples[0] + samples[1] + samples[2] + samples[3] + samples[4], 3.0f);

    // Close to the largest float but still finite, so this reporter stays out of the log.
    EXPECT_FALSE (quiet.checkValue (3.4e38f));
    EXPECT_TRUE (second.checkValue (infinity));
    EXPECT_TRUE (second.checkValue (notANumber));

    NanReporter::logNewCounts();
    log.lines.sort (false);
    EXPECT_EQ (log.lines, juce::StringArray ({ "First order: 1 count:1", "Second order: 2 count:2" }));

    log.lines.clear();
    NanReporter::logNewCounts();
    EXPECT_TRUE (log.lines.isEmpty());

    first.checkValue (notANumber);
    NanReporter::logNewCounts();
    // The order stays as it was, and the count is the total.
    EXPECT_EQ (log.lines, juce::StringArray ({ "First order: 1 count:2" }));
}
