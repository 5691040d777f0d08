#pragma once

#include "TessalyProcessor.h"
#include "effects/filters/common/FilterCollection.h"

namespace corvane
{

/** The equaliser's bands as its window draws them. */
class EqualiserFilterCollection : public FilterCollection<BiquadFilter, Equaliser::numBands>
{
public:
    explicit EqualiserFilterCollection (EqualiserAudioProcessor&);

    BandParameterMap getBandParameterMap (int band) const override;

private:
    void designFilter (BiquadFilter&, const BandParameters&) override;
};

} // namespace corvane
