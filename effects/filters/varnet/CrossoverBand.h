#pragma once

#include "effects/filters/common/BandParameters.h"
#include "effects/framework/LinearRamp.h"
#include "effects/framework/dsp/DspFilter.h"

namespace corvane
{

/** What the band-pass designs of the filter library take for a band: it spans 1/Q octaves around its frequency. The
    slope is the order: skirts fall by 6 dB an octave for each.
*/
Dsp::ParamValues getBandPassDesign (const BandParameters&) noexcept;

/** One band of the crossover on two channels. While it isn't on, it passes what comes. */
class CrossoverBand
{
public:
    CrossoverBand();

    /** Jumps to the parameters that are set before the next sample. */
    void prepare (double sampleRate) noexcept;

    /** May be called for every block: what hasn't changed costs a comparison. */
    void set (const BandParameters&) noexcept;

    /** Works in place; `right` may be null. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    BandParameters designed;
    DspFilter filter;
    LinearRamp filtered; ///< 1 while the band is on
};

} // namespace corvane
