#pragma once

#include "effects/framework/dsp/Constants.h"

#include <complex>

namespace Dsp
{

using Complex = std::complex<double>;

/** Two roots; a pair whose second root is exactly 0 holds one root only. */
struct RootPair
{
    Complex first, second;
};

/** The roots of one stage in the z-plane, or of one pair of poles in the s-plane. */
struct SectionRoots
{
    RootPair poles, zeros;

    bool hasSinglePole() const noexcept { return poles.second == 0.0 && zeros.second == 0.0; }
};

/** 1/z on the unit circle; the frequency is in cycles per sample, 0 to 0.5. */
inline Complex inverseZ (double normalisedFrequency) noexcept { return std::polar (1.0, -2.0 * pi * normalisedFrequency); }

/** One second-order stage: H(z) = (b0 + b1/z + b2/z^2) / (1 + a1/z + a2/z^2). */
struct BiquadCoefficients
{
    double b0 = 1.0, b1 = 0.0, b2 = 0.0, a1 = 0.0, a2 = 0.0;

    /** Divides the other five by a0. */
    static BiquadCoefficients normalised (double a0, double a1, double a2, double b0, double b1, double b2) noexcept;

    /** The stage with these roots, whose first coefficient other than 0 in the numerator is 1. */
    static BiquadCoefficients fromRoots (const SectionRoots&) noexcept;

    void applyScale (double gain) noexcept;

    /** The value at a point of the z-plane, given as 1/z. */
    Complex response (Complex inverseZ) const noexcept;
    double magnitude (Complex inverseZ) const noexcept;

    /** Lets everything pass, wherever its roots are. */
    bool isTransparent() const noexcept { return b0 == 1.0 && b1 == a1 && b2 == a2; }

    bool operator== (const BiquadCoefficients& c) const noexcept
    {
        return b0 == c.b0 && b1 == c.b1 && b2 == c.b2 && a1 == c.a1 && a2 == c.a2;
    }
};

} // namespace Dsp
