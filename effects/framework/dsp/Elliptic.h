#pragma once

#include "effects/framework/dsp/PoleDesigns.h"

namespace Dsp::Elliptic
{

/** Ripples between 0 dB and -rippleDb up to the cutoff, and below a ceiling from 1 + 5 exp (rolloff - 1) times the cutoff
    on. The lower the rolloff, the steeper the way between them and the higher the ceiling.
*/
struct AnalogPrototype
{
    static constexpr auto familyName = "Elliptic";
    static void design (PoleZeroSet&, int numPoles, double rippleDb, double rolloff);
};

/** The same, with the stop band from 1 + transitionWidth times the cutoff on. */
struct AnalogPrototypeByWidth
{
    static constexpr auto familyName = "Elliptic";
    static void design (PoleZeroSet&, int numPoles, double rippleDb, double transitionWidth);
};

using Design = DesignFamily<AnalogPrototype>;
using DesignByWidth = DesignFamily<AnalogPrototypeByWidth>;

} // namespace Dsp::Elliptic
