#pragma once

#include "effects/framework/dsp/PoleDesigns.h"

namespace Dsp::Bessel
{

/** Delays all frequencies of the pass band alike, low ones by one period of the cutoff divided by 2 pi. */
struct AnalogPrototype
{
    static constexpr auto familyName = "Bessel";
    static void design (PoleZeroSet&, int numPoles);
};

/** The same response, moved so that it reaches about -3 dB at the cutoff. */
struct ScaledAnalogPrototype
{
    static constexpr auto familyName = "Bessel";
    static void design (PoleZeroSet&, int numPoles);
};

struct AnalogShelfPrototype
{
    static void design (PoleZeroSet&, int numPoles, double gainDb);
};

struct Design : DesignFamily<AnalogPrototype>
{
    template <int maxOrder> using LowShelf = PoleDesign<AnalogShelfPrototype, maxOrder, FilterKind::lowPass>;
};

using ScaledDesign = DesignFamily<ScaledAnalogPrototype>;

} // namespace Dsp::Bessel
