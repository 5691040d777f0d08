/*
 * Places the roots of maximally flat analog filters, conjugate pairs first, then the real root of
 * an odd order, and names the point that fixes the gain.
 */
#include "effects/framework/dsp/Butterworth.h"

namespace Dsp::Butterworth
{

namespace
{
    /** The angle of a pole on the unit circle, in the left half of the plane. */
    double poleAngle (int pair, int numPoles) noexcept
    {
        return pi * (0.5 + (2 * pair + 1) / (2.0 * numPoles));
    }
}

void AnalogPrototype::design (PoleZeroSet& set, int numPoles)
{
    for (int i = 0; i < numPoles / 2; ++i)
        set.addConjugatePairs (std::polar (1.0, poleAngle (i, numPoles)), infinity);

    if (numPoles & 1)
        set.addSingle (-1.0, infinity);

    set.setNormal (0.0, 1.0);
}

void AnalogShelfPrototype::design (PoleZeroSet& set, int numPoles, double gainDb)
{
    // Each root contributes zeroRadius squared at 0 Hz, so together they reach 10^(gainDb / 20):
    // 12 dB with 2 poles gives radii of 1.41 and 0.71.
    const auto zeroRadius = std::pow (10.0, gainDb / (40.0 * numPoles)), poleRadius = 1.0 / zeroRadius;

    for (int i = 0; i < numPoles / 2; ++i)
        set.addConjugatePairs (std::polar (poleRadius, poleAngle (i, numPoles)),
                               std::polar (zeroRadius, poleAngle (i, numPoles)));

    if (numPoles & 1)
        set.addSingle (-poleRadius, -zeroRadius);

    set.setNormal (pi, 1.0);
}

} // namespace Dsp::Butterworth
