#pragma once

namespace fennik
{

/** Weights to read between samples at up to twice the original speed: 16 for each position from one sample to the next.

    They keep the treble up to where it would fold back, which takes more samples than the 8 of a SincFIR. The weights lie on
    straight lines between the rows; the value at n + 7 + position is the sum of data[n + i] * weight[i].
*/
class WideSincFIR
{
public:
    static constexpr int numRows = 32, numWeights = 16;

    struct Row
    {
        alignas (64) float weights[numWeights];
        float stepsToNext[numWeights] = {};
    };

    /** The speed is between 1 and 2. At 2, the weights are those of a SincFIR for that ratio. */
    explicit WideSincFIR (float speed);

    /** Row 32 is for a position of exactly 1. */
    const Row& getRow (int row) const noexcept    { return rows[row]; }

private:
    Row rows[numRows + 1];
};

} // namespace fennik
