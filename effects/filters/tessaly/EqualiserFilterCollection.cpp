/*
 * Supplies what the graph needs to draw a band: its parameter numbers and its biquad coefficients.
 */
#include "EqualiserFilterCollection.h"

namespace corvane
{

BandParameterMap EqualiserFilterCollection::getBandParameterMap (int band) const
{
    using P = EqualiserAudioProcessor;
    const auto first = band * P::numBandParameters;
    // The map's order isn't the enum's: band 2 gives { 10, 14, 11, 13, 12 }.
    return { first + P::state, first + P::shape, first + P::frequency, first + P::q, first + P::gain };
}

void EqualiserFilterCollection::designFilter (BiquadFilter& filter, const BandParameters& p)
{
    filter.setCoefficients (BiquadFilter::makeCoefficients (p.sampleRate, p.frequency, p.q, p.gain, p.shape));
}

} // namespace corvane
