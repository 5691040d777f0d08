#pragma once

#include "VarnetProcessor.h"
#include "effects/filters/common/FilterCollection.h"

namespace corvane
{

/** The crossover's bands as its window draws them. */
class CrossoverFilterCollection : public FilterCollection<DspFilter, CrossoverAudioProcessor::numBands>
{
public:
    explicit CrossoverFilterCollection (CrossoverAudioProcessor&);

    BandParameterMap getBandParameterMap (int band) const override;

private:
    void designFilter (DspFilter&, const BandParameters&) override;
};

} // namespace corvane
