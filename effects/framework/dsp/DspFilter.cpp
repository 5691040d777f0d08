/*
 * Runs an optional filter design in place and then a gliding output gain. Values go straight to
 * the design, which does its own smoothing if it has any, while the gain is only given a target
 * that process moves towards.
 */
#include "effects/framework/dsp/DspFilter.h"

namespace corvane
{

// Counted in samples because the sample rate goes to the design alone; 1000 are about 21 ms at 48
// kHz.
static constexpr double glideSamples = 1000.0;

DspFilter::DspFilter (std::unique_ptr<Dsp::Filter> design) noexcept
    : filterDesign (std::move (design))
{
    outputGain.prepareToStart (glideSamples, 1.0);
}

void DspFilter::setParams (const Dsp::ParamValues& values) noexcept
{
    if (filterDesign != nullptr)
        filterDesign->setParams (values);
}

void DspFilter::setOutputGain (float gain) noexcept
{
    outputGain.setTarget (gain);
}

void DspFilter::process (float* left, float* right, int numSamples) noexcept
{
    outputGain.start();

    if (filterDesign == nullptr)
        return;

    filterDesign->process (left, right, numSamples);

    // Both tests are needed: a ramp on its way to 1 still has to be applied.
    if (! outputGain.isRamping() && outputGain.getTarget() == 1.0f)
        return;

    for (int i = 0; i < numSamples; ++i)
    {
        // Taken once for both channels, which keeps their gains equal and the ramp at its proper
        // speed.
        const auto gain = outputGain.next();
        left[i] *= gain;

        if (right != nullptr)
            right[i] *= gain;
    }
}

void DspFilter::reset() noexcept
{
    outputGain.prepareToStart (glideSamples, 1.0);

    if (filterDesign != nullptr)
        filterDesign->clearState();
}

std::complex<double> DspFilter::getResponse (double normalisedFrequency) const noexcept
{
    // Matches process, which skips the output gain too when there is no design.
    if (filterDesign == nullptr)
        return 1.0;

    return filterDesign->frequencyResponse (normalisedFrequency) * (double) outputGain.getTarget();
}

namespace
{
    std::unique_ptr<Dsp::Filter> makeCut (Dsp::FilterKind kind)
    {
        // Separate from the gain's glideSamples, which this one hides: the design moves in 16
        // steps of 64 samples unless it takes one long step.
        constexpr int maxOrder = 4, glideSamples = 1024;

        if (kind == Dsp::FilterKind::highPass)
            return std::make_unique<Dsp::SmoothedFilterDesign<Dsp::Butterworth::Design::HighPass<maxOrder>>> (glideSamples);

        return std::make_unique<Dsp::SmoothedFilterDesign<Dsp::Butterworth::Design::LowPass<maxOrder>>> (glideSamples);
    }
}

ButterworthFilter::ButterworthFilter (Dsp::FilterKind lowPassOrHighPass)
    : DspFilter (makeCut (lowPassOrHighPass))
{
}

} // namespace corvane
