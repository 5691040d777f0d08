#pragma once

#include "instrument/common/MIDIMessage.h"

namespace fennik
{

/** MIDI events that are read one after the other: getCurrentEvent, then moveToNext, until either answers false.
    A buffer holds nothing and takes nothing unless it says otherwise. */
class MIDIBuffer
{
public:
    virtual ~MIDIBuffer() = default;

    virtual int64_t getCapacity() const noexcept { return 0; }
    virtual int64_t getNumEvents() const noexcept { return 0; }

    /** Answers false, and leaves the message alone, when there is no such event. */
    virtual bool getEvent (int64_t index, MIDIMessage& event) const { return false; }

    /** Answers whether a copy of the message was taken. */
    virtual bool addEvent (const MIDIMessage&) { return false; }
    virtual void clear() noexcept {}

    virtual bool getCurrentEvent (MIDIMessage& event) const { return getEvent (readPosition, event); }
    virtual bool moveToNext() { return ++readPosition < getNumEvents(); }
    virtual void rewind() { readPosition = 0; }

protected:
    int64_t readPosition = 0;
};

} // namespace fennik
