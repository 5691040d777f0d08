#pragma once

#include "PlateReverbEngine.h"

#include <atomic>
#include <memory>
#include <vector>

namespace corvane
{

/** What is left in a reverb after half a second of noise. */
struct ReverbResponse
{
    static constexpr int sampleRate = 44100, numSpectra = 40, numBins = 1024;

    /** The mean of both sides; nothing if the reverb is silent. */
    std::vector<float> samples;

    int seconds = 0;        ///< the length: 5, 10, 15 or 20
    int audibleSeconds = 0; ///< until it has fallen below -50 dB

    /** Magnitudes in equal stretches of time. Bin i lies at i / numBins of half the sample rate. */
    std::vector<std::array<float, numBins>> spectra;

    /** Runs an engine of its own, which takes up to 50 ms. The result is incomplete if it is told to stop. */
    static std::shared_ptr<const ReverbResponse> render (const PlateReverbEngine::Settings&, const std::atomic<bool>& shouldStop);
};

} // namespace corvane
