/*
 * Unscrambles a container while it is read, by XOR with the key byte that belongs to each position
 * in the file.
 */
#include "ScrambledFileInputStream.h"

namespace fennik
{

ScrambledFileInputStream::ScrambledFileInputStream (const juce::File& container, const void* keyBytes, size_t numKeyBytes)
    : FileInputStream (container), key (static_cast<const juce::uint8*> (keyBytes)), keySize (numKeyBytes)
{
    jassert (keySize > 0);
}

int ScrambledFileInputStream::read (void* destination, int numBytes)
{
    // Asked before reading moves the position. Seeking works because of it: with 16 key bytes,
    // position 35 begins at key byte 3.
    auto place = (size_t) (getPosition() % (juce::int64) keySize);
    const auto numRead = FileInputStream::read (destination, numBytes);
    auto* bytes = static_cast<juce::uint8*> (destination);

    for (int i = 0; i < numRead; ++i)
    {
        bytes[i] ^= key[place];

        if (++place == keySize)
            place = 0;
    }

    return numRead;
}

} // namespace fennik
