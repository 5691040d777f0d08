/*
 * Builds WAV, AIFF, EXS and SoundFont files in memory and writes them to a temporary folder. A
 * test fills in the fields of one of the format structs, whose bytes() puts the file together with
 * the shared Bytes builder. Inner parts are built first, because a chunk states its size before
 * its body. The result is a plain string that Folder::write() stores, returning the path for the
 * plug-in to load. Files exist only as long as their Folder.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

/** Small sample files and sets, made byte by byte. Audio is 16-bit, at 48 kHz unless said otherwise. */
namespace files
{

using Words = std::vector<std::int16_t>;

// Appends to a string, and each call returns the object so that calls can be chained. The byte
// order is fixed at construction and holds for chunk sizes as well as for numbers, but not for
// text.
class Bytes
{
public:
    explicit Bytes (bool isBigEndianFile = false) : isBigEndian (isBigEndianFile) {}

    // Fills up with zeros to the given length, but never cuts: "EOS" with 46 gives 3 letters and
    // 43 zeros, while a text that is too long would shift all fields behind it.
    Bytes& text (const std::string& t, size_t length = 0)
    {
        data += t;
        return length > t.size() ? zeros (length - t.size()) : *this;
    }

    // Writes the lowest bytes of the value and drops higher ones. 0x0102 in two bytes becomes 01
    // 02 in big-endian order and 02 01 otherwise.
    Bytes& number (std::uint64_t value, int size)
    {
        for (int i = 0; i < size; ++i)
            data += (char) (value >> 8 * (isBigEndian ? size - 1 - i : i));

        return *this;
    }

    Bytes& zeros (size_t count) { return data.append (count, '\0'), *this; }
    // The cast keeps the bit pattern of negative words: -1 is written as FF FF.
    Bytes& words (const Words& all) { for (auto w : all) number ((std::uint16_t) w, 2); return *this; }
    // A body of odd length gets a zero behind it that its size doesn't count: 5 bytes are
    // announced as 5 and take up 6.
    Bytes& chunk (const std::string& id, const std::string& body) { return text (id).number (body.size(), 4).text (body).zeros (body.size() & 1); }

    std::string data;

private:
    bool isBigEndian;
};

// The period is in frames: 48 of them are 1 kHz at 48 kHz. The level must not exceed 1, or the
// words overflow.
inline Words sine (int length, double period, double level = 0.5)
{
    Words words ((size_t) length);

    for (int i = 0; i < length; ++i)
        words[(size_t) i] = (std::int16_t) std::lround (32767.0 * level * std::sin (6.283185307179586 * i / period));

    return words;
}

struct Wav
{
    std::vector<Words> channels;
    int rate = 48000;
    int rootNote = -1;                    ///< -1: nothing is said of pitch and loops
    std::uint32_t noteFraction = 0;
    int loopStart = 0, loopLastFrame = 0; ///< both 0: no loop

    // All channels must be at least as long as the first, whose length counts.
    std::string bytes() const
    {
        Bytes format, audio, sampler;
        const auto numChannels = channels.size();
        // PCM, channels, frames per second, bytes per second, bytes per frame and bits per sample.
        // Stereo at 48 kHz has 4 bytes per frame and 192000 per second.
        format.number (1, 2).number (numChannels, 2).number ((std::uint64_t) rate, 4).number ((std::uint64_t) rate * numChannels * 2, 4).number (numChannels * 2, 2).number (16, 2);

        for (size_t i = 0; i < channels[0].size(); ++i)
            for (auto& channel : channels)
                audio.number ((std::uint16_t) channel[i], 2);

        Bytes all;
        all.text ("WAVE").chunk ("fmt ", format.data);

        if (rootNote >= 0)
        {
            const auto hasLoop = loopLastFrame > 0;
            // The note stands at byte 12 and the number of loops at byte 28 of a 36-byte head. A
            // loop adds 24 bytes; its type 0 runs forwards, and its end is the last frame played,
            // not the one after it.
            sampler.zeros (12).number ((std::uint64_t) rootNote, 4).number (noteFraction, 4).zeros (8).number (hasLoop, 4).zeros (4);

            if (hasLoop)
                sampler.zeros (8).number ((std::uint64_t) loopStart, 4).number ((std::uint64_t) loopLastFrame, 4).zeros (8);

            all.chunk ("smpl", sampler.data);
        }

        all.chunk ("data", audio.data);
        return Bytes().chunk ("RIFF", all.data).data;
    }
};

/** An AIFF file at 48 kHz, of 16-bit words in one channel. */
struct Aiff
{
    Words audio;
    std::string marks {}; ///< a MARK chunk's body; empty: none
    bool hasAudioFirst = false;
    bool isLittleEndian = false; ///< as Macs write it

