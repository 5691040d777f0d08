/*
 * Gives the graph a band's parameter numbers and its Butterworth band-pass, designed by the same
 * getBandPassDesign() as the sound.
 */
#include "CrossoverFilterCollection.h"

#include "effects/framework/dsp/Butterworth.h"

namespace corvane
{

CrossoverFilterCollection::CrossoverFilterCollection (const CrossoverAudioProcessor& p)
    : processor (p)
{
    // Has to allow the order 10, up to which getBandPassDesign() goes.
    for (auto& band : bands)
        band.filter = DspFilter (std::make_unique<Dsp::FilterDesign<Dsp::Butterworth::Design::BandPass<10>>>());
}

BandParameterMap CrossoverFilterCollection::getBandParameterMap (int band) const
{
    using P = CrossoverAudioProcessor;
    const auto first = band * P::numBandParameters;
    // Not in the enum's order: band 1 gives { 6, 10, 7, 9, 8 }.
    return { first + P::state, first + P::shape, first + P::frequency, first + P::q, first + P::gain };
}

void CrossoverFilterCollection::designFilter (DspFilter& filter, const BandParameters& band)
{
    filter.setParams (getBandPassDesign (band));
    filter.setOutputGain (dbToGain (band.gain));
}

} // namespace corvane
