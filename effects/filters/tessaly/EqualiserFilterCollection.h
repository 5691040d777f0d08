/*
 * Lets the common filter graph draw the equaliser: a band's settings are read from the processor's
 * parameters on request and become the coefficients of one biquad.
 */
#pragma once

#include "TessalyProcessor.h"
#include "effects/filters/common/FilterCollection.h"

namespace corvane
{

/** The equaliser's bands as its window draws them. */
class EqualiserFilterCollection : public FilterCollection<BiquadFilter, Equaliser::numBands>
{
public:
    explicit EqualiserFilterCollection (const EqualiserAudioProcessor& p) : processor (p) {}

    BandParameterMap getBandParameterMap (int band) const override;

private:
    BandParameters getBandParameters (int band) const override { return processor.getBandParameters (band); }
    void designFilter (BiquadFilter&, const BandParameters&) override;

    // Not owned: the processor must outlive the collection.
    const EqualiserAudioProcessor& processor;
};

} // namespace corvane
