#include "EqualiserFilterCollection.h"

namespace corvane
{

namespace
{

juce::StringArray getAllBandParameterIDs()
{
    juce::StringArray ids;

    for (int band = 0; band < Equaliser::numBands; ++band)
        ids.addArray (EqualiserAudioProcessor::getBandParameterIDs (band));

    return ids;
}

} // namespace

EqualiserFilterCollection::EqualiserFilterCollection (EqualiserAudioProcessor& processor)
    : FilterCollection (processor, getAllBandParameterIDs())
{
}

BandParameterMap EqualiserFilterCollection::getBandParameterMap (int band) const
{
    using P = EqualiserAudioProcessor;
    const auto first = band * P::numBandParameters;
    return { first + P::state, first + P::shape, first + P::frequency, first + P::q, first + P::gain, -1 };
}

void EqualiserFilterCollection::designFilter (BiquadFilter& filter, const BandParameters& p)
{
    filter.setCoefficients (BiquadFilter::makeCoefficients (p.sampleRate, p.frequency, p.q, p.gain, p.shape));
}

} // namespace corvane
