/*
 * Builds the versions of a wave that oscillators choose from by pitch. The constructor transforms
 * one cycle into a spectrum, and makes each further version by clearing more of its upper bins and
 * transforming back.
 */
#include "Wavetable.h"
#include "FFT.h"

#include <algorithm>

namespace fennik
{

namespace
{

template <class Shape>
std::vector<float> makeCycle (Shape&& shape)
{
    std::vector<float> cycle;

    for (int i = 0; i < WavetableBand::size; ++i)
        cycle.push_back (shape ((float) i / (float) WavetableBand::size));

    return cycle;
}

} // namespace

WavetableBand::WavetableBand (const float* cycle)
{
    std::copy_n (cycle, size, samples.begin());
    // A phase in the last of the 4096 samples is read between that one and this copy.
    samples.back() = samples.front();
}

Wavetable::Wavetable (const std::vector<float>& cycle)
{
    const auto fft = Ostrake::FFT::create (WavetableBand::order);
    std::vector<float> spectrum (cycle);
    spectrum.resize (2 * cycle.size());
    fft->forwardInPlace (spectrum.data());

    // Version 0 is the cycle as it came, with nothing removed.
    bands.emplace_back (cycle.data());

    constexpr float halfOctave = 0.70710677f;

    for (float numBins = halfOctave * WavetableBand::size / 2; numBins >= 2.0f; numBins *= halfOctave)
    {
        auto band = spectrum;
        // A bin takes two floats. The first pass keeps the bins below 1448 and clears from float
        // 2896 on.
        std::fill (band.begin() + 2 * (int) numBins, band.end(), 0.0f);
        fft->inverseInPlace (band.data());
        bands.emplace_back (band.data());
    }
}

const Wavetable& Wavetable::getSaw()
{
    static const Wavetable saw (makeCycle ([] (float phase) { return 1.0f - 2.0f * phase; }));
    return saw;
}

const Wavetable& Wavetable::getTriangle()
{
    static const Wavetable triangle (makeCycle ([] (float phase)
    {
        return phase < 0.25f ? 4.0f * phase : phase < 0.75f ? 2.0f - 4.0f * phase : 4.0f * phase - 4.0f;
    }));
    return triangle;
}

} // namespace fennik
