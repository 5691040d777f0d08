/*
 * Checks how typed text becomes a number: a k multiplies by 1000, spaces group digits, and a comma
 * or point is the decimal sign, the last one if both occur. Text without a usable number gives
 * NaN.
 */
#include "effects/framework/ParameterText.h"

#include <gtest/gtest.h>

using namespace corvane;

TEST (ParameterText, ReadsNumbersAsPeopleWriteThem)
{
    const std::pair<const char*, double> cases[] {
        { "1.5 kHz", 1500.0 }, { "1,5 KHZ", 1500.0 }, { " -3,5dB", -3.5 }, { "+2.25", 2.25 }, { ",5", 0.5 }, { "2,00:1", 2.0 },
        { "1.000 Hz", 1.0 }, { "1,000 Hz", 1.0 }, // which is how 1 is shown
        { "1.250,5", 1250.5 }, { "1,250.5 Hz", 1250.5 }, { "20 000 Hz", 20000.0 }, { "20\xc2\xa0" "000,5", 20000.5 },
    };

    for (const auto& [text, expected] : cases)
        EXPECT_DOUBLE_EQ (getTypedNumber (juce::String::fromUTF8 (text)), expected) << text;

    for (auto* text : { "", "Hz", "1/8", "-", ",", "-INF" })
        EXPECT_TRUE (std::isnan (getTypedNumber (text))) << text;
}
