/*
 * Stores a message's bytes in one of two places and converts messages to and from tagged records.
 * Up to four bytes lie in shortData, more in an allocated longData; every setter and copy goes
 * through assignBytes, which keeps the two and the size in step. A record holds the tag, serial,
 * port, time and the four short bytes, in the order that writeTo and readFrom must share. It holds
 * no size, so readFrom derives that from the status byte.
 */
#include "instrument/common/MIDIMessage.h"

#include <algorithm>
#include <atomic>
#include <cstring>

namespace fennik
{

namespace
{

constexpr char recordTag[] = { 'M', 'M', '0', '4' };

int64_t nextSerial() noexcept
{
    // Relaxed order is enough, since only the numbers must differ, and nothing else is published
    // through them. The first is 1.
    static std::atomic<int64_t> count { 0 };
    return count.fetch_add (1, std::memory_order_relaxed) + 1;
}

bool isNote (int status) noexcept
{
    // The mask drops the channel and the one bit in which note-off (0x80) and note-on (0x90)
    // differ.
    return (status & 0xe0) == 0x80;
}

/** The size of a message in a record. A note-on keeps its fourth byte; what the engine has no use for becomes empty. */
int64_t sizeForStatus (int status) noexcept
{
    switch (status & 0xf0)
    {
        case 0x80:
        case 0xa0:
        case 0xb0:
        case 0xe0: return 3;
        case 0x90: return 4;
        case 0xc0:
        case 0xd0: return 2;
        default: break;
    }

    // From 0xf0 on the low four bits are no channel but part of the type, so the whole byte
    // decides.
    switch (status)
    {
        case 0xf2: return 3;
        case 0xf3: return 2;
        case 0xf6:
        case 0xf8:
        case 0xfa:
        case 0xfb:
        case 0xfc: return 1;
        default: return 0;
    }
}

template <typename Number>
uint8_t* writeBigEndian (uint8_t* destination, Number number) noexcept
{
    for (int shift = (int) sizeof (Number) * 8 - 8; shift >= 0; shift -= 8)
        *destination++ = (uint8_t) (number >> shift);

    return destination;
}

template <typename Number>
const uint8_t* readBigEndian (const uint8_t* source, Number& number) noexcept
{
    number = 0;
    for (size_t i = 0; i < sizeof (Number); ++i)
        number = (Number) ((number << 8) | *source++);

    return source;
}

} // namespace

MIDIMessage::MIDIMessage() noexcept : serial (nextSerial()) {}

MIDIMessage::MIDIMessage (int portToUse, int byte0, int byte1, int byte2, int byte3, double timeToUse) noexcept : MIDIMessage()
{
    setFourBytes (portToUse, byte0, byte1, byte2, byte3, timeToUse);
}

// A copy keeps the serial of its source instead of drawing a new one.
MIDIMessage::MIDIMessage (const MIDIMessage& other) : port (other.port), time (other.time), serial (other.serial)
{
    assignBytes (other.getData(), other.size);
}

MIDIMessage& MIDIMessage::operator= (const MIDIMessage& other)
{
    if (this != &other)
    {
        // Comes first because a long message allocates: if that throws, this message is still
        // unchanged.
        assignBytes (other.getData(), other.size);
        port = other.port;
        time = other.time;
        serial = other.serial;
    }

    return *this;
}

void MIDIMessage::setShortMessage (int newPort, int status, int data1, int data2, double newTime) noexcept
{
    const uint8_t bytes[] = { (uint8_t) status, (uint8_t) data1, (uint8_t) data2 };
    assignBytes (bytes, 3);
    port = newPort;
    time = newTime;
}

void MIDIMessage::setFourBytes (int newPort, int byte0, int byte1, int byte2, int byte3, double newTime) noexcept
{
    const uint8_t bytes[] = { (uint8_t) byte0, (uint8_t) byte1, (uint8_t) byte2, (uint8_t) byte3 };
    assignBytes (bytes, 4);
    port = newPort;
    time = newTime;
}

void MIDIMessage::setData (int newPort, const uint8_t* bytes, int64_t count, double newTime)
{
    if (count <= 0)
    {
        clear();
        return;
    }

    assignBytes (bytes, count);
    port = newPort;
    time = newTime;
}

void MIDIMessage::clear() noexcept
{
    assignBytes (nullptr, 0);
    port = 0;
    time = 0.0;
}

void MIDIMessage::assignBytes (const uint8_t* bytes, int64_t count)
{
    if (count > (int64_t) shortData.size())
    {
        // The new bytes are complete before the old ones are released, so the source may lie in
        // this message's own storage.
        auto copy = std::make_unique<uint8_t[]> ((size_t) count);
        std::copy_n (bytes, count, copy.get());
        longData = std::move (copy);
        shortData = {};
    }
    else
    {
        std::array<uint8_t, 4> copy {};
        std::copy_n (bytes, count, copy.begin());
        // A three-byte note has no fourth byte, and a 0 there would read as an offset far below
        // the neutral value.
        if (count == 3 && isNote (copy[0]))
            copy[3] = noPitchOffset;

        shortData = copy;
        longData.reset();
    }

    size = count;
}

int64_t MIDIMessage::readFrom (const uint8_t* record, int64_t length) noexcept
{
    if (length < getRecordSize() || std::memcmp (record, recordTag, sizeof recordTag) != 0)
        return 0;

    uint64_t serialBits, timeBits;
    uint32_t portBits;
    const uint8_t* bytes = readBigEndian (record + sizeof recordTag, serialBits);
    bytes = readBigEndian (bytes, portBits);
    bytes = readBigEndian (bytes, timeBits);

    serial = (int64_t) serialBits;
    port = (int32_t) portBits;
    // Copies the bits of the double as they are, so the time returns exactly as it was written.
    std::memcpy (&time, &timeBits, sizeof time);

    longData.reset();
    // The four bytes lie in the record last to first, as writeTo puts them: 90 3c 64 40 is stored
    // as 40 64 3c 90.
    std::reverse_copy (bytes, bytes + shortData.size(), shortData.begin());
    // A long message left zeros in its record, whose status 0 gives size 0 here: it comes back
    // empty.
    size = sizeForStatus (shortData[0]);
    return getRecordSize();
}

int64_t MIDIMessage::writeTo (uint8_t* destination, int64_t capacity) const noexcept
{
    if (capacity < getRecordSize())
        return 0;

    uint64_t timeBits;
    std::memcpy (&timeBits, &time, sizeof time);

    uint8_t* bytes = std::copy_n (recordTag, sizeof recordTag, destination);
    bytes = writeBigEndian (bytes, (uint64_t) serial);
    bytes = writeBigEndian (bytes, (uint32_t) port);
    bytes = writeBigEndian (bytes, timeBits);
    std::reverse_copy (shortData.begin(), shortData.end(), bytes);
    return getRecordSize();
}

} // namespace fennik
