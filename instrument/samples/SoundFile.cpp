/*
 * Reads the headers of WAV and AIFF files into one common description of their audio, and turns
 * audio that isn't packed into floats. readSoundFile looks at the first twelve bytes, then has
 * WavHeader or AiffHeader walk through the chunks with a HeaderReader, which moves the shared
 * stream and keeps the audio within the file's length. The results are judged once, at the end,
 * where zero channels stand for a coding that can't be read. readPlainAudio takes its frame size
 * from the description, so it needs one that has passed these checks. Vorbis streams are only
 * described here.
 */
#include "SoundFile.h"

#include <cmath>
#include <cstring>

namespace fennik
{

namespace
{

// With at most four bytes per sample this keeps a frame within 256 bytes, so the block in
// readPlainAudio has room for at least 256 frames.
constexpr int mostChannels = 64; // of those that are recorded together

/** A part of a file, or of one of its chunks. Numbers that would lie beyond it are 0. */
struct Chunk
{
    char id[4] {};
    juce::int64 start = 0, size = 0;
    bool isBigEndian = false;
    juce::MemoryBlock body; ///< as much of it as was asked for

    bool is (const char* wanted) const    { return std::memcmp (id, wanted, 4) == 0; }

    // Takes the most significant byte first, whichever order the file has: in a little-endian
    // chunk the bytes 44 AC (hex) are read from the back and give AC44, which is 44100.
    juce::uint32 number (size_t offset, size_t numBytes) const
    {
        if (offset + numBytes > body.getSize())
            return 0;

        juce::uint32 result = 0;

        for (size_t i = 0; i < numBytes; ++i)
            result = result << 8 | (juce::uint8) body[(int) (offset + (isBigEndian ? i : numBytes - 1 - i))];

        return result;
    }

    juce::uint32 half (size_t offset) const    { return number (offset, 2); }
    juce::uint32 word (size_t offset) const    { return number (offset, 4); }
    int signedByte (size_t offset) const    { return (juce::int8) number (offset, 1); }
};

class HeaderReader
{
public:
    HeaderReader (juce::InputStream& s, bool isBigEndianFile)
        : stream (s), length (s.getTotalLength()), isBigEndian (isBigEndianFile) {}

    /** Visits the chunks behind the file's own header, up to the first that is damaged or cut. Only the audio may reach beyond the
        end: what is there of it counts.
    */
    template <class Visitor>
    void visitChunks (const char* audioId, Visitor&& visit)
    {
        // The file's own header takes 12 bytes. Each round needs 8 more for an id and a size and
        // moves on by at least as many, so the walk ends even if chunks are empty.
        for (juce::int64 next = 12; next + 8 <= length;)
        {
            Chunk chunk;
            chunk.isBigEndian = isBigEndian;

            // Visitors read bodies from the same stream, so the position has to be set anew for
            // each chunk.
            if (! stream.setPosition (next) || stream.read (chunk.id, 4) != 4)
                return;

            chunk.start = next + 8;
            // The way through uint32 keeps sizes of 2 GB and more from becoming negative.
            chunk.size = (juce::int64) (juce::uint32) (isBigEndian ? stream.readIntBigEndian() : stream.readInt());

            if (chunk.is (audioId))
                chunk.size = getSizeOfAudio (chunk);
            else if (chunk.start + chunk.size > length)
                return;

            // A body of odd size is followed by a filler byte: 5 bytes at 20 put the next chunk at
            // 26. This must be worked out before the visit, because AiffHeader moves some chunks
            // away.
            next = chunk.start + chunk.size + (chunk.size & 1);
            visit (chunk);
        }
    }

    void readBody (Chunk& chunk, juce::int64 most)
    {
        if (stream.setPosition (chunk.start))
            stream.readIntoMemoryBlock (chunk.body, (ssize_t) std::min (chunk.size, most));
    }

