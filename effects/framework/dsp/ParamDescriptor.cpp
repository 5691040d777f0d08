/*
 * Converts a parameter between its native value, a control position and a text, by the law that
 * its descriptor's scale names. toControl and toNative undo each other, except that an integer
 * scale rounds on the way to native, and clamp gets its limits from toNative.
 */
#include "effects/framework/dsp/ParamDescriptor.h"

#include <charconv>
#include <cmath>
#include <iterator>

namespace Dsp
{

double ParamDescriptor::toControl (double native) const noexcept
{
    switch (scale)
    {
        case Scale::logarithmic:    return std::log (native / minimum) / std::log (maximum / minimum);
        // The limits are exponents here: with -4 and 4, a native 1 has the logarithm 0 and stands
        // at (0 + 4) / 8 = 0.5.
        case Scale::powerOfTwo:     return (std::log2 (native) - minimum) / (maximum - minimum);
        case Scale::linear:
        case Scale::integer:        break;
    }

    return (native - minimum) / (maximum - minimum);
}

double ParamDescriptor::toNative (double control) const noexcept
{
    const auto linear = minimum + (maximum - minimum) * control;

    switch (scale)
    {
        case Scale::linear:         break;
        case Scale::integer:        return std::floor (linear + 0.5);
        case Scale::logarithmic:    return minimum * std::pow (maximum / minimum, control);
        case Scale::powerOfTwo:     return std::exp2 (linear);
    }

    return linear;
}

std::string ParamDescriptor::toText (double native) const
{
    const auto fixed = [native] (int decimals)
    {
        char digits[352]; // room for the largest double
        return std::string (digits, std::to_chars (digits, std::end (digits), native, std::chars_format::fixed, decimals).ptr);
    };

    const auto magnitude = std::abs (native);

    switch (text)
    {
        case Text::plain:       break;
        case Text::hertz:       return std::to_string ((int) native) + " Hz";
        // Decimals give way as the value grows: 0.01 reads 0.010 dB, -6 reads -6.00 dB and 12
        // reads 12.0 dB.
        case Text::decibel:     return fixed (magnitude < 1.0 ? 3 : magnitude < 10.0 ? 2 : 1) + " dB";
        case Text::integer:     return std::to_string ((int) native);
    }

    return fixed (3);
}

double ParamDescriptor::clamp (double native) const noexcept
{
    // Minimum and maximum may be exponents, so the native limits have to come from toNative. A NaN
    // fails both comparisons and becomes the highest value.
    const auto lowest = toNative (0.0), highest = toNative (1.0);
    return native < lowest ? lowest : native < highest ? native : highest;
}

} // namespace Dsp
