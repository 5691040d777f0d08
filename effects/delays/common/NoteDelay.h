#pragma once

#include "HostTempo.h"

#include <cmath>

namespace corvane
{

/** The notes that a delay time may follow; a parameter's value is the index. */
inline juce::StringArray getDelayNoteNames()
{
    return { "Half", "Quarter", "Eight", "Sixteenth" };
}

/** The length of one of these notes, stretched by a factor. */
inline double getNoteSeconds (const HostTempo& tempo, int note, double factor) noexcept
{
    return tempo.getWholeNoteSeconds() * std::ldexp (0.5, -note) * factor;
}

} // namespace corvane
