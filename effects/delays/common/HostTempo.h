#pragma once

#include "effects/framework/HostPosition.h"

#include <atomic>

namespace corvane
{

/** The tempo that the host last gave, and the lower number of its time signature. The audio thread updates it at the start of each block; any
    thread may read it.
*/
class HostTempo
{
public:
    void update (const SongTempo& tempo) noexcept
    {
        bpm = tempo.bpm;
        denominator = tempo.denominator;
    }

    double getBpm() const noexcept                 { return bpm; }

    /** As many beats as the time signature's lower number, each of the length that the tempo gives. */
    double getWholeNoteSeconds() const noexcept    { return 60.0 / bpm * denominator; }

private:
    std::atomic<double> bpm { SongTempo().bpm };
    std::atomic<int> denominator { SongTempo().denominator };
};

} // namespace corvane
