/*
 * Describes filter parameters as constant data, together with the conversions that work on it. The
 * scale decides both how a control position maps to a native value and how the two limits are to
 * be read, while the text format affects nothing but the wording. Nothing here holds a current
 * value: callers pass it in and get the result back.
 */
#pragma once

#include "effects/framework/dsp/Constants.h"

#include <string>

namespace Dsp
{

/** What a parameter of a design is, wherever it stands in the design's list. */
enum class ParamKind
{
    // A kind does not identify a single descriptor: the cutoff and the centre frequency share one.
    sampleRate, frequency, resonance, bandwidthOctaves, bandwidthHz, gain, slope, order, rippleDb, stopbandDb,
    transitionWidth, poleDistance, poleAngle, zeroDistance, zeroAngle, poleReal, zeroReal
};

/** Describes one parameter of a filter design: its range, its control's law and its text. */
struct ParamDescriptor
{
    // The logarithmic law moves by equal ratios and so needs a minimum above zero. powerOfTwo
    // moves the exponent evenly, so that limits of -4 and 4 mean 1/16 to 16.
    enum class Scale { linear, integer, logarithmic, powerOfTwo };
    enum class Text { plain, hertz, decibel, integer };

    ParamKind kind;
    const char* label;
    const char* name;
    double minimum, maximum; ///< exponents of two where the scale is powerOfTwo
    double defaultValue;
    Scale scale;
    Text text;

    /** From a native value to a control position in 0..1 and back; neither limits its input. */
    double toControl (double native) const noexcept;
    // On an integer scale the result is the nearest whole number, with halves going up, so several
    // positions give the same value.
    double toNative (double control) const noexcept;

    // Hertz and integer texts cut the fraction off instead of rounding: 999.9 reads 999 Hz.
    std::string toText (double native) const;

    double clamp (double native) const noexcept;
};

using Scale = ParamDescriptor::Scale;
using Text = ParamDescriptor::Text;

// The entries are filled by position, so a change to the order of the struct's members must be
// made in each of them too.
inline constexpr ParamDescriptor
    sampleRateDescriptor       { ParamKind::sampleRate, "Fs", "Sample Rate", 11025, 192000, 44100, Scale::linear, Text::hertz },
    cutoffFrequencyDescriptor  { ParamKind::frequency, "Fc", "Cutoff Frequency", 10, 22040, 2000, Scale::logarithmic, Text::hertz },
    centerFrequencyDescriptor  { ParamKind::frequency, "Fc", "Center Frequency", 10, 22040, 2000, Scale::logarithmic, Text::hertz },
    resonanceDescriptor        { ParamKind::resonance, "Q", "Resonance", -4, 4, 1, Scale::powerOfTwo, Text::plain },
    bandwidthOctavesDescriptor { ParamKind::bandwidthOctaves, "BW", "Bandwidth (Octaves)", -4, 4, 1, Scale::powerOfTwo, Text::plain },
    bandwidthHzDescriptor      { ParamKind::bandwidthHz, "BW", "Bandwidth (Hz)", 10, 22040, 1720, Scale::logarithmic, Text::hertz },
    gainDescriptor             { ParamKind::gain, "Gain", "Gain", -24, 24, -6, Scale::linear, Text::decibel },
    slopeDescriptor            { ParamKind::slope, "Slope", "Slope", -2, 2, 1, Scale::powerOfTwo, Text::plain },
    rippleDescriptor           { ParamKind::rippleDb, "Ripple", "Ripple dB", 0.001, 12, 0.01, Scale::linear, Text::decibel },
    stopbandDbDescriptor       { ParamKind::stopbandDb, "Stop", "Stopband dB", 3, 60, 48, Scale::linear, Text::decibel },
    transitionWidthDescriptor  { ParamKind::transitionWidth, "W", "Transition Width", -16, 4, 0, Scale::linear, Text::plain },
    poleDistanceDescriptor     { ParamKind::poleDistance, "Pd", "Pole Distance", 0, 1, 0.5, Scale::linear, Text::plain },
    poleAngleDescriptor        { ParamKind::poleAngle, "Pa", "Pole Angle", 0, pi, pi / 2, Scale::linear, Text::plain },
    zeroDistanceDescriptor     { ParamKind::zeroDistance, "Pd", "Zero Distance", 0, 1, 0.5, Scale::linear, Text::plain },
    zeroAngleDescriptor        { ParamKind::zeroAngle, "Pa", "Zero Angle", 0, pi, pi / 2, Scale::linear, Text::plain },
    poleRealDescriptor         { ParamKind::poleReal, "A1", "Pole Real", -1, 1, 0.25, Scale::linear, Text::plain },
    zeroRealDescriptor         { ParamKind::zeroReal, "B1", "Zero Real", -1, 1, -0.25, Scale::linear, Text::plain };

// The top of the range is the caller's. With a maximum of 8, the control position 0.5 gives 1 + 7
// * 0.5 = 4.5, which rounds to order 5. toControl divides by the maximum less 1, so it needs a
// maximum above 1.
constexpr ParamDescriptor orderDescriptor (int maximumOrder)
{
    return { ParamKind::order, "Order", "Order", 1, (double) maximumOrder, 2, Scale::integer, Text::integer };
}

} // namespace Dsp
