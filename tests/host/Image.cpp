/*
 * Cuts, counts, compares and saves pictures held as 32-bit pixels. Both ways of comparing go
 * through one helper that looks at each colour by itself.
 */
#include "Image.h"

#include <algorithm>
#include <cstdlib>
#include <png.h>
#include <stdexcept>

namespace host
{

Image Image::crop (int x, int y, int cropWidth, int cropHeight) const
{
    Image result { cropWidth, cropHeight, {} };

    for (int row = y; row < y + cropHeight; ++row)
        for (int column = x; column < x + cropWidth; ++column)
            result.pixels.push_back (at (column, row));

    return result;
}

static bool isAlike (std::uint32_t a, std::uint32_t b, int tolerance)
{
    // The shifts pick blue, green and red; the top byte is left out. With a tolerance of 2,
    // 0x102030 is like 0x122030 but not like 0x132030.
    for (int shift : { 0, 8, 16 })
        if (std::abs ((int) (a >> shift & 0xff) - (int) (b >> shift & 0xff)) > tolerance)
            return false;

    return true;
}

int Image::count (std::uint32_t colour, int tolerance) const
{
    return (int) std::count_if (pixels.begin(), pixels.end(), [&] (std::uint32_t pixel) { return isAlike (pixel, colour, tolerance); });
}

void Image::writePng (const std::string& path) const
{
    auto opaque = pixels;

    // PNG_FORMAT_BGRA takes the top byte as alpha, so a pixel with 0 there would come out
    // transparent. The change is made in a copy, as the picture itself is const.
    for (auto& pixel : opaque)
        pixel |= 0xff000000;

    png_image png {};
    png.version = PNG_IMAGE_VERSION;
    png.width = (png_uint_32) width;
    png.height = (png_uint_32) height;
    png.format = PNG_FORMAT_BGRA;

    if (png_image_write_to_file (&png, path.c_str(), 0, opaque.data(), 0, nullptr) == 0)
        throw std::runtime_error ("can't write " + path + ": " + png.message);
}

int countDifferences (const Image& a, const Image& b, int tolerance)
{
    if (a.width != b.width || a.height != b.height)
        return std::max (a.width * a.height, b.width * b.height);

    int count = 0;

    for (int y = 0; y < a.height; ++y)
        for (int x = 0; x < a.width; ++x)
            count += isAlike (a.at (x, y), b.at (x, y), tolerance) ? 0 : 1;

    return count;
}

} // namespace host
