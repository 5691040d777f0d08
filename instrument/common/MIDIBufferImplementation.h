#pragma once

#include "instrument/common/MIDIBuffer.h"

#include <vector>

namespace fennik
{

/** Keeps a fixed number of events in the order of their times; those of one time stay in the order in which they came.
    Only setCapacity allocates. */
class MIDIBufferImplementation : public MIDIBuffer
{
public:
    int64_t getCapacity() const noexcept override { return (int64_t) records.size(); }
    int64_t getNumEvents() const noexcept override { return numEvents; }
    bool getEvent (int64_t index, MIDIMessage& event) const override;

    /** A full buffer refuses the message. */
    bool addEvent (const MIDIMessage&) override;
    void clear() noexcept override { numEvents = 0; }

    /** Keeps the first events that fit. */
    virtual void setCapacity (int64_t count);

private:
    std::vector<MIDIMessage> records;
    int64_t numEvents = 0;
};

} // namespace fennik
