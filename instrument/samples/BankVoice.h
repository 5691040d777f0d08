#pragma once

#include <algorithm>
#include <cmath>

namespace fennik
{

/** How a bank's own voice would shape a zone. Envelopes and filters of ours take its place, but it tells which of several zones
    carries a note.
*/
struct BankVoice
{
    struct Envelope
    {
        /** How far it has risen, and how much of its whole decay has gone by. */
        struct Place { double rise, fall; };

        Place getPlace (int key, double time) const noexcept
        {
            const auto getSeconds = [] (double cents) { return std::exp2 (cents / 1200.0); };
            const auto keysDown = 60.0 - key;
            const auto rising = time - getSeconds (delay), whole = getSeconds (attack);

            if (rising < whole)
                return { std::max (0.0, rising / whole), 0.0 };

            const auto falling = rising - whole - getSeconds (hold + keysDown * holdPerKey);
            return { 1.0, falling > 0.0 ? falling / getSeconds (decay + keysDown * decayPerKey) : 0.0 };
        }

        int delay = 0, attack = 0, hold = 0, decay = 0; ///< in cents of a second
        int holdPerKey = 0, decayPerKey = 0;            ///< to be added for each key below 60
        int sustain = 0;                                ///< tenths of a decibel, or thousandths, below the top
    };

    float getGain (int key, double time) const noexcept
    {
        constexpr auto wholeDecay = 100.0; // decibels
        const auto [rise, fall] = volume.getPlace (key, time);
        return (float) (rise * std::pow (10.0, -std::min (std::max (0.0, volume.sustain / 10.0), wholeDecay * fall) / 20.0));
    }

    /** In semitones above the lowest note. */
    double getCutoff (int key, double time) const noexcept
    {
        const auto [rise, fall] = sweep.getPlace (key, time);
        const auto height = rise * std::max (1.0 - std::max (0.0, sweep.sustain / 1000.0), 1.0 - fall);
        return std::clamp ((cutoff + sweepDepth * height) / 100.0, 15.0, openFilter);
    }

    /** What the filter leaves of the power at so many semitones above its cutoff. */
    float getFilteredPower (double semitones) const noexcept
    {
        const auto square = std::exp2 (semitones / 6.0);                                            // of the frequency's ratio
        const auto damping = std::pow (10.0, -(std::max (0.0, resonance / 10.0) - 3.01) / 10.0);
        return (float) (1.0 / ((1.0 - square) * (1.0 - square) + square * damping));
    }

    static constexpr double openFilter = 135.0; ///< semitones

    Envelope volume, sweep;
    int cutoff = 13500, sweepDepth = 0; ///< of the low-pass filter, in cents
    int resonance = 0;                  ///< in tenths of a decibel
};

} // namespace fennik
