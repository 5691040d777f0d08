#pragma once

#include "effects/framework/dsp/FilterBase.h"
#include "effects/framework/dsp/StereoSection.h"

namespace corvane
{

/** One second-order section that its owner shapes. It lets everything pass until it gets coefficients. */
class BiquadFilter : public FilterBase
{
public:
    enum Shape { lowPass, lowShelf, peakNotch, bandPass, bandStop, highShelf, highPass };

    /** The frequency is kept where a filter is sound, the gain within 100 dB. A number that is no shape gives a section that
        lets everything pass.
    */
    static Dsp::BiquadCoefficients makeCoefficients (double sampleRate, double frequencyHz, double q, float gainDb,
                                                     int shape) noexcept;

    /** Later coefficients are reached over this time; without this call they apply at once. */
    void prepare (double sampleRate, double glideSeconds) noexcept;

    /** Setting what is set already costs next to nothing. */
    void setCoefficients (const Dsp::BiquadCoefficients&) noexcept;

    void process (float* left, float* right, int numSamples) noexcept override;

    /** Runs one after the other, at about half the cost of a call for each. */
    static void processSeries (BiquadFilter* filters, int numFilters, float* left, float* right, int numSamples) noexcept;

    void reset() noexcept override;
    std::complex<double> getResponse (double normalisedFrequency) const noexcept override;

private:
    Dsp::StereoSection section;
    Dsp::BiquadCoefficients target;
    int glideLength = 0;
    bool hasRun = false;
};

} // namespace corvane
