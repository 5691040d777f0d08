#pragma once

#include <complex>

namespace corvane
{

/** A filter section for one or two channels. Settings and sound belong to one thread. */
class FilterBase
{
public:
    virtual ~FilterBase() = default;

    /** Works in place; `right` may be null. */
    virtual void process (float* left, float* right, int numSamples) noexcept = 0;

    /** Forgets the signal so far. What is set before the next sample applies at once. */
    virtual void reset() noexcept = 0;

    /** The response once all glides have ended, at a frequency in cycles per sample (0 to 0.5). */
    virtual std::complex<double> getResponse (double normalisedFrequency) const noexcept = 0;
};

} // namespace corvane
