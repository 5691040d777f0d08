/*
 * Collects poles and zeros by section and turns them into a series of biquads with a set gain at
 * one frequency. A set is reset, filled and given its normal frequency before the cascade reads
 * it.
 */
#include "effects/framework/dsp/SectionCascade.h"

namespace Dsp
{

void PoleZeroSet::reset() noexcept
{
    // Clearing keeps the reserved memory, so refilling within it does not allocate. The normal
    // frequency and gain stay as they were.
    sections.clear();
    numPoles = 0;
}

void PoleZeroSet::addSingle (Complex pole, Complex zero)
{
    sections.push_back ({ { pole, 0.0 }, { zero, 0.0 } });
    ++numPoles;
}

void PoleZeroSet::addConjugatePairs (Complex pole, Complex zero)
{
    addPair ({ pole, std::conj (pole) }, { zero, std::conj (zero) });
}

void PoleZeroSet::addPair (const RootPair& poles, const RootPair& zeros)
{
    sections.push_back ({ poles, zeros });
    numPoles += 2;
}

void PoleZeroSet::setNormal (double w, double gain) noexcept
{
    normalW = w;
    normalGain = gain;
}

void SectionCascade::setFromPoleZeroSet (const PoleZeroSet& set)
{
    // From radians to cycles per sample: pi becomes 0.5.
    const auto z1 = inverseZ (set.normalW / (2.0 * pi));
    stages.clear();

    for (const auto& section : set.sections)
    {
        auto& stage = stages.emplace_back (BiquadCoefficients::fromRoots (section));
        // No section may have a zero at the normal frequency, since its magnitude is the divisor.
        stage.applyScale (1.0 / stage.magnitude (z1));
    }

    // Applied to every stage, the gain would be raised to the power of their number.
    if (! stages.empty())
        stages.front().applyScale (set.normalGain);
}

Complex SectionCascade::response (double normalisedFrequency) const noexcept
{
    const auto z1 = inverseZ (normalisedFrequency);
    Complex product = 1.0;

    for (const auto& stage : stages)
        product *= stage.response (z1);

    return product;
}

} // namespace Dsp
