/*
 * Turns a file of consecutive chunks into zones with their keys, velocities, tuning and the place
 * of their audio. read() settles the byte order from the file's start, then readChunks() walks the
 * chunks and sorts them by type into three lists. Zones refer to their group and sample by
 * position in these lists, so makeGroups() joins them by index and makeZone() works out one zone
 * from the three. No audio is loaded: a zone holds a path or a range of bytes.
 */
#include "EXSMultiSampleSetFormat.h"

#include "platform/text/Readings.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <cstring>

namespace fennik
{

namespace
{

constexpr int headerSize = 84, firstChunk = 124;
constexpr size_t mostChunks = 50000; // of a kind; larger sets exist only in files that mean harm
constexpr int zoneSize = 128, groupSize = 120, sampleSize = 336;

enum ChunkType
{
    zoneChunk = 1,
    groupChunk = 2,
    sampleChunk = 3
};

/** A chunk's header and the first bytes of its body; what the file lacks is 0. */
struct Chunk
{
    std::array<juce::uint8, headerSize> header {};
    std::array<juce::uint8, sampleSize> body {};
    juce::int64 bodyOffset = 0;
    juce::uint32 size = 0;
    bool isBigEndian = false;

    int type() const    { return header[3]; }
    juce::String name() const    { return text (header.data() + 20, 64); }

    // Needs isBigEndian to be set beforehand: the bytes 00 00 01 00 give 256 in big-endian order,
    // but 65536 in little-endian.
    juce::uint32 number (const juce::uint8* bytes) const
    {
        return isBigEndian ? juce::ByteOrder::bigEndianInt (bytes) : juce::ByteOrder::littleEndianInt (bytes);
    }

    juce::uint32 bodyNumber (int offset) const    { return number (body.data() + offset); }
    int byte (int offset) const    { return body[(size_t) offset]; }
    int signedByte (int offset) const    { return (juce::int8) body[(size_t) offset]; }

    // Text that fills its whole field has no closing zero, so the search for one stops after the
    // given number of bytes.
    static juce::String text (const juce::uint8* bytes, int most)
    {
        const auto* characters = reinterpret_cast<const char*> (bytes);
        return juce::String::fromUTF8 (characters, (int) strnlen (characters, (size_t) most));
    }
};

bool isMagic (const juce::uint8* header, const char* magic)    { return std::memcmp (header + 16, magic, 4) == 0; }

/** Bytes of the body that aren't described for this type of chunk are left out. */
std::optional<Chunk> readChunk (juce::InputStream& stream, juce::int64 offset, bool isBigEndian)
{
    Chunk chunk;
    chunk.isBigEndian = isBigEndian;

    if (! stream.setPosition (offset) || stream.read (chunk.header.data(), headerSize) != headerSize)
        return {};

    if (! isMagic (chunk.header.data(), "TBOS") && ! isMagic (chunk.header.data(), "SOBT"))
        return {};

    chunk.size = chunk.number (chunk.header.data() + 4);
    chunk.bodyOffset = offset + headerSize;

    // The minimum is taken unsigned, before the cast, so that a size beyond the range of int can't
    // turn negative. A size of 50 reads 50 bytes and leaves the rest of the body 0.
    const auto described = chunk.type() == zoneChunk ? zoneSize : chunk.type() == groupChunk ? groupSize : sampleSize;
    stream.read (chunk.body.data(), (int) std::min ((juce::uint32) described, chunk.size));
    return chunk;
}

Zone makeZone (const Chunk& zone, const Chunk* group, const Chunk& sample)
{
    // Without this bit the velocity bytes don't count, and the zone starts from 0 to 127.
    const auto hasVelocities = (zone.byte (0) & 8) != 0;
    const auto isInside = (sample.number (sample.header.data() + 12) & (1u << 24)) != 0;

    Zone result;
    result.lowKey = zone.byte (6);
    result.highKey = zone.byte (7);
    result.lowVelocity = hasVelocities ? zone.byte (9) : 0;
    result.highVelocity = hasVelocities ? zone.byte (10) : 127;

    // A group can narrow a zone but not widen it: keys 36 to 60 in a group of 48 to 72 leave 48 to
    // 60. Keys that don't overlap end up crossed, and the zone then plays on none.
    if (group != nullptr)
    {
        result.lowKey = std::max (result.lowKey, group->byte (88));
        result.highKey = std::min (result.highKey, group->byte (89));
        result.lowVelocity = std::max (result.lowVelocity, group->byte (5));
        result.highVelocity = std::min (result.highVelocity, group->byte (6));
    }

    // The audio follows the 336 described bytes of the sample's body, so a chunk size of 10336
    // leaves 10000 bytes for it.
    if (isInside)
    {
        result.source = Zone::Source::imageInSet;
        result.byteOffset = sample.bodyOffset + sampleSize;
        result.byteCount = (juce::int64) sample.size - sampleSize;
    }
    else
    {
        result.path = Chunk::text (sample.body.data() + 80, 256) + "/" + sample.name();
    }

    const auto fineTune = (float) zone.signedByte (2) / 50.0f;
    Zone::Playback playback;
    // Tuning upwards lowers the root note, as the same key then lies further above it: note 60
    // tuned up by 12 gets the root 48.
    playback.rootNote = (float) zone.byte (1) - ((float) zone.signedByte (80) + fineTune);
    playback.gain = juce::Decibels::decibelsToGain ((float) zone.signedByte (4));
    playback.start = zone.bodyNumber (12);
    playback.end = zone.bodyNumber (16);
    playback.loops.push_back ({ (zone.byte (33) & 1) != 0, 0, (double) zone.bodyNumber (20), (double) zone.bodyNumber (24) });
    result.playback = std::move (playback);
    return result;
}

struct Chunks
{
    std::vector<Chunk> zones, groups, samples;

