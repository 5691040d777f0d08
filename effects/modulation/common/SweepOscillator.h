#pragma once

#include "effects/framework/SyncedLFO.h"

namespace corvane
{

/** The oscillator behind a sweep runs at a tempo division while "sync" is on, otherwise at a rate in Hz. */
inline SyncedLFO::Parameters getSweepParameters (float sync, float division, float rateHz, SyncedLFO::Shape shape) noexcept
{
    SyncedLFO::Parameters p;
    p.shape = shape;

    if (sync > 0.5f)
    {
        p.mode = SyncedLFO::lockedToTempo;
        p.division = getTempoDivision (division);
    }
    else
    {
        p.mode = SyncedLFO::lockedToTime;
        p.rate = rateHz;
    }

    return p;
}

} // namespace corvane
