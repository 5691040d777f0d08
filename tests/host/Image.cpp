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

int Image::count (std::uint32_t colour, int tolerance) const
{
    const auto matches = [&] (std::uint32_t pixel)
    {
        for (int shift : { 0, 8, 16 })
            if (std::abs ((int) (pixel >> shift & 0xff) - (int) (colour >> shift & 0xff)) > tolerance)
                return false;

        return true;
    };

    return (int) std::count_if (pixels.begin(), pixels.end(), matches);
}

void Image::writePng (const std::string& path) const
{
    auto opaque = pixels;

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

int countDifferences (const Image& a, const Image& b)
{
    if (a.width != b.width || a.height != b.height)
        return std::max (a.width * a.height, b.width * b.height);

    int count = 0;

    for (int y = 0; y < a.height; ++y)
        for (int x = 0; x < a.width; ++x)
            count += a.at (x, y) != b.at (x, y) ? 1 : 0;

    return count;
}

} // namespace host
