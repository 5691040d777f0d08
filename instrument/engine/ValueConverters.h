#pragma once

#include "instrument/common/NumberFunctions.h"
#include "instrument/dsp/ControlValues.h"
#include "instrument/model/TempoDivisions.h"

#include <algorithm>
#include <cmath>

namespace fennik
{

// What the values of parameters, most of them from 0 to 1, mean to the devices that they move.

inline float toReverbSeconds (float x) noexcept    { return x > 0.0f ? 120.0f * x * x * x : 0.0f; }
inline float toDelaySeconds (float x) noexcept     { return x > 0.0f ? x * x : 0.0f; }
inline float toReverbSize (float x) noexcept       { x = std::clamp (x, 0.0f, 1.0f); return x * x * x; }

/** A delay that is locked to the tempo and too long for its line falls back by octaves. */
inline float limitClockedDelay (float seconds) noexcept
{
    while (seconds > 1.0f)
        seconds *= 0.5f;

    return seconds;
}

/** Hz, 0.01 to 100. */
inline float toEffectRate (float x) noexcept       { return 0.01f * std::pow (10000.0f, x); }

/** Hz, 0.002 to 500. */
inline float toLfoRate (float x) noexcept          { return 0.002f * std::pow (250000.0f, x); }

/** The length of a cycle or step, 24 to a quarter note. */
inline float toMidiClocks (float x) noexcept       { return getTempoDivision (clockRates, x).midiClocks; }

/** A pitch parameter counts in parts of 192 semitones from note 60, the density of noise in parts of 128 from note 106. */
inline float toNote (float x) noexcept             { return 192.0f * x + 60.0f; }
inline float toNoiseNote (float x) noexcept        { return 128.0f * x + 106.0f; }

/** Sixteenth notes, and parts of a step. */
inline float toArpStepLength (float x) noexcept    { return toMidiClocks (x) / 6.0f; }
inline float toArpNoteLength (float x) noexcept    { return x <= 0.5f ? 1.5f * x + 0.25f : 6.0f * x - 2.0f; }

} // namespace fennik
