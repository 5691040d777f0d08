#pragma once

#include <cmath>

namespace fennik
{

/** Random numbers from one sequence for the whole process, the same in every run: from 0 to just below 1, and from -1 to just
    below 1. Any thread may draw, the audio thread too; a loop over samples is quicker with a generator of its own. */
float randomUnipolar() noexcept;
float randomBipolar() noexcept;

/** The frequency of a note in equal temperament, in the unit of the frequency that note 69 has. Fractions of notes count. */
inline float noteToFrequency (float note, float frequencyOfNote69) noexcept
{
    constexpr float semitone = 1.0594631f;
    return std::pow (semitone, note - 69.0f) * frequencyOfNote69;
}

} // namespace fennik
