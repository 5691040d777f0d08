#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace fennik
{

/** One MIDI event of up to four bytes: nothing here plays longer ones.

    A note message carries a pitch offset in a fourth byte, in fiftieths of a semitone around 64; a host's three-byte note
    gets 64 there.
*/
class MIDIMessage
{
public:
    static constexpr int noPitchOffset = 64, maxSize = 4;

    MIDIMessage() = default;

    MIDIMessage (int portToUse, int byte0, int byte1, int byte2, int byte3, double timeToUse) noexcept
        : port (portToUse), time (timeToUse), size (maxSize),
          bytes { (uint8_t) byte0, (uint8_t) byte1, (uint8_t) byte2, (uint8_t) byte3 }
    {
    }

    /** Takes the bytes of a message as it comes from a host. Whoever reads them may count on seven bits after the first. */
    MIDIMessage (const uint8_t* data, int numBytes, double timeToUse) noexcept : time (timeToUse), size (numBytes)
    {
        std::copy_n (data, std::min (numBytes, maxSize), bytes.begin());
        std::for_each (bytes.begin() + 1, bytes.end(), [] (uint8_t& byte) { byte &= 0x7f; });

        const bool isNote = (bytes[0] & 0xe0) == 0x80;
        if (isNote && numBytes == 3)
            bytes[3] = noPitchOffset;
    }

    int getSize() const noexcept { return size; }

    /** A note's pitch offset is byte 3, whatever the size says. */
    int getByte (int index) const noexcept { return bytes[(size_t) index]; }

    int port = 0;
    double time = 0.0; ///< within a block: samples from its start

private:
    int size = 0;
    std::array<uint8_t, maxSize> bytes {};
};

} // namespace fennik
