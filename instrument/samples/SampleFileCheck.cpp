#include "SampleFileCheck.h"

#include <cstring>

namespace fennik
{

bool isSampleFileSound (juce::InputStream& stream)
{
    const auto length = stream.getTotalLength();
    char id[4] {};

    const auto isNext = [&] (const char* wanted) { return std::memcmp (id, wanted, 4) == 0; };
    const auto readId = [&] { return stream.read (id, 4) == 4; };

    if (! stream.setPosition (0) || ! readId())
        return false;

    const auto isAiff = isNext ("FORM");

    if (! isAiff && ! isNext ("RIFF") && ! isNext ("RF64"))
        return false;

    constexpr juce::int64 largestChunk = 64 << 20;
    juce::int64 position = 12;

    while (position + 8 <= length)
    {
        if (! stream.setPosition (position) || ! readId())
            return false;

        const auto size = (juce::int64) (juce::uint32) (isAiff ? stream.readIntBigEndian() : stream.readInt());
        position += 8 + size + (size & 1);

        const auto isAudio = isNext ("data") || isNext ("SSND");

        if (! isAudio && (size > largestChunk || position > length + 1))
            return false;
    }

    return stream.setPosition (0);
}

} // namespace fennik
