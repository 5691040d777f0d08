/*
 * Compares the approximations with the standard library over nearly the whole range of floats:
 * fastExp2 by its relative error, fastLog2 by an absolute error that may grow with the size of the
 * logarithm.
 */
#include "platform/FastMath.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace corvane;

TEST (FastMath, ComesCloseToTheExactValues)
{
    for (float x = -126.0f; x < 127.0f; x += 0.0371f)
        ASSERT_NEAR (fastExp2 (x) / std::exp2 ((double) x), 1.0, 3.0e-7) << x;

    for (float x = 1.0e-30f; x < 1.0e30f; x *= 1.0371f)
        ASSERT_NEAR (fastLog2 (x), std::log2 ((double) x), 1.7e-4 + 1.0e-7 * std::abs (std::log2 (x))) << x; // 0.001 dB

    EXPECT_EQ (fastExp2 (0.0f), 1.0f);
    EXPECT_EQ (fastLog2 (1.0f), 0.0f);
    // Powers below -126 stop at 2^-126, the smallest normal float.
    EXPECT_EQ (fastExp2 (-200.0f), std::exp2 (-126.0f)) << "too small a power isn't a wild one";
}
