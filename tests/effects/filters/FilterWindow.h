#pragma once

#include "tests/host/Editor.h"
#include "tests/host/Plugin.h"

#include <cmath>
#include <string>
#include <utility>
#include <vector>

namespace host
{

using Settings = std::vector<std::pair<std::string, std::string>>;

inline void configure (Plugin& plugin, const Settings& settings)
{
    for (const auto& [name, text] : settings)
        plugin.typeParameter (name, text);
}

/** The graph in the windows of Tessaly and Varnet: 20 Hz to 20 kHz, and 30 to -30 dB. */
struct Graph
{
    static constexpr int left = 70, top = 36, width = 860, height = 564;

    static double x (double frequency)    { return left + width * std::log10 (frequency / 20.0) / 3.0; }
    static double y (double db)           { return top + height * (30.0 - db) / 60.0; }
    static double frequencyAt (double x)  { return 20.0 * std::pow (10.0, 3.0 * (x - left) / width); }
};

/** The middle of a curve in a column of pixels, or in some rows of it; -1 if there is none. */
template <typename IsCurve>
double findCurve (const Image& window, int column, IsCurve&& isCurve,
                  int firstRow = Graph::top, int lastRow = Graph::top + Graph::height - 1)
{
    double sum = 0.0;
    int count = 0;

    for (int row = firstRow; row <= lastRow; ++row)
    {
        const auto colour = window.at (column, row);

        if (isCurve ((int) (colour >> 16), (int) (colour >> 8 & 255), (int) (colour & 255)))
        {
            sum += row + 0.5;
            ++count;
        }
    }

    return count > 0 ? sum / count : -1.0;
}

/** What a channel's gain is at a frequency, in decibels. */
inline double measureGain (Plugin& plugin, double frequency, size_t channel)
{
    const auto input = sine (frequency, 0.1f, 19200, plugin.sampleRate());
    const auto output = plugin.process (stereo (input))[channel];
    return toDb (std::abs (response (slice (input, 9600), slice (output, 9600), frequency, plugin.sampleRate())));
}

} // namespace host