    // Must be set before the walk reaches the audio, whose size is settled on arrival. 0 means
    // that none is known.
    juce::int64 sizeOfLongAudio = 0; ///< where the chunk's own size has no room for it

private:
    juce::int64 getSizeOfAudio (const Chunk& chunk) const
    {
        constexpr juce::int64 isElsewhere = 0xffffffff;
        const auto size = chunk.size == isElsewhere && sizeOfLongAudio > 0 ? sizeOfLongAudio : chunk.size;
        // The chunk's id and size lie within the file, so its start is at most the length and the
        // result is never negative. Audio at 44 that claims 1000 bytes in a file of 544 gets 500.
        return std::min (size, length - chunk.start);
    }

    juce::InputStream& stream;
    const juce::int64 length;
    const bool isBigEndian;
};

/** Detune counts in 127ths of a semitone. */
float makeRootNote (int note, double fraction, int detune)
{
    // A negative note means that the file gave none.
    return note < 0 ? Sample::unknownNote : (float) (note + fraction + detune / 127.0);
}

//==============================================================================
class WavHeader
{
public:
    explicit WavHeader (juce::InputStream& stream) : reader (stream, false)
    {
        reader.visitChunks ("data", [this] (Chunk& chunk)
        {
            if (chunk.is ("ds64"))
            {
                reader.readBody (chunk, 16);
                // An upper word of 1 and a lower one of 0 make 4294967296 bytes. Clearing the top
                // bit keeps an absurd claim from becoming negative.
                reader.sizeOfLongAudio = (juce::int64) ((juce::uint64) chunk.word (12) << 32 | chunk.word (8)) & std::numeric_limits<juce::int64>::max();
            }
            else if (chunk.is ("fmt "))
            {
                reader.readBody (chunk, 40);
                readFormat (chunk);
            }
            else if (chunk.is ("smpl"))
            {
                reader.readBody (chunk, firstLoop + mostLoops * loopSize);
                readSampler (chunk);
            }
            else if (chunk.is ("inst") || chunk.is ("INST"))
            {
                reader.readBody (chunk, 2);
                note = chunk.signedByte (0);
                detune = chunk.signedByte (1);
            }
            else if (chunk.is ("data"))
            {
                file.byteOffset = chunk.start;
                file.numBytes = chunk.size;
            }
        });

        // Waits for the end of the walk, because the chunks may come in any order. The root note
        // of a packed stream stays unknown.
        if (file.coding == SoundFile::Coding::vorbis)
            readStreamHeader();
        else
            file.rootNote = makeRootNote (note, noteFraction, detune);
    }

    SoundFile file;

private:
    enum Format
    {
        integers = 1,
        floats = 3,
        extensible = 0xfffe
    };

    void readFormat (const Chunk& chunk)
    {
        // An extensible header has its real format at byte 24. If it is too short for that, the
        // format reads as 0, which matches none below.
        const auto isExtensible = chunk.half (0) == extensible;
        const auto format = isExtensible ? chunk.half (24) : chunk.half (0);

        file.numChannels = (int) chunk.half (2);
        file.sampleRate = chunk.word (4);
        // Bits are rounded up to whole bytes: 12 bits take 2, and 20 take 3.
        file.bytesPerSample = (int) (chunk.half (14) + 7) / 8;

        if (format == floats)
            file.coding = SoundFile::Coding::floats;
        else if (format == 0x674f || format == 0x6750 || format == 0x6751 || format == 0x676f || format == 0x6770 || format == 0x6771)
            file.coding = SoundFile::Coding::vorbis;
        else if (format != integers)
            file.numChannels = 0; // none that can be read
    }

    /** A packed stream has its own channels and rate, and its file's pitch and loops don't count. */
    void readStreamHeader()
    {
        // In the first Ogg page a header of 27 bytes, one segment length and the packet's type
        // come before the name. The channels at 39 and the rate from 40 to 43 complete the 44
        // bytes.
        constexpr int name = 29;
        Chunk page;
        page.start = file.byteOffset;
        page.size = file.numBytes;
        reader.readBody (page, 44);

        const auto isVorbis = page.body.getSize() == 44 && std::memcmp (&page.body[name], "vorbis", 6) == 0;
        file.numChannels = isVorbis ? (int) page.number (39, 1) : 0;
        file.sampleRate = page.word (40);
        // Lets the stream pass the check of sample sizes in readSoundFile. The number of frames
        // that follows from it is not the recording's length.
        file.bytesPerSample = 1;
        file.loops.clear();
    }

