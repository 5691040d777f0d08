#pragma once

#include <tuple>

namespace corvane
{

/** The names of a band's shapes, in the order of the Shape parameter. */
inline constexpr const char* FilterShapeNames[] = { "Low Pass",  "Low Shelf",  "Peak Notch", "Band Pass",
                                                    "Band Stop", "High Shelf", "High Pass" };
inline constexpr const char* AnalyserModeNames[] = { "Off", "Pre", "Post", "Pre & Post" };

/** What a band is designed from. */
struct BandParameters
{
    enum State { removed, on, off }; ///< off keeps the band's settings

    double sampleRate = 44100.0;
    double frequency = 0.0;
    double q = 1.0;
    float gain = 1.0f; ///< dB
    int shape = 0;
    int slope = 1;
    int state = removed;

    bool operator== (const BandParameters& other) const noexcept { return fields() == other.fields(); }
    bool operator!= (const BandParameters& other) const noexcept { return ! (*this == other); }

private:
    std::tuple<double, double, double, float, int, int, int> fields() const noexcept
    {
        return { sampleRate, frequency, q, gain, shape, slope, state };
    }
};

/** The indices of the parameters that the graph of a band changes. */
struct BandParameterMap
{
    int state, shape, frequency, q, gain;
};

} // namespace corvane
