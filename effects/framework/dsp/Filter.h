#pragma once

#include "effects/framework/dsp/BiquadCoefficients.h"
#include "effects/framework/dsp/ParamDescriptor.h"

#include <array>
#include <vector>

namespace Dsp
{

enum class FilterKind { lowPass, highPass, bandPass, bandStop };

/** A design's values in the order of its own descriptors; entries that it does not use are 0. */
using ParamValues = std::array<double, 8>;

/** A filter design that runs: it turns parameter values into a response and applies it to one or two channels. */
class Filter
{
public:
    virtual ~Filter() = default;

    virtual FilterKind kind() const noexcept = 0;
    virtual std::string name() const = 0;
    virtual int paramCount() const noexcept = 0;
    virtual ParamDescriptor paramDescriptor (int index) const noexcept = 0;

    virtual std::vector<SectionRoots> poleZeroSections() const = 0;

    /** The response that is reached when no glide is under way; the frequency is in cycles per sample, 0 to 0.5. */
    virtual Complex frequencyResponse (double normalisedFrequency) const noexcept = 0;

    /** Forgets the signal so far. The next values apply at once. */
    virtual void clearState() noexcept = 0;

    /** Works in place; `right` may be null. */
    virtual void process (float* left, float* right, int numSamples) noexcept = 0;

    /** Costs next to nothing when the values are the present ones. */
    void setParams (const ParamValues&) noexcept;

    const ParamValues& getParams() const noexcept { return params; }

    ParamValues defaultParams() const noexcept;

    /** Returns -1 where the design has no such parameter. */
    int findParam (ParamKind) const noexcept;

    /** Changes nothing where the design has no such parameter. */
    void setParamByKind (ParamKind, double nativeValue) noexcept;

    /** Takes over what both designs have, within this one's ranges, and the defaults for the rest. */
    void copyParamsFrom (const Filter& other) noexcept;

protected:
    virtual void applyParams (const ParamValues&) noexcept = 0;

private:
    ParamValues params {};
};

} // namespace Dsp
