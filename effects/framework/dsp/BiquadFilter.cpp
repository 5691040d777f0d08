#include "effects/framework/dsp/BiquadFilter.h"

#include "effects/framework/dsp/PoleDesigns.h"

namespace corvane
{

using Dsp::BiquadCoefficients;

BiquadCoefficients BiquadFilter::makeCoefficients (double sampleRate, double frequencyHz, double q, float gainDb, int shape) noexcept
{
    const auto w = 2.0 * Dsp::pi * Dsp::limitedFrequency (frequencyHz, sampleRate) / sampleRate;
    const auto cosine = std::cos (w), alpha = std::sin (w) / (2.0 * std::min (1000.0, std::max (1.0e-5, q)));

    // The shelves and the peak reach their gain as the square of this amplitude.
    const auto amplitude = std::pow (10.0, std::max (-100.0, (double) gainDb) / 40.0);
    const auto sum = amplitude + 1.0, difference = amplitude - 1.0, slope = 2.0 * std::sqrt (amplitude) * alpha;

    const auto resonant = [=] (double b0, double b1, double b2)
    {
        return BiquadCoefficients::normalised (1.0 + alpha, -2.0 * cosine, 1.0 - alpha, b0, b1, b2);
    };

    switch (shape)
    {
        case lowPass:   return resonant (0.5 * (1.0 - cosine), 1.0 - cosine, 0.5 * (1.0 - cosine));
        case highPass:  return resonant (0.5 * (1.0 + cosine), -1.0 - cosine, 0.5 * (1.0 + cosine));
        case bandPass:  return resonant (alpha, 0.0, -alpha);
        case bandStop:  return resonant (1.0, -2.0 * cosine, 1.0);

        case peakNotch:
            return BiquadCoefficients::normalised (1.0 + alpha / amplitude, -2.0 * cosine, 1.0 - alpha / amplitude,
                                                   1.0 + alpha * amplitude, -2.0 * cosine, 1.0 - alpha * amplitude);

        case lowShelf:
            return BiquadCoefficients::normalised (sum + difference * cosine + slope,
                                                   -2.0 * (difference + sum * cosine),
                                                   sum + difference * cosine - slope,
                                                   amplitude * (sum - difference * cosine + slope),
                                                   amplitude * 2.0 * (difference - sum * cosine),
                                                   amplitude * (sum - difference * cosine - slope));

        case highShelf:
            return BiquadCoefficients::normalised (sum - difference * cosine + slope,
                                                   2.0 * (difference - sum * cosine),
                                                   sum - difference * cosine - slope,
                                                   amplitude * (sum + difference * cosine + slope),
                                                   amplitude * -2.0 * (difference + sum * cosine),
                                                   amplitude * (sum + difference * cosine - slope));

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
    if (coefficients == target)
        return;

    target = coefficients;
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
    section.glideTo (target, 0);
    section.clear();
}

std::complex<double> BiquadFilter::getResponse (double normalisedFrequency) const noexcept
{
    return target.response (Dsp::inverseZ (normalisedFrequency));
}

} // namespace corvane