    std::string bytes() const
    {
        // The rate is an 80-bit float. Its exponent 0x400e means 2^15, and 48000 << 16 sets the
        // top bit of the mantissa, which stands for 48000 / 32768, so the product is 48000.
        auto format = Bytes (true).number (1, 2).number (audio.size(), 4).number (16, 2).number (0x400e, 2).number (48000u << 16, 4).zeros (4).data;
        // Only the audio changes its byte order; sizes and the other fields stay big-endian in
        // either kind. The 8 zeros are the offset and block size that come before the words.
        const auto sound = Bytes (! isLittleEndian).zeros (8).words (audio).data;
        Bytes all (true);
        all.text (isLittleEndian ? "AIFC" : "AIFF");

        // The compression type and an empty name, padded to an even length.
        if (isLittleEndian)
            format += Bytes().text ("sowt", 6).data;

        // Chunks may come in either order, so a reader can't count on knowing the format before it
        // meets the audio.
        if (hasAudioFirst)
            all.chunk ("SSND", sound).chunk ("COMM", format);
        else
            all.chunk ("COMM", format).chunk ("SSND", sound);

        if (! marks.empty())
            all.chunk ("MARK", marks);

        return Bytes (true).chunk ("FORM", all.data).data;
    }
};

/** An EXS set of one group and one zone over all keys. Without audio inside, its sample is a file of this name. */
struct Exs
{
    bool isBigEndian = false;
    int rootKey = 60, coarseTune = 0, fineTune = 0, lowKey = 0, highKey = 127;
    std::string folder, sampleName, audioInside;
    int level = 0, start = 0, end = 0, lowVelocity = 0, highVelocity = 127, loopStart = 0, loopEnd = 0;

    // Four records, each a header and a body: set, zone, group and sample. The body must have just
    // the size given to its header, as the 12 + 16 + 60 + 8 = 96 bytes of the zone do.
    std::string bytes() const
    {
        Bytes all (isBigEndian);
        addHeader (all, 0, 40, "Set", 0);
        all.zeros (40);

        addHeader (all, 1, 96, "Zone", 0);
        const auto zone = all.data.size();
        all.zeros (12).number ((std::uint64_t) start, 4).number ((std::uint64_t) end, 4);
        all.number ((std::uint64_t) loopStart, 4).number ((std::uint64_t) loopEnd, 4).zeros (60).number (0, 4).number (0, 4);
        // Single-byte fields are set afterwards at their offsets in the zeros. Negative tunings
        // and levels keep their bit pattern in the cast.
        all.data[zone] = 8; // It has velocities.
        all.data[zone + 1] = (char) rootKey;
        all.data[zone + 2] = (char) fineTune;
        all.data[zone + 4] = (char) level;
        all.data[zone + 6] = (char) lowKey;
        all.data[zone + 7] = (char) highKey;
        all.data[zone + 9] = (char) lowVelocity;
        all.data[zone + 10] = (char) highVelocity;
        all.data[zone + 33] = loopEnd > 0 ? 1 : 0;
        all.data[zone + 80] = (char) coarseTune;

        addHeader (all, 2, 120, "Group", 0);
        const auto group = all.data.size();
        all.zeros (120);
        all.data[group + 6] = all.data[group + 89] = 127;

        addHeader (all, 3, 336 + audioInside.size(), sampleName, audioInside.empty() ? 0 : 1u << 24);
        all.zeros (80).text (folder, 256).text (audioInside);
        return all.data;
    }

private:
    // Takes 84 bytes, which the size leaves out. The mark is spelt backwards in big-endian files.
    // A name must fit into its 64 bytes.
    void addHeader (Bytes& all, int type, size_t size, const std::string& name, std::uint32_t flags) const
    {
        all.zeros (3).number ((std::uint64_t) type, 1).number (size, 4).zeros (4).number (flags, 4).text (isBigEndian ? "SOBT" : "TBOS").text (name, 64);
    }
};

/** A SoundFont of one preset and one or two instruments. */
struct SoundFont
{
    // Loop points count from the start of this sample; bytes() moves them to their place in the
    // common audio.
    struct Sample
    {
        Words words;
        int loopStart = 0, loopEnd = 0, rate = 48000, rootKey = 60, partner = 0, type = 1;
    };

    using Generators = std::vector<std::pair<int, int>>; ///< operator and amount, the last one 53 and the sample's number

