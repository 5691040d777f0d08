/*
 * Walks from chunk header to chunk header of a WAV or AIFF file, without reading the contents, to
 * find how much of it has believable sizes.
 */
#include "SampleFileCheck.h"

#include <cstring>

namespace fennik
{

juce::int64 findSoundPart (juce::InputStream& stream)
{
    const auto length = stream.getTotalLength();
    char id[4] {};

    const auto isNext = [&] (const char* wanted) { return std::memcmp (id, wanted, 4) == 0; };
    const auto readId = [&] { return stream.read (id, 4) == 4; };

    if (! stream.setPosition (0) || ! readId())
        return 0;

    const auto isAiff = isNext ("FORM");

    if (! isAiff && ! isNext ("RIFF") && ! isNext ("RF64"))
        return 0;

    constexpr juce::int64 largestChunk = 64 << 20;
    juce::int64 end = 12;

    while (end + 8 <= length)
    {
        if (! stream.setPosition (end) || ! readId())
            return 0;

        const auto size = (juce::int64) (juce::uint32) (isAiff ? stream.readIntBigEndian() : stream.readInt());
        // Odd chunks are padded: 5 bytes at 12 end at 12 + 8 + 5 + 1 = 26.
        const auto next = end + 8 + size + (size & 1);
        const auto isAudio = isNext ("data") || isNext ("SSND");

        // Audio may claim too much, as the result is cut to the file's length. The extra 1
        // forgives a missing last pad byte.
        if (! isAudio && (size > largestChunk || next > length + 1))
            break;

        end = next;
    }

    return stream.setPosition (0) ? std::min (end, length) : 0;
}

} // namespace fennik
