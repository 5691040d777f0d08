#include "VorbisAudio.h"

#include <vorbis/vorbisfile.h>

#include <cstring>

namespace fennik
{

namespace
{

/** Read from front to back: the decoder would look for its way in a stream that it can seek in, and lose itself in a hostile one. */
class VorbisDecoder
{
public:
    VorbisDecoder (juce::InputStream& s, const SoundFile& file) : stream (s), bytesLeft (file.numBytes)
    {
        const ov_callbacks callbacks { readBytes, nullptr, nullptr, nullptr };
        isOpen = stream.setPosition (file.byteOffset) && ov_open_callbacks (this, &decoder, nullptr, 0, callbacks) == 0;
    }

    ~VorbisDecoder()
    {
        if (isOpen)
            ov_clear (&decoder);
    }

    VorbisDecoder (const VorbisDecoder&) = delete;
    VorbisDecoder& operator= (const VorbisDecoder&) = delete;

    /** Null when this is no such stream. What follows in it may differ. */
    const vorbis_info* getInfo()    { return isOpen ? ov_info (&decoder, -1) : nullptr; }

    /** The next frames, at most so many; 0 at the end. */
    int read (float**& channels, int mostFrames)
    {
        long numFrames = OV_HOLE;
        int link = 0;

        while (numFrames == OV_HOLE) // Each takes bytes from the stream.
            numFrames = ov_read_float (&decoder, &channels, mostFrames, &link);

        return (int) std::max (0l, numFrames);
    }

private:
    static size_t readBytes (void* destination, size_t size, size_t count, void* self)
    {
        auto& decoder = *static_cast<VorbisDecoder*> (self);
        const auto numBytes = decoder.stream.read (destination, (int) std::min ((juce::int64) (size * count), decoder.bytesLeft));
        decoder.bytesLeft -= std::max (0, numBytes);
        return (size_t) std::max (0, numBytes) / size;
    }

    juce::InputStream& stream;
    juce::int64 bytesLeft;
    OggVorbis_File decoder {};
    bool isOpen = false;
};

} // namespace

juce::int64 getNumVorbisFrames (juce::InputStream& stream, const SoundFile& file)
{
    constexpr int headerSize = 27, flags = 5, numSegments = 26, startsStream = 2;
    constexpr auto longest = (juce::int64) 1 << 48;
    juce::uint8 header[headerSize + 255];
    juce::int64 finished = 0, first = -1, last = -1;

    for (juce::int64 page = file.byteOffset, end = page + file.numBytes; page + headerSize <= end;)
    {
        if (! stream.setPosition (page) || stream.read (header, headerSize) != headerSize || std::memcmp (header, "OggS", 4) != 0
            || stream.read (header + headerSize, header[numSegments]) != header[numSegments])
            break;

        if ((header[flags] & startsStream) != 0)
        {
            finished = std::min (longest, finished + last - first);
            first = last = -1;
        }

        // Where the page's last frame lies; less than 0 when none ends on it
        if (const auto position = (juce::int64) juce::ByteOrder::littleEndianInt64 (header + 6); position >= 0)
        {
            last = std::min (position, longest);
            first = first < 0 ? last : std::min (first, last);
        }

        page += headerSize + header[numSegments];

        for (int i = 0; i < header[numSegments]; ++i)
            page += header[headerSize + i];
    }

    return finished + last - first;
}

std::unique_ptr<SampleData> readVorbisAudio (juce::InputStream& stream, const SoundFile& file, juce::int64 mostFrames, const LoadLimits::GoOn& goOn)
{
    constexpr int framesAtOnce = 4096;
    VorbisDecoder decoder (stream, file);
    const auto* info = decoder.getInfo();

    if (info == nullptr || info->channels < 1)
        return nullptr;

    auto data = std::make_unique<SampleData> (std::min (info->channels, SampleData::mostChannels), 0);
    juce::int64 length = 0;
    float** channels = nullptr;

    while (const auto numFrames = decoder.read (channels, framesAtOnce))
    {
        if (! goOn() || length + numFrames > mostFrames)
            return nullptr;

        if (length + numFrames > data->getLengthInSamples())
            data->setLength (std::min (mostFrames, std::max (2 * length, length + 16 * framesAtOnce)));

        for (int i = 0; i < data->getNumChannels(); ++i)
        {
            const auto* source = channels[std::min (i, decoder.getInfo()->channels - 1)];
            std::transform (source, source + numFrames, data->getWritePointer (i) + length, withoutDamage);
        }

        length += numFrames;
    }

    data->setLength (length);
    return length > 0 ? std::move (data) : nullptr;
}

} // namespace fennik
