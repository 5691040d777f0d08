#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace host
{

/** A picture of the screen; colours are 0xRRGGBB. */
struct Image
{
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels; ///< row by row

    std::uint32_t at (int x, int y) const { return pixels.at ((size_t) y * (size_t) width + (size_t) x) & 0xffffff; }
    Image crop (int x, int y, int cropWidth, int cropHeight) const;

    /** How many pixels of this area have the colour, give or take so much in each of red, green and blue. */
    int count (std::uint32_t colour, int tolerance = 0) const;

    void writePng (const std::string& path) const;
};

/** How many pixels differ by more than so much in red, green or blue; all of them when the sizes do. Gradients that are painted
    in parts may differ by 1 or 2.
*/
int countDifferences (const Image&, const Image&, int tolerance = 0);

} // namespace host
