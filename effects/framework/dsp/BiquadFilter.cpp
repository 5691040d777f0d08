/*
 * Runs a stereo second-order filter whose coefficients glide to a new target. makeCoefficients
 * works out a set, setCoefficients makes it the target, and process moves the audio through the
 * section; several filters can share one pass in processSeries. hasRun decides whether a change
 * glides or takes effect at once.
 */
#include "effects/framework/dsp/BiquadFilter.h"

#include "effects/framework/dsp/Cookbook.h"
#include "effects/framework/dsp/PoleDesigns.h"

namespace corvane
{

using Dsp::BiquadCoefficients;

BiquadCoefficients BiquadFilter::makeCoefficients (double sampleRate, double frequencyHz, double q, float gainDb,
                                                   int shape) noexcept
{
    const auto design = Dsp::Cookbook::exactly (Dsp::limitedFrequency (frequencyHz, sampleRate) / sampleRate);
    // The bound comes first in std::max, so a NaN gives the lower bound: the comparison with it is
    // false and the first argument is returned.
    const auto soundQ = std::min (1000.0, std::max (1.0e-5, q)), soundGainDb = std::min (100.0, std::max (-100.0, (double) gainDb));

    switch (shape)
    {
        case lowPass:   return design.lowPass (soundQ);
        case lowShelf:  return design.lowShelf (soundGainDb, soundQ);
        case peakNotch: return design.peak (soundGainDb, soundQ);
        case bandPass:  return design.bandPass2 (soundQ);
        case bandStop:  return design.bandStop (soundQ);
        case highShelf: return design.highShelf (soundGainDb, soundQ);
        case highPass:  return design.highPass (soundQ);
        // An unknown shape gives the default coefficients, which let everything pass.
        default:        return {};
    }
}

void BiquadFilter::prepare (double sampleRate, double glideSeconds) noexcept
{
    glideLength = (int) std::floor (sampleRate * glideSeconds);
    reset();
}

void BiquadFilter::setCoefficients (const BiquadCoefficients& coefficients) noexcept
{
    // Setting the same target again must not restart a glide that is under way.
    if (coefficients == target)
        return;

    target = coefficients;
    // Before any audio has run there is nothing to glide from, so the target applies at once.
    section.glideTo (target, hasRun ? glideLength : 0);
}

void BiquadFilter::process (float* left, float* right, int numSamples) noexcept
{
    processSeries (this, 1, left, right, numSamples);
}

void BiquadFilter::processSeries (BiquadFilter* filters, int numFilters, float* left, float* right, int numSamples) noexcept
{
    std::for_each (filters, filters + numFilters, [] (BiquadFilter& filter) { filter.hasRun = true; });

    const auto section = [filters] (int i) -> Dsp::StereoSection& { return filters[i].section; };

    Dsp::forEachRun (left, right, numSamples, [&] (Dsp::Frame* frames, int count)
    {
        Dsp::StereoSection::processSeries (numFilters, section, frames, count);
    });
}

void BiquadFilter::reset() noexcept
{
    hasRun = false;
    // Ends a glide under way at its target before the section's memory is cleared.
    section.glideTo (target, 0);
    section.clear();
}

std::complex<double> BiquadFilter::getResponse (double normalisedFrequency) const noexcept
{
    // Describes the target, even while the sound is still gliding there.
    return target.response (Dsp::inverseZ (normalisedFrequency));
}

} // namespace corvane