    void readSampler (const Chunk& chunk)
    {
        constexpr auto whole = 4294967296.0;
        constexpr juce::uint32 forward = 0, alternating = 1;
        note = (int) chunk.word (12);
        noteFraction = chunk.word (16) / whole;
        file.loops.clear();

        // The file's own count isn't trusted alone: the body ends the list too, after 64 loops at
        // most.
        for (size_t i = 0, first = firstLoop; i < chunk.word (28) && first + loopSize <= chunk.body.getSize(); ++i, first += loopSize)
        {
            // A last frame of 999 with a fraction of 80000000 (hex) gives an end of 1000.5. Loops
            // of other types keep their place in the list, but are switched off.
            const auto place = chunk.word (first), type = chunk.word (first + 4);

            // The file names the last frame that is played.
            const SampleLoop loop { type == forward || type == alternating, (int) chunk.word (first + 20), (double) chunk.word (first + 8),
                                    chunk.word (first + 12) + 1.0 + chunk.word (first + 16) / whole };

            // A loop's number is its position if the list is long enough, and else it goes to the
            // end: loops numbered 1 and 0 end up as 0 and 1.
            file.loops.insert (place < file.loops.size() ? file.loops.begin() + place : file.loops.end(), loop);
        }
    }

    static constexpr size_t firstLoop = 36, loopSize = 24, mostLoops = 64;

    HeaderReader reader;
    int note = -1, detune = 0;
    double noteFraction = 0.0;
};

//==============================================================================
class AiffHeader
{
public:
    explicit AiffHeader (juce::InputStream& stream) : reader (stream, true)
    {
        // Stays 0 without a COMM chunk, which leaves no audio. The limit is applied after the
        // walk, as COMM may come behind SSND.
        juce::int64 mostBytes = 0;

        reader.visitChunks ("SSND", [&] (Chunk& chunk)
        {
            if (chunk.is ("COMM"))
            {
                reader.readBody (chunk, 22);
                readFormat (chunk);
                mostBytes = (juce::int64) chunk.word (2) * file.numChannels * file.bytesPerSample;
            }
            else if (chunk.is ("SSND"))
            {
                reader.readBody (chunk, 4);
                // Two fields of 4 bytes come before the audio, and the first tells how many more
                // to skip: 16 there makes a lead of 24. The limit keeps the number of bytes from
                // becoming negative.
                const auto lead = std::min (chunk.size, 8 + (juce::int64) chunk.word (0));
                file.byteOffset = chunk.start + lead;
                file.numBytes = chunk.size - lead;
            }
            else if (chunk.is ("MARK") && marks.body.isEmpty())
            {
                // The longest mark has 2 bytes of number, 4 of position and 256 for a name of 255
                // letters with its length.
                constexpr juce::int64 mostMarks = 65535, longestMark = 262;
                reader.readBody (chunk, 2 + mostMarks * longestMark);
                marks = std::move (chunk);
            }
            else if (chunk.is ("INST") && instrument.body.isEmpty())
            {
                reader.readBody (chunk, 20);
                instrument = std::move (chunk);
            }
        });

        file.numBytes = std::min (file.numBytes, mostBytes);

        if (! instrument.body.isEmpty())
            file.rootNote = makeRootNote (instrument.signedByte (0), 0.0, instrument.signedByte (1));

        // Both loops are added even without an INST chunk; all numbers are 0 then, and the loops
        // are off.
        for (const size_t loop : { 8, 14 }) // while a key is held, and after it
            file.loops.push_back ({ instrument.half (loop) != 0, 0, findMark (instrument.half (loop + 2)), findMark (instrument.half (loop + 4)) });
    }

