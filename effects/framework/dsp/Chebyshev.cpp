#include "effects/framework/dsp/Chebyshev.h"

namespace Dsp
{

namespace
{
    /** A point on the left half of an ellipse, for the i-th of the pole pairs. */
    Complex onEllipse (double size, int pair, int numPoles) noexcept
    {
        const auto angle = pi * (2 * pair + 1) / (2.0 * numPoles);
        return { -std::sinh (size) * std::sin (angle), std::cosh (size) * std::cos (angle) };
    }

    double powerOf (double decibels) noexcept { return std::pow (10.0, decibels / 10.0); }
}

void Chebyshev1::AnalogPrototype::design (PoleZeroSet& set, int numPoles, double rippleDb)
{
    const auto size = std::asinh (1.0 / std::sqrt (powerOf (rippleDb) - 1.0)) / numPoles;

    for (int i = 0; i < numPoles / 2; ++i)
        set.addConjugatePairs (onEllipse (size, i, numPoles), infinity);

    if (numPoles & 1)
        set.addSingle (-std::sinh (size), infinity);

    set.setNormal (0.0, numPoles & 1 ? 1.0 : std::pow (10.0, -rippleDb / 20.0));
}

void Chebyshev2::AnalogPrototype::design (PoleZeroSet& set, int numPoles, double stopBandDb)
{
    const auto size = std::asinh (std::sqrt (powerOf (stopBandDb) - 1.0)) / numPoles;

    for (int i = 0; i < numPoles / 2; ++i)
    {
        const Complex zero (0.0, -1.0 / std::cos (pi * (2 * i + 1) / (2.0 * numPoles)));
        set.addConjugatePairs (1.0 / onEllipse (size, i, numPoles), zero);
    }

    if (numPoles & 1)
        set.addSingle (-1.0 / std::sinh (size), infinity);

    set.setNormal (0.0, 1.0);
}

void Chebyshev1::AnalogShelfPrototype::design (PoleZeroSet& set, int numPoles, double gainDb, double rippleDb)
{
    // A shelf of 0 dB has its zeros on its poles.
    const auto height = std::max (1.0e-6, std::abs (gainDb)), ripple = std::min (rippleDb, 0.999 * height);
    const auto gain = powerOf (height), innerGain = powerOf (height - ripple);

    // |H|^2 = (gain + e^2 T^2) / (1 + e^2 T^2), with the Chebyshev polynomial T
    const auto e = std::sqrt ((gain - innerGain) / (innerGain - 1.0));
    const auto wide = std::asinh (std::sqrt (gain) / e) / numPoles, narrow = std::asinh (1.0 / e) / numPoles;
    const auto zeroSize = gainDb < 0.0 ? narrow : wide, poleSize = gainDb < 0.0 ? wide : narrow;

    for (int i = 0; i < numPoles / 2; ++i)
        set.addConjugatePairs (onEllipse (poleSize, i, numPoles), onEllipse (zeroSize, i, numPoles));

    if (numPoles & 1)
        set.addSingle (-std::sinh (poleSize), -std::sinh (zeroSize));

    set.setNormal (pi, 1.0);
}

void Chebyshev2::AnalogShelfPrototype::design (PoleZeroSet& set, int numPoles, double gainDb, double rippleDb)
{
    // A shelf of the first kind that undoes the gain, with low and high frequencies exchanged
    Chebyshev1::AnalogShelfPrototype::design (set, numPoles, -gainDb, rippleDb);

    for (auto& section : set.sections)
    {
        for (auto* pair : { &section.poles, &section.zeros })
        {
            const auto inverse = 1.0 / pair->first;
            *pair = { inverse, pair->second == 0.0 ? 0.0 : std::conj (inverse) };
        }
    }

    set.setNormal (0.0, std::pow (10.0, gainDb / 20.0));
}

} // namespace Dsp
