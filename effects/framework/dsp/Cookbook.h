#pragma once

#include "effects/framework/dsp/BiquadCoefficients.h"

namespace Dsp
{

/** Designs single stages at one frequency by the bilinear transform. */
class Cookbook
{
public:
    /** The frequency is in cycles per sample, between 0 and 0.5. */
    static Cookbook exactly (double normalisedFrequency) noexcept;

    /** Calls no sine: an approximation that is off by 0.0011 at most takes its place. */
    static Cookbook roughly (double normalisedFrequency) noexcept;

    /** For callers that have the sine and the cosine of 2 pi times the frequency already. */
    Cookbook (double sineOfAngle, double cosineOfAngle) noexcept : sine (sineOfAngle), cosine (cosineOfAngle) {}

    BiquadCoefficients lowPass (double q) const noexcept;
    BiquadCoefficients highPass (double q) const noexcept;
    BiquadCoefficients bandPass1 (double q) const noexcept; ///< peaks at a gain of q
    BiquadCoefficients bandPass2 (double q) const noexcept; ///< peaks at a gain of 1
    BiquadCoefficients bandStop (double q) const noexcept;
    BiquadCoefficients allPass (double q) const noexcept;

    /** A peak or a dip, and shelves whose corner resonates from a q of 0.71 on. */
    BiquadCoefficients peak (double gainDb, double q) const noexcept;
    BiquadCoefficients lowShelf (double gainDb, double q) const noexcept;
    BiquadCoefficients highShelf (double gainDb, double q) const noexcept;

    /** The q with which a peak has a width in octaves between the points of half its gain in dB. */
    double qForBandwidth (double octaves) const noexcept;

    /** The q with which a shelf has a slope; 1 is the steepest that neither overshoots nor dips. */
    static double qForSlope (double slope, double gainDb) noexcept;

private:
    BiquadCoefficients resonant (double q, double b0, double b1, double b2) const noexcept;

    double sine, cosine;
};

} // namespace Dsp