    SoundFile file;

private:
    // For 44100 the exponent is 16398 and the mantissa's first half AC440000 (hex): scaled by 2 to
    // the power of 16398 - 16383 - 31 = -16, it gives 44100. Absurd exponents end in 0 or
    // infinity, which readSoundFile turns down.
    void readFormat (const Chunk& chunk)
    {
        file.isBigEndian = true;
        file.numChannels = (int) chunk.half (0);
        file.bytesPerSample = (int) (chunk.half (6) + 7) / 8;

        // An exponent, and a mantissa of 64 bits of which the first 32 are enough
        file.sampleRate = std::floor (std::ldexp ((double) chunk.word (10), (int) chunk.half (8) - 16383 - 31));

        const auto isCodedAs = [&] (const char* id) { return chunk.body.getSize() >= 22 && std::memcmp (&chunk.body[18], id, 4) == 0; };

        // For single bytes isBigEndian tells readChannel that they have a sign, so it has to stay
        // true for them.
        if (isCodedAs ("sowt"))
            file.isBigEndian = file.bytesPerSample == 1; // Single bytes are what they are in other AIFF files.
        else if (isCodedAs ("fl32") || isCodedAs ("FL32"))
            file.coding = SoundFile::Coding::floats;
        else if (chunk.size > 18 && ! isCodedAs ("NONE") && ! isCodedAs ("twos"))
            file.numChannels = 0; // none that can be read
    }

    /** The place of a mark in frames; 0 when there is none of this number. */
    double findMark (juce::uint32 number) const
    {
        const auto size = marks.body.getSize();

        // The 7 bytes are the mark's number, its position and the length of its name. The first
        // mark of a number counts.
        for (size_t i = 0, mark = 2; i < marks.half (0) && mark + 7 <= size; ++i)
        {
            if (marks.half (mark) == number)
                return marks.word (mark + 2);

            // A name of 4 letters takes 5 bytes with its length, rounded up to 6, so the next mark
            // is 12 bytes on; a name of 3 takes 4.
            mark += 6 + ((marks.number (mark + 6, 1) + 2) & ~1u); // A name follows, of an even size with its length.
        }

        return 0.0;
    }

