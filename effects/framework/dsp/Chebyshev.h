#pragma once

#include "effects/framework/dsp/PoleDesigns.h"

namespace Dsp::Chebyshev1
{

/** Ripples between 0 dB and -rippleDb in the pass band, which ends at the cutoff with -rippleDb. */
struct AnalogPrototype
{
    static constexpr auto familyName = "Chebyshev I";
    static void design (PoleZeroSet&, int numPoles, double rippleDb);
};

/** Ripples on the shelf, between gainDb and gainDb less rippleDb. */
struct AnalogShelfPrototype
{
    static void design (PoleZeroSet&, int numPoles, double gainDb, double rippleDb);
};

using Design = DesignFamily<AnalogPrototype, AnalogShelfPrototype>;

} // namespace Dsp::Chebyshev1

namespace Dsp::Chebyshev2
{

/** Ripples below -stopBandDb in the stop band, which starts at the cutoff. */
struct AnalogPrototype
{
    static constexpr auto familyName = "Chebyshev II";
    static void design (PoleZeroSet&, int numPoles, double stopBandDb);
};

/** Flat on the shelf; beyond it, ripples up to rippleDb away from 0 dB. */
struct AnalogShelfPrototype
{
    static void design (PoleZeroSet&, int numPoles, double gainDb, double rippleDb);
};

using Design = DesignFamily<AnalogPrototype, AnalogShelfPrototype>;

} // namespace Dsp::Chebyshev2
