#pragma once

#include "instrument/dsp/AudioObject.h"

#include <cmath>
#include <complex>
#include <vector>

/** The gain of a settled unit in dB for a sine of this part of the sample rate. Runs it in steps of 16 samples. */
inline double gainInDb (fennik::AudioObject& unit, double frequency, float amplitude = 0.001f)
{
    constexpr int numSamples = 24000, numSettling = numSamples / 2;
    std::vector<float> in (numSamples), out (numSamples);

    for (int i = 0; i < numSamples; ++i)
        in[(size_t) i] = amplitude * (float) std::sin (6.283185307179586 * std::fmod (frequency * i, 1.0));

    for (size_t i = 0; i < numSamples; i += 16)
        unit.processChannel16 (&in[i], &out[i]);

    std::complex<double> sum;

    for (int i = numSettling; i < numSamples; ++i)
        sum += (double) out[(size_t) i] * std::polar (1.0, -6.283185307179586 * std::fmod (frequency * i, 1.0));

    return 20.0 * std::log10 (2.0 * std::abs (sum) / (numSamples - numSettling) / amplitude);
}