    std::vector<Sample> samples;
    std::vector<Generators> zones;
    size_t secondInstrument = 0; ///< begins with this zone; 0: there is none
    Generators presetCommon, presetZone; ///< for all zones of the preset, and for its only one
    std::string presetName = "Preset";
    std::vector<std::string> emptyPresets; ///< before the one that plays

    // Lists refer to each other by index, and an entry ends where the next one begins. So each
    // list needs a closing entry, without which its last real one would have no end.
    std::string bytes() const
    {
        Bytes words, headers, bags, generators, presetGenerators;
        std::uint64_t position = 0;

        for (auto& s : samples)
        {
            // Positions count words, not bytes. After a first sample of 4800 words, a second one
            // of 9600 runs from 4800 to 14400.
            const auto end = position + s.words.size();
            words.words (s.words);
            headers.zeros (20).number (position, 4).number (end, 4).number (position + (std::uint64_t) s.loopStart, 4).number (position + (std::uint64_t) s.loopEnd, 4);
            headers.number ((std::uint64_t) s.rate, 4).number ((std::uint64_t) s.rootKey, 1).zeros (1).number ((std::uint64_t) s.partner, 2).number ((std::uint64_t) s.type, 2);
            position = end;
        }

        headers.text ("EOS", 46);
        std::uint64_t first = 0;

        for (auto& zone : zones)
        {
            // Each zone notes its first generator: zones of 3 and 2 generators give 0 and 3, and
            // the closing entry gives 5.
            bags.number (first, 2).zeros (2);
            first += zone.size();

            for (auto& g : zone)
                generators.number ((std::uint64_t) g.first, 2).number ((std::uint64_t) (std::uint16_t) g.second, 2);
        }

        bags.number (first, 2).zeros (2);
        generators.zeros (4);

        for (auto* zone : { &presetCommon, &presetZone })
            for (auto& g : *zone)
                presetGenerators.number ((std::uint64_t) g.first, 2).number ((std::uint64_t) (std::uint16_t) g.second, 2);

        auto instruments = Bytes().text ("Instrument", 20).number (0, 2);
        presetGenerators.number (41, 2).number (0, 2);

        if (secondInstrument > 0)
        {
            instruments.text ("Second", 20).number (secondInstrument, 2);
            presetGenerators.number (41, 2).number (1, 2);
        }

        instruments.text ("EOI", 20).number (zones.size(), 2);
        // Counted before the closing zeros are added, at 4 bytes per generator.
        const auto numPresetGenerators = presetGenerators.data.size() / 4;
        presetGenerators.zeros (4);

        Bytes presets;

        // Their first bag is 0, as is that of the preset that plays, so nothing lies between and
        // they stay empty.
        for (auto& name : emptyPresets)
            presets.text (name, 20).zeros (18);

        // The closing entry names bag 2, which gives the preset bags 0 and 1: the common settings
        // and its zone.
        presets.text (presetName, 20).zeros (18).text ("EOP", 20).zeros (4).number (2, 2).zeros (12);
        const auto presetBags = Bytes().zeros (4).number (presetCommon.size(), 2).zeros (2).number (numPresetGenerators, 2).zeros (2).data;

        Bytes lists;
        lists.text ("pdta").chunk ("phdr", presets.data).chunk ("pbag", presetBags).chunk ("pmod", std::string (10, '\0')).chunk ("pgen", presetGenerators.data);
        lists.chunk ("inst", instruments.data).chunk ("ibag", bags.data).chunk ("imod", std::string (10, '\0')).chunk ("igen", generators.data);
        lists.chunk ("shdr", headers.data);

        const auto audio = Bytes().text ("sdta").chunk ("smpl", words.data).data;
        return Bytes().chunk ("RIFF", Bytes().text ("sfbk").chunk ("LIST", audio).chunk ("LIST", lists.data).data).data;
    }
};

/** A folder that goes with the test. */
class Folder
{
public:
    // mkdtemp() replaces the six X in place and creates the folder, so each object has one to
    // itself.
    Folder()
    {
        auto pattern = (std::filesystem::temp_directory_path() / "samples-XXXXXX").string();
        path = mkdtemp (pattern.data());
    }

    ~Folder() { std::filesystem::remove_all (path); }
    // A copy would delete the same folder a second time, and the first to go would take the files
    // from the other.
    Folder (const Folder&) = delete;
    Folder& operator= (const Folder&) = delete;

    // The name may contain subfolders. The stream closes with its statement, so the file is
    // complete when its path is returned.
    std::string write (const std::string& name, const std::string& bytes) const
    {
        const auto file = std::filesystem::path (path) / name;
        std::filesystem::create_directories (file.parent_path());
        std::ofstream (file, std::ios::binary) << bytes;
        return file.string();
    }

    std::string path;
};

} // namespace files
