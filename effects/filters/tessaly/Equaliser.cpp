/*
 * Runs stereo sound through a fixed series of filters, the bands and two more for soloing, and
 * then through a gain. set() turns settings into designs, and design() passes on only those that
 * changed. While a band is soloed, all bands are off and the two extra filters limit the sound to
 * its range. prepare() has to come first, because every design takes its sample rate from there.
 */
#include "Equaliser.h"

#include <cmath>

namespace corvane
{

namespace
{

constexpr double glideSeconds = 0.01;
constexpr double lowestHz = 10.0, highestHz = 20000.0;

} // namespace

BandRange BandRange::of (const BandParameters& band) noexcept
{
    const auto audible = [] (double hz) { return std::clamp (hz, lowestHz, highestHz); };
    // Half the width as a factor: with a q of 1 it is about 1.414, so a peak at 1000 Hz spans 707
    // to 1414 Hz, one octave.
    const auto halfWidth = std::exp2 (0.5 / band.q);

    switch (band.shape)
    {
        case BiquadFilter::lowPass:
        case BiquadFilter::lowShelf:
            return { true, false, audible (band.frequency), highestHz };

        case BiquadFilter::highPass:
        case BiquadFilter::highShelf:
            return { false, true, lowestHz, audible (band.frequency) };

        case BiquadFilter::peakNotch:
        case BiquadFilter::bandPass:
        case BiquadFilter::bandStop:
            return { true, true, audible (band.frequency / halfWidth), audible (band.frequency * halfWidth) };

        default:
            return { false, false, lowestHz, highestHz };
    }
}

void Equaliser::prepare (double newSampleRate, const Settings& settings) noexcept
{
    sampleRate = newSampleRate;

    for (auto& filter : filters)
        filter.prepare (sampleRate, glideSeconds);

    set (settings);
    soloGain.reset (sampleRate, glideSeconds);
}

void Equaliser::design (int index, BandParameters band) noexcept
{
    // The rate takes part in the comparison, so a new one designs every filter again even if no
    // setting changed.
    band.sampleRate = sampleRate;

    if (band == designed[(size_t) index])
        return;

    designed[(size_t) index] = band;
    // A filter that is not on stays in the series with default coefficients, as process() runs
    // them all.
    filters[(size_t) index].setCoefficients (
        band.state == BandParameters::on ? BiquadFilter::makeCoefficients (sampleRate, band.frequency, band.q, band.gain, band.shape)
                                         : Dsp::BiquadCoefficients());
}

void Equaliser::set (const Settings& settings) noexcept
{
    // Any number outside the bands means no solo, which also guards the index below.
    const auto isSoloing = settings.soloBand >= 0 && settings.soloBand < numBands;

    for (int i = 0; i < numBands; ++i)
    {
        auto band = settings.bands[(size_t) i];
        // The soloed band goes off as well: what is heard is the input in its range, without the
        // band's effect.
        band.state = isSoloing ? BandParameters::off : band.state;
        design (i, band);
    }

    // Without a solo, the last edges stay and only the state changes, so design() has nothing to
    // do on later calls.
    auto lowPass = designed[soloLowPass], highPass = designed[soloHighPass];
    lowPass.state = highPass.state = BandParameters::off;

    if (isSoloing)
    {
        const auto range = BandRange::of (settings.bands[(size_t) settings.soloBand]);
        // An edge the range does not have leaves its filter off. For the peak at 1000 Hz, this one
        // stands at 1414 Hz and the high pass at 707.
        lowPass = { sampleRate, range.upper, 1.0, 0.0f, BiquadFilter::lowPass, 1, range.hasUpperEdge ? BandParameters::on : BandParameters::off };
        highPass = { sampleRate, range.lower, 1.0, 0.0f, BiquadFilter::highPass, 1, range.hasLowerEdge ? BandParameters::on : BandParameters::off };
    }

    design (soloLowPass, lowPass);
    design (soloHighPass, highPass);

    soloGain.setTarget (isSoloing ? settings.soloGain : 1.0f);
}

void Equaliser::process (float* left, float* right, int numSamples) noexcept
{
    BiquadFilter::processSeries (filters.data(), numFilters, left, right, numSamples);
    // Runs without a solo too, with 1 as its target.
    soloGain.apply (left, right, numSamples);
}

} // namespace corvane
