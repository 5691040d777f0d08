#pragma once

#include <array>
#include <cstdint>
#include <memory>

namespace fennik
{

/** One MIDI event. Up to four bytes lie inside the message, so that short messages never touch the heap.

    A note message carries a pitch offset in a fourth byte, in fiftieths of a semitone around 64; a host's three-byte note
    gets 64 there.
*/
class MIDIMessage
{
public:
    static constexpr int noPitchOffset = 64;

    MIDIMessage() noexcept;
    MIDIMessage (int port, int byte0, int byte1, int byte2, int byte3, double time) noexcept;
    MIDIMessage (const MIDIMessage&);
    MIDIMessage& operator= (const MIDIMessage&);
    virtual ~MIDIMessage() = default;

    /** Counts the messages made in this process. A copy keeps the number of its source, and new contents change nothing. */
    int64_t getSerial() const noexcept { return serial; }

    const uint8_t* getData() const noexcept { return longData ? longData.get() : shortData.data(); }
    int64_t getSize() const noexcept { return size; }

    /** One of the first four bytes of a short message; the pitch offset of a note is byte 3 whatever the size says. */
    int getByte (int index) const noexcept { return shortData[(size_t) index]; }

    void setShortMessage (int port, int status, int data1, int data2, double time) noexcept;
    void setFourBytes (int port, int byte0, int byte1, int byte2, int byte3, double time) noexcept;

    /** Takes any number of bytes; more than four allocate. */
    void setData (int port, const uint8_t* bytes, int64_t count, double time);

    /** Big-endian: "MM04", serial, port, time, then the four short bytes, last one first. */
    static constexpr int64_t getRecordSize() noexcept { return 28; }

    virtual void clear() noexcept;

    /** Both answer the number of bytes used: 28, or 0 when there are too few or the record is of another kind. */
    virtual int64_t readFrom (const uint8_t* record, int64_t length) noexcept;
    virtual int64_t writeTo (uint8_t* destination, int64_t capacity) const noexcept;

    int port = 0;
    double time = 0.0; /**< Within a block: samples from its start. */

private:
    void assignBytes (const uint8_t* bytes, int64_t count);

    int64_t serial;
    int64_t size = 0;
    std::array<uint8_t, 4> shortData {};
    std::unique_ptr<uint8_t[]> longData;
};

} // namespace fennik
