#pragma once

#include "effects/framework/dsp/BiquadCoefficients.h"

#include <vector>

namespace Dsp
{

/** A root that lies infinitely far out in the s-plane. */
inline constexpr Complex infinity { HUGE_VAL, 0.0 };

/** What a prototype or a transform makes: roots by sections, and the gain that they shall have at one frequency. */
struct PoleZeroSet
{
    explicit PoleZeroSet (int maxPoles) { sections.reserve ((size_t) (maxPoles + 1) / 2); }

    void reset() noexcept;
    void addSingle (Complex pole, Complex zero);
    void addConjugatePairs (Complex pole, Complex zero);
    void addPair (const RootPair& poles, const RootPair& zeros);
    void setNormal (double w, double gain) noexcept;

    std::vector<SectionRoots> sections;
    int numPoles = 0;
    double normalW = 0.0; ///< radians per sample: 0 for DC, pi for the top of the band
    double normalGain = 1.0;
};

/** Second-order stages in series. */
struct SectionCascade
{
    explicit SectionCascade (int maxStages) { stages.reserve ((size_t) maxStages); }

    /** Each stage gets a gain of 1 at the set's normal frequency, so that no signal between the stages grows or shrinks
        out of proportion; the first one carries the set's gain.
    */
    void setFromPoleZeroSet (const PoleZeroSet&);

    /** The frequency is in cycles per sample, 0 to 0.5. */
    Complex response (double normalisedFrequency) const noexcept;

    std::vector<BiquadCoefficients> stages;
};

} // namespace Dsp
