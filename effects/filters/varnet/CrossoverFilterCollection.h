/*
 * Lets the common filter graph draw the crossover: a band's settings are read from the processor's
 * parameters on request and become the design of one band-pass filter.
 */
#pragma once

#include "VarnetProcessor.h"
#include "effects/filters/common/FilterCollection.h"

namespace corvane
{

/** The crossover's bands as its window draws them. */
class CrossoverFilterCollection : public FilterCollection<DspFilter, CrossoverAudioProcessor::numBands>
{
public:
    explicit CrossoverFilterCollection (const CrossoverAudioProcessor&);

    BandParameterMap getBandParameterMap (int band) const override;

private:
    BandParameters getBandParameters (int band) const override { return processor.getBandParameters (band); }
    void designFilter (DspFilter&, const BandParameters&) override;

    // Not owned: the processor must outlive the collection.
    const CrossoverAudioProcessor& processor;
};

} // namespace corvane
