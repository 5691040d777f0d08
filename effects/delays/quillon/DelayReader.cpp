/*
 * Reads a delayed signal at fractional places in the memory and crossfades when the wanted place
 * changes. resume() shifts the place back by the length of the pause; read() then cuts its work
 * into runs within which neither the wanted place nor the state of the fade changes.
 */
#include "DelayReader.h"

namespace corvane
{

namespace
{

constexpr double fadeSeconds = 0.01;

// A place of 100.25 takes 0.75 of the frame 100 back and 0.25 of the one 101 back. Frames older
// than the memory holds become zeros: if the oldest is 50 and the run begins at 40, the first ten
// are silent.
void readAt (double place, const DelayMemory& memory, std::int64_t now, float* frames, int count) noexcept
{
    const auto whole = (std::int64_t) place;
    const auto fraction = (float) (place - (double) whole);

    const auto numMissing = (int) std::clamp<std::int64_t> (memory.getOldestTime() - (now - whole), 0, count);
    std::fill_n (frames, 2 * numMissing, 0.0f);

    if (numMissing == count)
        return;

    const auto* source = memory.getFrames (now - whole + numMissing);
    frames += 2 * numMissing;

    for (int i = 0; i < 2 * (count - numMissing); ++i)
        frames[i] = source[i] + fraction * (source[i - 2] - source[i]);
}

} // namespace

void DelayReader::prepare (double sampleRate, double newDelay) noexcept
{
    delay = place = newDelay;
    pause = resumedAt = 0;
    fade.reset (sampleRate, fadeSeconds);
    fadeLength = (int) (fadeSeconds * sampleRate);
}

void DelayReader::resume (std::int64_t pausedAt, std::int64_t now) noexcept
{
    pause = now - pausedAt;
    resumedAt = now;
    // With a delay of 1000, a pause from 5000 to 8000 and a fade of 480, the place is 4000, so
    // reading goes on at 4000, just where it stopped. After 520 frames it fades to place 1000 and
    // is there before frame 8000 is due.
    place = getWantedPlace (now);
    fade.jumpTo (1.0f);
}

/** The newer signal fades in early, so that all that comes after the pause is heard in full. */
std::int64_t DelayReader::getTimeLeftInPast (std::int64_t now) const noexcept
{
    return resumedAt + (std::int64_t) delay - fadeLength - now;
}

double DelayReader::getWantedPlace (std::int64_t now) const noexcept
{
    return getTimeLeftInPast (now) > 0 ? delay + (double) pause : delay;
}

int DelayReader::getShortestDelay() const noexcept
{
    // The delay counts too, because read() may turn to it within the same call.
    return (int) std::min (delay, fade.isRamping() ? std::min (place, oldPlace) : place);
}

void DelayReader::read (const DelayMemory& memory, std::int64_t now, float* frames, int count) noexcept
{
    while (count > 0)
    {
        const auto wantedPlace = getWantedPlace (now);

        // A change during a fade waits for its end, as there is room for one old place.
        if (place != wantedPlace && ! fade.isRamping())
        {
            oldPlace = place;
            place = wantedPlace;
            fade.jumpTo (0.0f);
            fade.setTarget (1.0f);
        }

        auto run = count;

        if (const auto left = getTimeLeftInPast (now); left > 0)
            run = (int) std::min<std::int64_t> (run, left);

        if (fade.isRamping())
            run = std::min (run, fade.samplesLeft());

        readAt (place, memory, now, frames, run);

        if (fade.isRamping())
        {
            float old[2 * DelayMemory::maxRun];
            readAt (oldPlace, memory, now, old, run);

            for (int i = 0; i < run; ++i)
            {
                const auto part = fade.next();
                frames[2 * i] = old[2 * i] + part * (frames[2 * i] - old[2 * i]);
                frames[2 * i + 1] = old[2 * i + 1] + part * (frames[2 * i + 1] - old[2 * i + 1]);
            }
        }

        frames += 2 * run;
        now += run;
        count -= run;
    }
}

} // namespace corvane