    std::vector<Chunk>* findList (int type)
    {
        return type == zoneChunk ? &zones : type == groupChunk ? &groups : type == sampleChunk ? &samples : nullptr;
    }
};

/** As many as can be read of a damaged file. */
Chunks readChunks (juce::InputStream& stream, bool isBigEndian)
{
    Chunks chunks;

    // Even an empty chunk moves the offset on by the 84 bytes of its header, so the loop ends
    // whatever the sizes say.
    for (juce::int64 offset = firstChunk; offset < stream.getTotalLength();)
    {
        const auto chunk = readChunk (stream, offset, isBigEndian);

        if (! chunk.has_value())
            break;

        // Lists keep the file's order, on which the zones' indices depend. Once a list is full,
        // the walk goes on for the other kinds.
        if (auto* list = chunks.findList (chunk->type()); list != nullptr && list->size() < mostChunks)
            list->push_back (*chunk);

        offset = chunk->bodyOffset + chunk->size;
    }

    return chunks;
}

/** One for each group, and one more for the zones that belong to none. */
std::vector<ZoneGroup> makeGroups (const Chunks& chunks)
{
    const auto& groups = chunks.groups;
    std::vector<ZoneGroup> lists (groups.size() + 1);
    lists.back().name = "Default";

    for (size_t i = 0; i < groups.size(); ++i)
        lists[i].name = corvane::toReadable (groups[i].name());

    for (auto& zone : chunks.zones)
    {
        // An index past the last group lands on the extra list: with three groups, 7 becomes 3.
        const auto group = std::min ((size_t) zone.bodyNumber (88), groups.size());
        const auto sample = (size_t) zone.bodyNumber (92);

        if (sample < chunks.samples.size())
            lists[group].zones.push_back (makeZone (zone, group < groups.size() ? &groups[group] : nullptr, chunks.samples[sample]));
    }

    return lists;
}

} // namespace

std::optional<MultiSampleSet> EXSMultiSampleSetFormat::read (juce::InputStream& stream) const
{
    std::array<juce::uint8, firstChunk> start {};

    if (! stream.setPosition (0) || stream.read (start.data(), firstChunk) != firstChunk)
        return {};

    const auto isBigEndian = isMagic (start.data(), "SOBT");

    if (! isBigEndian && ! isMagic (start.data(), "TBOS"))
        return {};

    MultiSampleSet set;

    for (auto& group : makeGroups (readChunks (stream, isBigEndian)))
        if (! group.zones.empty())
            set.groups.push_back (std::move (group));

    if (set.groups.empty())
        return {};

    return set;
}

} // namespace fennik
