#pragma once

#include "effects/framework/HostPosition.h"

#include <atomic>

namespace corvane
{

/** The tempo and time signature that the host last gave. The audio thread updates it at the start of each block; any
    thread may read it.
*/
class HostTempo
{
public:
    void update (const SongTempo& tempo) noexcept
    {
        bpm = tempo.bpm;
        numerator = tempo.numerator;
        denominator = tempo.denominator;
    }

    double getBpm() const noexcept                 { return bpm; }
    int getTimeSigNumerator() const noexcept       { return numerator; }
    int getTimeSigDenominator() const noexcept     { return denominator; }

    /** As many beats as the time signature's lower number, each of the length that the tempo gives. */
    double getWholeNoteSeconds() const noexcept    { return 60.0 / bpm * denominator; }

private:
    std::atomic<double> bpm { SongTempo().bpm };
    std::atomic<int> numerator { SongTempo().numerator }, denominator { SongTempo().denominator };
};

} // namespace corvane
