#pragma once

#include "instrument/common/ValueMeanings.h"
#include "instrument/dsp/ControlValues.h"
#include "instrument/model/TempoDivisions.h"

#include <algorithm>

namespace fennik
{

// What the values of parameters mean to the devices of the engine alone.

inline float toReverbSize (float x) noexcept       { x = std::clamp (x, 0.0f, 1.0f); return x * x * x; }

/** A delay that is locked to the tempo and too long for its line falls back by octaves. */
inline float limitClockedDelay (float seconds) noexcept
{
    while (seconds > 1.0f)
        seconds *= 0.5f;

    return seconds;
}

/** The length of a cycle or step, 24 to a quarter note. */
inline float toMidiClocks (float x) noexcept       { return getTempoDivision (clockRates, x).midiClocks; }

/** In sixteenth notes. */
inline float toArpStepLength (float x) noexcept    { return toMidiClocks (x) / 6.0f; }

} // namespace fennik
