#pragma once

#include "BandParameters.h"
#include "effects/framework/dsp/FilterBase.h"

#include <array>

namespace corvane
{

/** An effect's bands as its window draws them, with filters of their own. They belong to the message thread; the sound
    goes through the processor's.
*/
class FilterCollectionBase
{
public:
    virtual ~FilterCollectionBase() = default;

    virtual int getNumFilters() const = 0;

    /** Designs the bands again whose parameters or sample rate changed. True if there were any. */
    virtual bool updateFilters() = 0;

    /** What the band was last designed from. */
    virtual const BandParameters& getDesign (int band) const = 0;
    virtual const FilterBase& getFilter (int band) const = 0;

    virtual BandParameterMap getBandParameterMap (int band) const = 0;
};

/** Implements the collection for a filter type; an effect says how its bands stand and how they are designed. */
template <typename Filter, int numBands>
class FilterCollection : public FilterCollectionBase
{
public:
    int getNumFilters() const override                              { return numBands; }
    const BandParameters& getDesign (int band) const override       { return bands[(size_t) band].designed; }
    const FilterBase& getFilter (int band) const override           { return bands[(size_t) band].filter; }

    bool updateFilters() override
    {
        auto hasChanged = false;

        for (int i = 0; i < numBands; ++i)
        {
            auto& band = bands[(size_t) i];
            const auto wanted = getBandParameters (i);

            if (wanted == band.designed)
                continue;

            designFilter (band.filter, wanted);
            band.designed = wanted;
            hasChanged = true;
        }

        return hasChanged;
    }

protected:
    virtual BandParameters getBandParameters (int band) const = 0;
    virtual void designFilter (Filter&, const BandParameters&) = 0;

    struct Band
    {
        BandParameters designed;
        Filter filter;
    };

    std::array<Band, numBands> bands;
};

} // namespace corvane
