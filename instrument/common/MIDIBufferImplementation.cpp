/*
 * Keeps a sorted array of which only the first numEvents records count; the rest are spare places.
 */
#include "instrument/common/MIDIBufferImplementation.h"

#include <algorithm>

namespace fennik
{

bool MIDIBufferImplementation::getEvent (int64_t index, MIDIMessage& event) const
{
    if (index < 0 || index >= numEvents)
        return false;

    event = records[(size_t) index];
    return true;
}

bool MIDIBufferImplementation::addEvent (const MIDIMessage& message)
{
    if (numEvents >= getCapacity())
        return false;

    const auto end = records.begin() + numEvents;
    const auto isEarlier = [] (double time, const MIDIMessage& event) { return time < event.time; };
    // Finds the first event that is later than the message: among times 0, 5, 5, 9 a new 5 goes to
    // index 3, behind its equals.
    const auto place = std::upper_bound (records.begin(), end, message.time, isEarlier);

    std::copy_backward (place, end, end + 1);
    *place = message;
    ++numEvents;
    return true;
}

void MIDIBufferImplementation::setCapacity (int64_t count)
{
    records.resize ((size_t) count);
    numEvents = std::min (numEvents, count);
}

} // namespace fennik
