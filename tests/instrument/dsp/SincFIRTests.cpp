/*
 * Checks the tables of weights used to read between samples, and the manager that picks a table
 * for a playing speed. A kernel has a row of weights for each fraction of a sample. The tests look
 * at single rows, at the frequency response of the rows together, and at the choice made for
 * speeds in and out of range.
 */
#include "instrument/dsp/SincFIRManager.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

using namespace fennik;

namespace
{

/** The gain at a frequency (in cycles per sample) of everything that reads between samples in many places. */
double gainAt (const SincFIR& kernel, double frequency)
{
    double sum = 0.0;

    for (int row = 0; row < SincFIR::numRows; ++row)
        for (int i = 0; i < SincFIR::numWeights; ++i)
            sum += kernel.getRow (row)[i] * std::cos (2.0 * M_PI * frequency * (i - 3 - row / 256.0));

    return sum / SincFIR::numRows;
}

} // namespace

TEST (SincFIR, RowsKeepTheLevelAndReadWhereTheySay)
{
    for (float ratio : { 1.0f, 2.0f, 48.0f })
    {
        SincFIR kernel;
        kernel.makeSinc (ratio, 0.5f);

        // Goes one row beyond the last fraction: the row for a whole sample must exist and keep
        // the level too.
        for (int row = 0; row <= SincFIR::numRows; ++row)
        {
            double sum = 0.0;

            for (int i = 0; i < SincFIR::numWeights; ++i)
                sum += kernel.getRow (row)[i];

            ASSERT_NEAR (sum, 0.5, 1e-6) << row;
        }

        // A row and the one as far from the other end are mirror images.
        for (int i = 0; i < SincFIR::numWeights; ++i)
            ASSERT_NEAR (kernel.getRow (64)[i], kernel.getRow (192)[7 - i], 1e-6) << i;
    }
}

TEST (SincFIR, KernelsDampWhatWouldFoldBack)
{
    SincFIR kernel;
    kernel.makeSinc (2.0f, 1.0f);

    EXPECT_NEAR (gainAt (kernel, 0.01), 1.0, 0.01);
    // At double speed anything above a quarter of the sample rate folds back: 0.4 becomes 0.8 and
    // is heard as 0.2.
    EXPECT_LT (gainAt (kernel, 0.4), 0.03);
}

TEST (SincFIR, LinearKernelsDrawStraightLines)
{
    SincFIR kernel;
    kernel.makeLinear (1.0f);

    const std::vector<float> expected { 0.0f, 0.0f, 0.0f, 0.75f, 0.25f, 0.0f, 0.0f, 0.0f };
    // A quarter of the way from sample 3 to sample 4 takes 0.75 of one and 0.25 of the other.
    // Using the next row as the end also requires that rows lie in memory without gaps.
    EXPECT_EQ (std::vector<float> (kernel.getRow (64), kernel.getRow (65)), expected);
}

TEST (SincFIRManager, FindsTheKernelForASpeed)
{
    const SincFIRManager manager (10);

    // The highest ratio not above the speed is taken, such as 4 for 5, except that a speed of
    // exactly 1 already gets 2. Below 1, negative speeds included, it is 1, and beyond the table
    // the last one, 768.
    const struct { float speed, kernel; } cases[] {
        { 0.0f, 1.0f },   { 0.99f, 1.0f },  { 1.0f, 2.0f },     { 2.9f, 2.0f },     { 3.0f, 3.0f },       { 5.0f, 4.0f },
        { 7.0f, 6.0f },   { 11.0f, 8.0f },  { 12.0f, 12.0f },   { 767.0f, 512.0f }, { 768.0f, 768.0f },   { 5000.0f, 768.0f },
        { -1.0f, 1.0f },  { std::numeric_limits<float>::infinity(), 768.0f },
    };

    for (auto& c : cases)
        EXPECT_EQ (manager.getKernel (c.speed).getRatio(), c.kernel) << c.speed;

    // Half a sample is row 0.5 * 256 = 128. The pointers are compared, so it must be the row of
    // the shared kernel and not a copy.
    EXPECT_EQ (manager.getKernelRow (3.0f, 0.5f), manager.getKernel (3.0f).getRow (128));
}
