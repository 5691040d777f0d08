/*
 * Works out how many pixels a picture has without decoding it. The file is loaded, its first bytes
 * pick a format, and the matching reader walks to the width and height. Whatever can't be read
 * counts as 0 pixels and is refused.
 */
#include "PictureSize.h"

#include "platform/files/PlainFile.h"

#include <cstring>

namespace fennik
{

namespace
{

/** A picture file's bytes, which are 0 beyond its end. */
class PictureBytes
{
public:
    explicit PictureBytes (const juce::File& file)    { file.loadFileAsData (data); }

    int at (size_t place) const    { return place < data.getSize() ? (juce::uint8) data[(int) place] : 0; }
    juce::int64 bigEndian (size_t place) const    { return at (place) << 8 | at (place + 1); }
    juce::int64 littleEndian (size_t place) const    { return at (place + 1) << 8 | at (place); }
    size_t getSize() const    { return data.getSize(); }
    bool startsWith (const char* text, size_t size) const    { return data.getSize() > size && std::memcmp (data.getData(), text, size) == 0; }

private:
    juce::MemoryBlock data;
};

juce::int64 getPixelsOfPng (const PictureBytes& bytes)
{
    const auto side = [&] (size_t place) { return bytes.bigEndian (place) << 16 | bytes.bigEndian (place + 2); };
    // Each side is capped at 2^31, so the product is at most 2^62 and fits into 64 bits.
    return std::min (side (16), (juce::int64) 1 << 31) * std::min (side (20), (juce::int64) 1 << 31);
}

/** The size is in the first segment that describes a frame. */
juce::int64 getPixelsOfJpeg (const PictureBytes& bytes)
{
    // Markers c4, c8 and cc lie in the same range but don't start a frame.
    const auto isFrame = [] (int marker) { return marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc; };

    for (size_t place = 2; place < bytes.getSize();)
    {
        // Fill bytes and stray data are passed one by one. Any other segment is skipped by its two
        // marker bytes plus its length, which counts itself.
        if (bytes.at (place) != 0xff || bytes.at (place + 1) == 0xff || bytes.at (place + 1) == 0)
            ++place;
        else if (isFrame (bytes.at (place + 1)))
            return bytes.bigEndian (place + 5) * bytes.bigEndian (place + 7);
        else
            place += 2 + (size_t) bytes.bigEndian (place + 2);
    }

    return 0;
}

/** The first picture counts, behind a palette and any extensions. */
juce::int64 getPixelsOfGif (const PictureBytes& bytes)
{
    const auto hasPalette = (bytes.at (10) & 0x80) != 0;
    // A palette has 3 * 2^(n + 1) bytes, with n in the low three bits: n = 7 gives 6 << 7 = 768,
    // so the blocks begin at 781.
    size_t place = 13 + (hasPalette ? (size_t) 6 << (bytes.at (10) & 7) : 0);

    while (place < bytes.getSize() && bytes.at (place) != ',')
    {
        if (bytes.at (place) != '!')
        {
            ++place;
            continue;
        }

        // An extension is a chain of blocks, each led by its length, and a length of 0 ends it.
        // Past the end of the file at() gives 0 too, so the loop stops there.
        for (place += 2; bytes.at (place) != 0;)
            place += 1 + (size_t) bytes.at (place);

        ++place;
    }

    return bytes.littleEndian (place + 5) * bytes.littleEndian (place + 7);
}

} // namespace

bool isPictureOfBearableSize (const juce::File& file)
{
    constexpr juce::int64 mostPixels = 4096 * 4096, largestFile = 64 << 20;

    // The file's size is checked before its bytes are loaded into memory.
    if (! corvane::isPlainFile (file) || file.getSize() > largestFile)
        return false;

    const PictureBytes bytes (file);
    const auto pixels = bytes.startsWith ("\x89PNG", 4)   ? getPixelsOfPng (bytes)
                      : bytes.startsWith ("\xff\xd8", 2) ? getPixelsOfJpeg (bytes)
                      : bytes.startsWith ("GIF8", 4)     ? getPixelsOfGif (bytes)
                                                         : 0;
    // Only the product counts: 4096 x 4096 just passes, and so does 8192 x 2048.
    return pixels > 0 && pixels <= mostPixels;
}

} // namespace fennik
