/*
 * Measures how much of an Ogg Vorbis stream in a sound file is whole, and decodes it to memory.
 * findVorbisStream() first has hasBearableSetup() look at the codebook sizes, then walks over the
 * page headers without decoding, to get the length in frames and bytes. readVorbisAudio() takes
 * that result and reads no further than its bytes. It doesn't look at the setup itself, so
 * findVorbisStream() has to come first. Both move the position of the caller's stream.
 */
#include "VorbisAudio.h"

#include <vorbis/vorbisfile.h>

#include <cmath>
#include <cstring>

namespace fennik
{

namespace
{

/** Read from front to back: the decoder would look for its way in a stream that it can seek in, and lose itself in a hostile one. */
class VorbisDecoder
{
public:
    VorbisDecoder (juce::InputStream& s, juce::int64 byteOffset, juce::int64 numBytes) : stream (s), bytesLeft (numBytes)
    {
        // Without a seek function the decoder reads straight through, and without a close function
        // the stream stays the caller's.
        const ov_callbacks callbacks { readBytes, nullptr, nullptr, nullptr };
        isOpen = stream.setPosition (byteOffset) && ov_open_callbacks (this, &decoder, nullptr, 0, callbacks) == 0;
    }

    ~VorbisDecoder()
    {
        if (isOpen)
            ov_clear (&decoder);
    }

    // The decoder keeps a pointer to this object for readBytes(), and a copy would clear the same
    // decoder twice.
    VorbisDecoder (const VorbisDecoder&) = delete;
    VorbisDecoder& operator= (const VorbisDecoder&) = delete;

    /** Null when this is no such stream. */
    const vorbis_info* getInfo()    { return isOpen ? ov_info (&decoder, -1) : nullptr; }

    /** The next frames, at most so many; 0 at the end. */
    int read (float**& channels, int mostFrames)
    {
        // Begins as a hole so that the loop runs at least once. Decoding can go on after a hole, a
        // gap in the data; other errors become 0 below, so a broken stream ends there and keeps
        // the frames before.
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
        // Stays within the stream's own bytes, as more of the file may follow. With 100 bytes
        // left, a request for 1 x 4096 gets 100 and the next one 0, which is the end.
        const auto numBytes = decoder.stream.read (destination, (int) std::min ((juce::int64) (size * count), decoder.bytesLeft));
        decoder.bytesLeft -= std::max (0, numBytes);
        return (size_t) std::max (0, numBytes) / size;
    }

    juce::InputStream& stream;
    juce::int64 bytesLeft;
    OggVorbis_File decoder {};
    bool isOpen = false;
};

/** Reads the codebooks of a stream's setup packet as far as to know their sizes. A few bytes there can ask for gigabytes. */
class CodebookCheck
{
public:
    explicit CodebookCheck (ogg_packet& packet)
    {
        constexpr int nameSize = 7;
        oggpack_readinit (&bits, packet.packet + nameSize, (int) std::max (0l, packet.bytes - nameSize));
    }

    bool passes()
    {
        constexpr juce::int64 mostEntries = 1 << 18; // of all books together; encoders write some ten thousand

        for (auto numBooks = read (8) + 1; numBooks > 0; --numBooks)
        {
            constexpr long mark = 0x564342;

            if (read (24) != mark)
                return false;

            const auto dimensions = read (16), entries = read (24);
            numEntries += entries;

            // The limits are tested before the skipping, as 24 bits let one book claim 16777215
            // entries. Both skips have to run, since the next book begins where they stop.
            if (dimensions < 1 || entries < 1 || numEntries > mostEntries || ! skipLengths (entries) || ! skipValues (dimensions, entries))
                return false;
        }

        return true;
    }

private:
    /** Less than 0 beyond the end */
    long read (int numBits) { return oggpack_read (&bits, numBits); }

    bool skipLengths (long entries)
    {
        if (read (1) == 1) // They rise.
        {
            read (5);

            // Each count tells how many entries share the next length, in just enough bits for the
            // entries left: of 8, the first takes 4 bits; if it is 3, the next takes 3 bits for
            // the remaining 5.
            for (long i = 0, num = 0; i < entries; i += num)
                if ((num = read (getNumBits (entries - i))) < 0)
                    return false;

            return true;
        }

        const auto hasUnused = read (1) == 1;

        // When the packet ends among the flags, the entries count as unused, and skipValues() then
        // turns the book down at its type.
        for (long i = 0; i < entries; ++i)
            if ((! hasUnused || read (1) == 1) && read (5) < 0)
                return false;

        return true;
    }

    bool skipValues (long dimensions, long entries)
    {
        constexpr int none = 0, lattice = 1, list = 2;
        const auto type = read (4);

        if (type != lattice && type != list)
            return type == none;

        read (32);
        read (32);
        const auto numBits = (int) read (4) + 1;
        read (1);

        auto numValues = (juce::int64) entries * dimensions;

        // A lattice stores the greatest number of values whose power doesn't exceed the entries.
        // For 81 entries in 4 dimensions it is 3, as 3^4 is 81 and 4^4 is 256. The half keeps
        // rounding in pow() from spoiling an exact match.
        if (type == lattice)
            for (numValues = 1; std::pow ((double) numValues + 1.0, (double) dimensions) < (double) entries + 0.5;)
                ++numValues;

        for (; numValues > 0; --numValues)
            if (read (numBits) < 0)
                return false;

        return true;
    }

