#pragma once

/** The yardstick for every cost: eight biquads in series on each of two channels, one sample after the other. */
class ReferenceLoop
{
public:
    ReferenceLoop();
    void process (float* left, float* right, int numSamples);

private:
    struct Biquad
    {
        float b0, b1, b2, a1, a2;
        float s1 = 0.0f, s2 = 0.0f;
    };

    static constexpr int numStages = 8;
    Biquad filters[2][numStages];
};
