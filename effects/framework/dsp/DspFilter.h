#pragma once

#include "effects/framework/LinearRamp.h"
#include "effects/framework/dsp/FilterBase.h"
#include "effects/framework/dsp/FilterDesign.h"

#include <memory>

namespace corvane
{

/** Runs a design of the filter library, followed by a gain. Without a design everything passes. */
class DspFilter : public FilterBase
{
public:
    explicit DspFilter (std::unique_ptr<Dsp::Filter> design = nullptr) noexcept;

    /** Goes to the design, whose class says what the values mean; the present ones again cost next to nothing. */
    void setParams (const Dsp::ParamValues&) noexcept;

    /** Reached within 1000 samples. */
    void setOutputGain (float gain) noexcept;

    void process (float* left, float* right, int numSamples) noexcept override;
    void reset() noexcept override;
    std::complex<double> getResponse (double normalisedFrequency) const noexcept override;

private:
    std::unique_ptr<Dsp::Filter> filterDesign;
    LinearRamp outputGain { 1.0f };
};

/** A low or a high cut of up to 24 dB an octave that moves within 1024 samples. Its values are {sample rate, order, cutoff
    in Hz}.
*/
class ButterworthFilter : public DspFilter
{
public:
    explicit ButterworthFilter (Dsp::FilterKind lowPassOrHighPass);
};

} // namespace corvane