    static int getNumBits (long number)
    {
        int numBits = 0;

        for (; number > 0; number >>= 1)
            ++numBits;

        return numBits;
    }

    oggpack_buffer bits;
    juce::int64 numEntries = 0;
};

/** Looks at the third packet, which sets up the decoder. */
bool hasBearableSetup (juce::InputStream& stream, const SoundFile& file)
{
    constexpr juce::int64 longestHeaders = 1 << 20; // There may be a picture in the second packet.
    juce::MemoryBlock start;

    if (! stream.setPosition (file.byteOffset))
        return false;

    stream.readIntoMemoryBlock (start, (ssize_t) std::min (longestHeaders, file.numBytes));

    ogg_sync_state pages;
    ogg_stream_state packets;
    ogg_page page;
    ogg_packet packet {};
    int numPackets = 0;

    ogg_sync_init (&pages);
    ogg_stream_init (&packets, 0);
    std::memcpy (ogg_sync_buffer (&pages, (long) start.getSize()), start.getData(), start.getSize());
    ogg_sync_wrote (&pages, (long) start.getSize());

    for (bool isFirst = true; numPackets < 3 && ogg_sync_pageout (&pages, &page) == 1; isFirst = false)
    {
        if (isFirst)
            ogg_stream_reset_serialno (&packets, ogg_page_serialno (&page));

        ogg_stream_pagein (&packets, &page);

        // Stops at the third, so that packet still holds the setup afterwards.
        while (numPackets < 3 && ogg_stream_packetout (&packets, &packet) == 1)
            ++numPackets;
    }

    // Has to come before the clearing, as the packet's bytes belong to packets.
    const auto isBearable = numPackets == 3 && CodebookCheck (packet).passes();

    ogg_stream_clear (&packets);
    ogg_sync_clear (&pages);
    return isBearable;
}

} // namespace

std::optional<VorbisStream> findVorbisStream (juce::InputStream& stream, const SoundFile& file)
{
    constexpr int headerSize = 27, flags = 5, numSegments = 26, startsStream = 2;
    constexpr auto longest = (juce::int64) 1 << 40;
    juce::uint8 header[headerSize + 255];
    juce::int64 first = -1, last = -1, page = file.byteOffset;

    if (! hasBearableSetup (stream, file))
        return {};

    for (const auto end = page + file.numBytes; page + headerSize <= end;)
    {
        if (! stream.setPosition (page) || stream.read (header, headerSize) != headerSize || std::memcmp (header, "OggS", 4) != 0
            || stream.read (header + headerSize, header[numSegments]) != header[numSegments]
            || ((header[flags] & startsStream) != 0 && page != file.byteOffset)) // another stream, with a setup of its own
            break;

        // Where the page's last frame lies; less than 0 when none ends on it
        if (const auto position = (juce::int64) juce::ByteOrder::littleEndianInt64 (header + 6); position >= 0)
        {
            last = std::min (position, longest);
            first = first < 0 ? last : std::min (first, last);
        }

        // A page is its header, one size byte for each segment, and the segments: with sizes 255
        // and 10 that is 27 + 2 + 265 = 294 bytes.
        page += headerSize + header[numSegments];

        for (int i = 0; i < header[numSegments]; ++i)
            page += header[headerSize + i];
    }

    // Header pages stand at 0, so positions 0, 0, 40000 and 88200 give 88200 frames. Without any
    // position both are -1 and the length is 0. The last page may claim to reach beyond the file's
    // part, hence the smaller size.
    return VorbisStream { last - first, std::min (page - file.byteOffset, file.numBytes) };
}

std::unique_ptr<SampleData> readVorbisAudio (juce::InputStream& stream, juce::int64 byteOffset, const VorbisStream& found, juce::int64 mostFrames,
                                             const LoadLimits::GoOn& goOn)
{
    constexpr int framesAtOnce = 4096;
    VorbisDecoder decoder (stream, byteOffset, found.numBytes);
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

        // Grows to 65536 frames at first, then to about twice the length, so that it seldom has to
        // grow. mostFrames is enough as a cap, since the test above has turned away whatever
        // exceeds it.
        if (length + numFrames > data->getLengthInSamples())
            data->setLength (std::min (mostFrames, std::max (2 * length, length + 16 * framesAtOnce)));

        for (int i = 0; i < data->getNumChannels(); ++i)
            std::transform (channels[i], channels[i] + numFrames, data->getWritePointer (i) + length, withoutDamage);

        length += numFrames;
    }

    data->setLength (length);
    data->freeUnused();
    return length > 0 ? std::move (data) : nullptr;
}

} // namespace fennik
