#pragma once

#include "effects/filters/common/BandParameters.h"
#include "effects/framework/LinearRamp.h"
#include "effects/framework/dsp/BiquadFilter.h"

#include <array>

namespace corvane
{

/** The frequencies between which a band does its work. */
struct BandRange
{
    /** What is heard when the band is soloed. */
    static BandRange of (const BandParameters&) noexcept;

    bool hasLowerEdge, hasUpperEdge;
    double lower, upper; ///< Hz
};

/** Eight sections in series. A soloed band replaces them by a window on the frequencies that it works on, with a gain of
    its own.

    Whatever is switched glides: a section that is off has moved to letting everything pass, and costs nothing there.
*/
class Equaliser
{
public:
    static constexpr int numBands = 8;

    struct Settings
    {
        std::array<BandParameters, numBands> bands; ///< the sample rates in them don't count
        int soloBand = -1;                          ///< a number that is no band means none
        float soloGain = 1.0f;
    };

    /** Starts with these settings, without a glide. */
    void prepare (double sampleRate, const Settings&) noexcept;

    /** May be called for every block: what hasn't changed costs a comparison. */
    void set (const Settings&) noexcept;

    /** Works in place; `right` may be null. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    enum { soloLowPass = numBands, soloHighPass, numFilters };

    void design (int filter, BandParameters) noexcept;

    std::array<BandParameters, numFilters> designed;
    std::array<BiquadFilter, numFilters> filters;
    LinearRamp soloGain { 1.0f };
    double sampleRate = 44100.0;
};

} // namespace corvane
