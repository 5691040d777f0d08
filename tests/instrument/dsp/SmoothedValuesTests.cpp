/*
 * Checks two ways of gliding to a target: by a part of the remaining distance, and in equal steps.
 */
#include "instrument/dsp/SmoothedValues.h"

#include <gtest/gtest.h>

using namespace fennik;

TEST (SmoothedValues, AFilterValueTakesItsPartOfTheDistance)
{
    const float expected[][2] { { 0.0f, 2.0f }, { 0.5f, 6.0f }, { 1.0f, 10.0f } };

    for (auto [rate, value] : expected)
    {
        // Start, target and rate: half of the way from 2 to 10 gives 6.
        FilterValue filter { { 2.0f, 10.0f, rate } };
        EXPECT_EQ (filter.getNextValue(), value);
    }
}

TEST (SmoothedValues, ARampStopsExactlyAtItsTarget)
{
    RampValue up { { 0.0f, 1.0f, 0.3f } }, down { { 1.0f, 0.0f, 0.3f } };

    for (float value : { 0.3f, 0.6f, 0.9f })
    {
        EXPECT_FLOAT_EQ (up.getNextValue(), value);
        EXPECT_NEAR (down.getNextValue(), 1.0f - value, 1e-6f);
    }

    // The fourth step would lead to 1.2 and -0.2, so the ramp has to stop at the target itself and
    // stay.
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_EQ (up.getNextValue(), 1.0f);
        EXPECT_EQ (down.getNextValue(), 0.0f);
    }
}
