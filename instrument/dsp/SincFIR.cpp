/*
 * Fills the table with windowed sincs or straight lines, one row for each position between two
 * samples.
 */
#include "SincFIR.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

void SincFIR::makeSinc (float newRatio, float gain)
{
    constexpr float pi = 3.1415927f;
    ratio = std::max (1.0f, newRatio);
    const float cutoff = 1.0f / ratio;

    for (int row = 0; row < numRows; ++row)
    {
        float sum = 0.0f;

        for (int i = 0; i < numWeights; ++i)
        {
            // From sample i to the reading position: in row 128, samples 3 and 4 lie at 0.5 and
            // -0.5.
            const float distance = (float) row / (float) numRows + (float) (3 - i);
            const float x = pi * distance * cutoff;
            // Row 0 has a distance of 0 at sample 3, where the quotient would be 0 / 0.
            const float sinc = x == 0.0f ? 1.0f : std::sin (x) / x;
            const float window = 0.54f + 0.46f * std::cos (pi / 8.0f * distance);
            sum += weights[row][i] = window * sinc;
        }

        // Unscaled sums differ from row to row, which would make the level depend on the position.
        for (auto& weight : weights[row])
            weight *= gain / sum;
    }

    std::copy_n (weights[numRows - 1], numWeights, weights[numRows]);
}

void SincFIR::makeLinear (float gain)
{
    ratio = 1.0f;

    for (int row = 0; row < numRows; ++row)
    {
        const float fraction = (float) row / (float) numRows;
        std::fill_n (weights[row], numWeights, 0.0f);
        // Row 64 takes 0.75 of sample 3 and 0.25 of sample 4.
        weights[row][3] = (1.0f - fraction) * gain;
        weights[row][4] = fraction * gain;
    }

    std::copy_n (weights[numRows - 1], numWeights, weights[numRows]);
}

} // namespace fennik
