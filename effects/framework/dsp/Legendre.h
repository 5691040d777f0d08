#pragma once

#include "effects/framework/dsp/PoleDesigns.h"

namespace Dsp::Legendre
{

/** Falls as steeply at the cutoff, where it reaches -3 dB, as a response without ripples can. */
struct AnalogPrototype
{
    static constexpr auto familyName = "Legendre";
    static void design (PoleZeroSet&, int numPoles);
};

using Design = DesignFamily<AnalogPrototype>;

} // namespace Dsp::Legendre