    HeaderReader reader;
    Chunk marks, instrument;
};

//==============================================================================
template <class Decode>
void readChannel (const juce::uint8* source, int bytesPerFrame, float* destination, juce::int64 numFrames, Decode&& decode)
{
    // The source begins at the channel's own first sample, and steps of whole frames pass over the
    // other channels.
    for (juce::int64 i = 0; i < numFrames; ++i, source += bytesPerFrame)
        destination[i] = decode (source);
}

/** Of a block that holds so many whole frames. */
void readChannel (const SoundFile& file, const juce::uint8* source, float* destination, juce::int64 numFrames)
{
    using juce::ByteOrder;
    const auto read = [&] (auto&& decode) { readChannel (source, file.bytesPerSample * file.numChannels, destination, numFrames, decode); };
    const auto toFloat = [] (juce::uint32 bits) { float value; std::memcpy (&value, &bits, 4); return withoutDamage (value); };

    // Each divisor is the size of the lowest integer, so -32768 becomes exactly -1 and 32767 stays
    // just below 1.
    constexpr auto scale8 = 1.0f / 128.0f, scale16 = 1.0f / 32768.0f, scale24 = 1.0f / 8388608.0f, scale32 = 1.0f / 2147483648.0f;

    if (file.coding == SoundFile::Coding::floats)
        return file.isBigEndian ? read ([&] (const juce::uint8* b) { return toFloat (ByteOrder::bigEndianInt (b)); })
                                : read ([&] (const juce::uint8* b) { return toFloat (ByteOrder::littleEndianInt (b)); });

    switch (file.bytesPerSample)
    {
        case 1: // WAV files have these without a sign.
            return file.isBigEndian ? read ([] (const juce::uint8* b) { return scale8 * (juce::int8) *b; })
                                    : read ([] (const juce::uint8* b) { return scale8 * (float) (*b - 128); });
        case 2:
            return file.isBigEndian ? read ([] (const juce::uint8* b) { return scale16 * (juce::int16) ByteOrder::bigEndianShort (b); })
                                    : read ([] (const juce::uint8* b) { return scale16 * (juce::int16) ByteOrder::littleEndianShort (b); });
        case 3:
            return file.isBigEndian ? read ([] (const juce::uint8* b) { return scale24 * (float) ByteOrder::bigEndian24Bit (b); })
                                    : read ([] (const juce::uint8* b) { return scale24 * (float) ByteOrder::littleEndian24Bit (b); });
        default:
            return file.isBigEndian ? read ([] (const juce::uint8* b) { return scale32 * (float) (int) ByteOrder::bigEndianInt (b); })
                                    : read ([] (const juce::uint8* b) { return scale32 * (float) (int) ByteOrder::littleEndianInt (b); });
    }
}

} // namespace

float withoutDamage (float sample) noexcept
{
    constexpr float loudest = 4.0f; // 12 dB over full scale: files of floats may go beyond it

    // Every comparison with NaN is false, so NaN gets past this test to the last line.
    if (std::abs (sample) <= loudest)
        return sample;

    // What is too loud falls to full scale, not to the limit: 5 becomes 1, and minus infinity -1.
    return std::isnan (sample) ? 0.0f : std::copysign (1.0f, sample);
}

// An incomplete last frame is dropped: 10 bytes of 16-bit stereo are 2 frames. The lower limit of
// 1 prevents a division by zero when there are no channels.
juce::int64 SoundFile::getNumFrames() const    { return numBytes / std::max (1, bytesPerSample * numChannels); }

std::optional<SoundFile> readSoundFile (juce::InputStream& stream)
{
    char start[12] {};

    if (! stream.setPosition (0) || stream.read (start, 12) != 12)
        return {};

    const auto isAt = [&] (int place, const char* id) { return std::memcmp (start + place, id, 4) == 0; };
    const auto isWav = (isAt (0, "RIFF") || isAt (0, "RF64")) && isAt (8, "WAVE");

    if (! isWav && ! (isAt (0, "FORM") && (isAt (8, "AIFF") || isAt (8, "AIFC"))))
        return {};

    auto file = isWav ? WavHeader (stream).file : AiffHeader (stream).file;

    constexpr double highestRate = 4294967295.0; // that a WAV file has room for; an AIFF file may claim any
    const auto hasRate = file.sampleRate > 0.0 && file.sampleRate <= highestRate;
    const auto hasKnownSize = file.coding == SoundFile::Coding::floats ? file.bytesPerSample == 4 : file.bytesPerSample >= 1 && file.bytesPerSample <= 4;

    if (! hasKnownSize || file.numChannels < 1 || file.numChannels > mostChannels || ! hasRate || file.getNumFrames() == 0)
        return {};

    return file;
}

std::unique_ptr<SampleData> readPlainAudio (juce::InputStream& stream, const SoundFile& file, const LoadLimits::GoOn& goOn)
{
    const auto bytesPerFrame = file.bytesPerSample * file.numChannels;
    const auto numFrames = file.getNumFrames();
    auto data = std::make_unique<SampleData> (std::min (file.numChannels, SampleData::mostChannels), numFrames);

    // Holds whole frames only, so none is split between two reads: with 6 bytes per frame it has
    // 10922 frames in 65532 bytes.
    std::vector<juce::uint8> block ((size_t) ((1 << 16) / bytesPerFrame * bytesPerFrame));
    const auto framesAtOnce = (juce::int64) block.size() / bytesPerFrame;

    if (! stream.setPosition (file.byteOffset))
        return nullptr;

    for (juce::int64 frame = 0; frame < numFrames; frame += framesAtOnce)
    {
        const auto num = std::min (framesAtOnce, numFrames - frame);

        // goOn is asked before each block. A refusal or a short read discards everything decoded
        // so far.
        if (! goOn() || stream.read (block.data(), (int) (num * bytesPerFrame)) != num * bytesPerFrame)
            return nullptr;

        // Channels that the data has no room for are read with the block, but not decoded.
        for (int channel = 0; channel < data->getNumChannels(); ++channel)
            readChannel (file, block.data() + channel * file.bytesPerSample, data->getWritePointer (channel) + frame, num);
    }

    return data;
}

} // namespace fennik
