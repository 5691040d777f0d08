/*
 * Turns the pitch into the two increments of the phase and places that phase when a note begins.
 * The increments depend on the sample period, so prepare marks them as outdated and updatePhase
 * clears the mark.
 */
#include "OscillatorBase.h"
#include "instrument/common/NumberFunctions.h"

#include <utility>

namespace fennik
{

void OscillatorBase::prepare (std::size_t newBlockSize, float newSampleRate)
{
    AudioObject::prepare (newBlockSize, newSampleRate);
    dirty = true;
}

float OscillatorBase::updatePhase (float syncOffset, float frequencyScale) noexcept
{
    const auto incrementOf = [&] (float note) { return std::min (noteToFrequency (note, frequencyScale * samplePeriod), 1.0f); };

    const float master = incrementOf (parameters[pitch]);
    const float slave = syncOffset == 0.0f ? master : incrementOf (parameters[pitch] + syncOffset);

    phase.setIncrements (master, slave);
    parameters[masterIncrement] = master;
    dirty = false;
    return slave;
}

void OscillatorBase::startNote (float beginOfCycle) noexcept
{
    // Set at every note: once one has played, even from a fixed start, a start phase of 0 no
    // longer picks a random place.
    const auto isFirst = ! std::exchange (hasPlayed, true);

    if (parameters[startPhase] > 0.0f)
        phase.start (parameters[startPhase] + beginOfCycle);
    else if (isFirst)
        phase.start (randomUnipolar());
    else
        phase.synchronise();
}

} // namespace fennik
