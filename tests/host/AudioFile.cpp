/*
 * Turns WAV files into one vector of floats per channel and writes such vectors back as 32 bit
 * floats. Both directions hold the whole file in memory. Reading walks from chunk to chunk, takes
 * the layout from "fmt " and ends at the first "data", so the layout has to come first. Failures
 * are thrown as std::runtime_error with the path.
 */
#include "AudioFile.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace host
{

namespace
{

// The lowest byte comes first: 0x34, 0x12 give 0x1234. More than four bytes don't fit.
std::uint32_t number (const unsigned char* bytes, int size)
{
    std::uint32_t value = 0;

    for (int i = 0; i < size; ++i)
        value |= (std::uint32_t) bytes[i] << (8 * i);

    return value;
}

float decode (const unsigned char* bytes, int size, bool isFloat)
{
    // Moves the sample to the top of the 32 bits, so that its sign bit becomes that of the whole
    // number and one divisor serves all sizes. 16 bits of 0x4000 become 0x40000000, which is 0.5.
    // The size must be 1 to 4; a float has 4 and isn't moved.
    const auto bits = number (bytes, size) << (32 - 8 * size);
    float value;
    std::memcpy (&value, &bits, sizeof (value));
    return isFloat ? value : (float) ((std::int32_t) bits / 2147483648.0);
}

// The counterpart of number(): lowest byte first, and higher bytes beyond the size are dropped.
void append (std::string& bytes, std::uint32_t value, int size)
{
    for (int i = 0; i < size; ++i)
        bytes += (char) (value >> (8 * i));
}

} // namespace

Audio readAudio (const std::string& path)
{
    std::ifstream file (path, std::ios::binary);
    const std::vector<unsigned char> bytes { std::istreambuf_iterator<char> (file), {} };

    if (bytes.size() < 12 || std::memcmp (bytes.data(), "RIFF", 4) != 0 || std::memcmp (bytes.data() + 8, "WAVE", 4) != 0)
        throw std::runtime_error (path + " is no WAV file");

    Audio audio;
    bool isFloat = false;
    size_t sampleSize = 0;

    for (size_t position = 12; position + 8 <= bytes.size();)
    {
        const auto* chunk = bytes.data() + position + 8;
        // A chunk that claims more than the file holds is cut to what is there. The loop's
        // condition keeps the subtraction from going below zero.
        const auto size = std::min ((size_t) number (chunk - 4, 4), bytes.size() - position - 8);

        if (std::memcmp (chunk - 8, "fmt ", 4) == 0 && size >= 16)
        {
            const auto format = number (chunk, 2);
            audio.channels.resize (number (chunk + 2, 2));
            audio.sampleRate = number (chunk + 4, 4);
            sampleSize = number (chunk + 14, 2) / 8;
            // 0xfffe marks the extensible format, which keeps the real one at byte 24. 3 stands
            // for floats.
            isFloat = (format == 0xfffe && size >= 26 ? number (chunk + 24, 2) : format) == 3;
        }
        else if (std::memcmp (chunk - 8, "data", 4) == 0)
        {
            // No channels also means that no usable "fmt " chunk came before the samples.
            if (audio.channels.empty() || sampleSize < 2 || sampleSize > 4 || (isFloat && sampleSize != 4))
                throw std::runtime_error (path + " has samples of an unknown kind");

            const auto frame = sampleSize * audio.channels.size();

            // An incomplete frame at the end is left out, so all channels get the same length.
            for (size_t i = 0; i + frame <= size; i += frame)
                for (size_t channel = 0; channel < audio.channels.size(); ++channel)
                    audio.channels[channel].push_back (decode (chunk + i + channel * sampleSize, (int) sampleSize, isFloat));

            return audio;
        }

        // Chunks start at even places: after one of 5 bytes, the position moves by 8 + 5 + 1.
        position += 8 + size + size % 2;
    }

    throw std::runtime_error (path + " has no samples");
}

void writeAudio (const std::string& path, const Audio& audio)
{
    const auto numChannels = (std::uint32_t) audio.channels.size();
    // The first channel's length counts for all, so no other may be shorter.
    const auto numSamples = numChannels > 0 ? (std::uint32_t) audio.channels[0].size() : 0;
    std::string bytes;

    if (path.size() < 4 || path.substr (path.size() - 4) != ".raw")
    {
        const auto dataSize = numSamples * numChannels * 4;
        bytes += "RIFF";
        // What follows this field before the samples: 4 bytes for "WAVE", 24 for the "fmt " chunk
        // and 8 for the head of "data".
        append (bytes, 36 + dataSize, 4);
        bytes += "WAVEfmt ";
        append (bytes, 16, 4);
        append (bytes, 3, 2); // floats
        append (bytes, numChannels, 2);
        append (bytes, (std::uint32_t) audio.sampleRate, 4);
        append (bytes, (std::uint32_t) audio.sampleRate * numChannels * 4, 4);
        append (bytes, numChannels * 4, 2);
        append (bytes, 32, 2);
        bytes += "data";
        append (bytes, dataSize, 4);
    }

    for (std::uint32_t i = 0; i < numSamples; ++i)
        for (auto& channel : audio.channels)
        {
            std::uint32_t bits;
            std::memcpy (&bits, &channel[i], sizeof (bits));
            append (bytes, bits, 4);
        }

    std::ofstream file (path, std::ios::binary);
    file.write (bytes.data(), (std::streamsize) bytes.size());

    // A stream stays failed, so this also notices a file that couldn't be opened.
    if (! file.flush())
        throw std::runtime_error ("can't write " + path);
}

} // namespace host
