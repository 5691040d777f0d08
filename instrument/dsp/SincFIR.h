#pragma once

namespace fennik
{

/** Weights to read between samples: 8 for each of 256 positions from one sample to the next.

    The value at n + 3 + row / 256 is the sum of data[n + i] * getRow (row)[i]: three samples before the position, the one at
    it, and four after.
*/
class SincFIR
{
public:
    static constexpr int numRows = 256, numWeights = 8;

    /** For reading at a ratio of the original speed. Above 1, what would fold back is damped. Each row sums to the gain. */
    void makeSinc (float newRatio, float gain);

    /** Straight lines between neighbours. */
    void makeLinear (float gain);

    /** Row 256 repeats the last, for a fraction of exactly 1. */
    const float* getRow (int row) const noexcept { return weights[row]; }

    float getRatio() const noexcept { return ratio; }

private:
    alignas (32) float weights[numRows + 1][numWeights] = {};
    float ratio = 1.0f;
};

} // namespace fennik
