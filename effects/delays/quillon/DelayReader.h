#pragma once

#include "DelayMemory.h"
#include "effects/framework/LinearRamp.h"

namespace corvane
{

/** A tap's place in the delay memory. It never glides: when the delay changes, the new place fades in within 10 ms and the
    old one out.

    For the reader, time stands still in a pause. Afterwards it first reads what it had not reached before, and comes to
    the newer signal when its delay has passed. What the memory has lost by then is silence.
*/
class DelayReader
{
public:
    /** Starts without a past, at the delay that was last set. Delays are in frames. */
    void prepare (double sampleRate, double delay) noexcept;

    void setDelay (double newDelay) noexcept     { delay = newDelay; }

    /** After a pause, in which nothing was read. */
    void resume (std::int64_t pausedAt, std::int64_t now) noexcept;

    /** Reads the frames that belong to `now` and the times after it. */
    void read (const DelayMemory&, std::int64_t now, float* frames, int count) noexcept;

    /** How many frames can be read before the first of them has to be written. */
    int getShortestDelay() const noexcept;

private:
    std::int64_t getTimeLeftInPast (std::int64_t now) const noexcept;
    double getWantedPlace (std::int64_t now) const noexcept;

    double delay = 0.0;
    double place = 0.0, oldPlace = 0.0; ///< frames behind `now`
    LinearRamp fade { 1.0f };           ///< from the old place to the new one
    int fadeLength = 0;
    std::int64_t pause = 0, resumedAt = 0;
};

} // namespace corvane
