/*
 * Runs two channels in place through eight peak filters each, with coefficients from the
 * constructor and states that last from call to call. Every cost is a ratio to this, so a change
 * to the work done here shifts all figures and makes the goals meaningless.
 */
#include "ReferenceLoop.h"

#include <cmath>

ReferenceLoop::ReferenceLoop()
{
    for (auto& channel : filters)
        for (int i = 0; i < numStages; ++i)
        {
            // Peaks of 3 dB up and down, an octave apart
            const auto angle = 6.2831853 * 100.0 * (1 << i) / 48000.0, alpha = std::sin (angle) / 2.0, gain = i % 2 == 0 ? 1.19 : 0.84;
            // The centres run from 100 Hz to 12800 Hz. The gain is the square root of the peak's:
            // 1.19 squared is 1.42, or 3 dB.
            const auto a0 = 1.0 + alpha / gain;
            const auto b1 = (float) (-2.0 * std::cos (angle) / a0);

            channel[i] = { (float) ((1.0 + alpha * gain) / a0), b1, (float) ((1.0 - alpha * gain) / a0), b1, (float) ((1.0 - alpha / gain) / a0) };
        }
}

void ReferenceLoop::process (float* left, float* right, int numSamples)
{
    float* const samples[] { left, right };

    for (int i = 0; i < numSamples; ++i)
        for (int channel = 0; channel < 2; ++channel)
        {
            auto x = samples[channel][i];

            for (auto& f : filters[channel]) // transposed direct form II
            {
                const auto y = f.b0 * x + f.s1;
                // Needs the old s2, so it has to come before the next line.
                f.s1 = f.b1 * x - f.a1 * y + f.s2;
                f.s2 = f.b2 * x - f.a2 * y;
                x = y;
            }

            samples[channel][i] = x;
        }
}
